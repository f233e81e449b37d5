import { SUCCESS } from '../library/status.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import { keyCodes } from '../records/key-codes.ts';
import type { Library } from './stored-records.ts';

/** The request's `recordState` that starts a recording. */
const START = 0;

/** Records macros on the controller. Its input reports contain the key that is being recorded. */
export const recording = ({ device, editor, commands }: AbilityContext<Library>): Ability => ({
  requests: {
    reqSetMacroRecordStatus({ key, recordState }) {
      const code = keyCodes.build2.code(key);
      if (code === undefined) return false;
      return commands.send('recording', async ({ tries }) => {
        // The first attempt may have worked without an answer. Starting once more would delete what is recorded so far.
        if (tries > 1 && recordState === START && editor.record?.state.recordKey === key) return true;
        return (await device.library.RecordMacro(device.handle, code, recordState)) >= SUCCESS;
      });
    },
  },
});
