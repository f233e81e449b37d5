import type { Ability, Served } from '../native-model.ts';
import { keyCodes } from '../records/key-codes.ts';
import type { Library } from './places.ts';

/** Records macros on the controller, which tells with its input for which key. */
export const recording = ({ device: { library, handle } }: Served<Library>): Ability => ({
  requests: {
    async reqSetMacroRecordStatus({ key, recordState }) {
      const code = keyCodes.build2.code(key);
      if (code !== undefined) await library.RecordMacro(handle, code, recordState);
    },
  },
});
