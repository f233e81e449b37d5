import { SUCCESS } from '../library/status.ts';
import type { Ability, Served } from '../native-model.ts';
import { keyCodes } from '../records/key-codes.ts';
import type { Library } from './places.ts';

const START = 0;

/** Records macros on the controller, which tells with its input for which key. */
export const recording = ({ device, editor, commands }: Served<Library>): Ability => ({
  requests: {
    reqSetMacroRecordStatus({ key, recordState }) {
      const code = keyCodes.build2.code(key);
      if (code === undefined) return false;
      return commands.tell('recording', async ({ tries }) => {
        // Begun anew, it would lose what was pressed before.
        if (tries > 1 && recordState === START && editor.record?.state.recordKey === key) return true;
        return (await device.library.RecordMacro(device.handle, code, recordState)) >= SUCCESS;
      });
    },
  },
});
