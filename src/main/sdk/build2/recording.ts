import { SUCCESS } from '../library/status.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import { keyCodes } from '../records/key-codes.ts';
import type { Library } from './stored-records.ts';

/** The request's `recordState` that starts a recording. */
const START = 0;

/** Lets the pages start and stop the recording of a macro on the controller. */
export const recording = ({ device, editor, commands }: AbilityContext<Library>): Ability => ({
  requests: {
    reqSetMacroRecordStatus({ key, recordState }) {
      const keyCode = keyCodes.build2.code(key);
      if (keyCode === undefined) return false;
      return commands.send('recording', async ({ tries }) => {
        const isRetriedStart = recordState === START && tries > 1;
        // The input reports keep `recordKey` up to date.
        const isRecording = editor.deviceRecord?.state.recordKey === key;
        // If only the answer to an earlier try got lost, another start would delete what is recorded so far.
        if (isRetriedStart && isRecording) return true;
        const status = await device.library.RecordMacro(device.handle, keyCode, recordState);
        return status >= SUCCESS;
      });
    },
  },
});
