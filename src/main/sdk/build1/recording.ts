import { appStore } from '../../store/app-store.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import { keyCodes } from '../records/key-codes.ts';
import { patientRetries, retry } from '../retry.ts';
import { NO_KEY_CODE, readRecordedKey, recordMacro } from './d-pad.ts';
import type { Library } from './functions.ts';

/** The request's `recordState` that starts a recording. Any other value stops it. */
const START = 1;
/** In milliseconds. */
const POLL_INTERVAL = 500;

/** Returns the name of the key whose macro is being recorded, or an empty text if there is none. */
function recordedKeyName(keyCode: number): string {
  return keyCode === NO_KEY_CODE ? '' : (keyCodes.build1.name(keyCode) ?? '');
}

/** Lets the pages start and stop the recording of a macro on the controller, and shows them which key is recorded. */
export function recording({ deviceId, device, commands }: AbilityContext<Library>): Ability {
  const { library, handle } = device;
  let timer: NodeJS.Timeout | undefined;
  let isDriverEnded = false;

  /**
   * Shows the pages which key is being recorded. Repeats this until the recording ends, as the controller doesn't
   * always report its end.
   */
  async function pollRecordedKey(): Promise<void> {
    clearTimeout(timer);
    const keyCode = await retry(() => readRecordedKey(library, handle), patientRetries);
    if (isDriverEnded) return;
    const hasAnswered = keyCode !== null;
    const recordKey = hasAnswered ? recordedKeyName(keyCode) : '';
    const isRecording = recordKey !== '';
    if (hasAnswered) {
      const state = { macroRecordState: isRecording, recordKey };
      appStore.dispatch('updateDeviceProperties', { deviceId, state });
    }
    // Another call may have started the timer while this one was waiting for the controller.
    clearTimeout(timer);
    if (isRecording || !hasAnswered) timer = setTimeout(() => void pollRecordedKey(), POLL_INTERVAL);
  }

  return {
    requests: {
      async reqSetMacroRecordStatus({ key, recordState }) {
        const keyCode = recordState === START ? (keyCodes.build1.code(key) ?? NO_KEY_CODE) : NO_KEY_CODE;
        const isAccepted = await commands.send('recording', () => recordMacro(library, handle, keyCode));
        if (isAccepted) void pollRecordedKey();
        return isAccepted;
      },
    },
    onReportedChange: pollRecordedKey,
    end() {
      isDriverEnded = true;
      clearTimeout(timer);
    },
  };
}
