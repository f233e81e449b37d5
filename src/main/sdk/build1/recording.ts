import { appStore } from '../../store/app-store.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import { keyCodes } from '../records/key-codes.ts';
import { forWriting, retry } from '../retry.ts';
import { readRecordedKey, recordMacro } from './d-pad.ts';
import type { Library } from './functions.ts';

/** The request's `recordState` that starts a recording. All others stop it. */
const START = 1;
const NO_KEY = 0;
/** In milliseconds. */
const POLL_INTERVAL = 500;

/** Records macros on the controller. */
export function recording({ deviceId, device, commands }: AbilityContext<Library>): Ability {
  const { library, handle } = device;
  let timer: NodeJS.Timeout | undefined;
  let isEnded = false;

  /**
   * Puts the recording's state into the store. Polls until it's over, as the controller doesn't always report its
   * end.
   */
  async function updateState(): Promise<void> {
    clearTimeout(timer);
    const code = await retry(async () => (await readRecordedKey(library, handle)) ?? null, forWriting);
    if (isEnded) return;
    const recordKey = (code && keyCodes.build1.name(code)) || '';
    const state = { macroRecordState: recordKey !== '', recordKey };
    if (code !== null) appStore.dispatch('updateDeviceProperties', { deviceId, state });
    clearTimeout(timer);
    const mayContinue = recordKey || code === null;
    if (mayContinue) timer = setTimeout(() => void updateState(), POLL_INTERVAL);
  }

  return {
    requests: {
      async reqSetMacroRecordStatus({ key, recordState }) {
        const code = recordState === START ? keyCodes.build1.code(key) : undefined;
        const isAccepted = await commands.send('recording', () =>
          recordMacro(library, handle, code ?? NO_KEY),
        );
        if (isAccepted) void updateState();
        return isAccepted;
      },
    },
    onReportedChange: updateState,
    end() {
      isEnded = true;
      clearTimeout(timer);
    },
  };
}
