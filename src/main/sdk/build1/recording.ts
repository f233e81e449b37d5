import { appStore } from '../../store/app-store.ts';
import { insist, storing } from '../insist.ts';
import type { Ability, Served } from '../native-model.ts';
import { keyCodes } from '../records/key-codes.ts';
import { record, recordedKey } from './d-pad.ts';
import type { Library } from './functions.ts';

const RECORD = 1;
const NONE = 0;
/** In milliseconds. */
const PACE = 500;

/** Records macros on the controller. */
export function recording({ deviceId, device, commands }: Served<Library>): Ability {
  const { library, handle } = device;
  let timer: NodeJS.Timeout | undefined;
  let isEnded = false;

  /** Its end is not always told. */
  async function follow(): Promise<void> {
    clearTimeout(timer);
    const code = await insist(async () => (await recordedKey(library, handle)) ?? null, storing);
    if (isEnded) return;
    const recordKey = (code && keyCodes.build1.name(code)) || '';
    const state = { macroRecordState: recordKey !== '', recordKey };
    if (code !== null) appStore.dispatch('updateDeviceProperties', { deviceId, state });
    clearTimeout(timer);
    // Without an answer, it may still go on.
    if (recordKey || code === null) timer = setTimeout(() => void follow(), PACE);
  }

  return {
    requests: {
      async reqSetMacroRecordStatus({ key, recordState }) {
        const code = recordState === RECORD ? keyCodes.build1.code(key) : undefined;
        const isTaken = await commands.tell('recording', () => record(library, handle, code ?? NONE));
        if (isTaken) void follow();
        return isTaken;
      },
    },
    follow,
    end() {
      isEnded = true;
      clearTimeout(timer);
    },
  };
}
