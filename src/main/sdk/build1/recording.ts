import { appStore } from '../../store/app-store.ts';
import { insist, storing } from '../insist.ts';
import { SUCCESS } from '../library/status.ts';
import type { Ability, Served } from '../native-model.ts';
import { keyCodes } from '../records/key-codes.ts';
import type { Library } from './functions.ts';
import { RECORDING_AT } from './sections.ts';

const RECORD = 1;
const NONE = 0;
/** In milliseconds. */
const PACE = 500;

/** Records macros on the controller. */
export function recording({ deviceId, device: { library, handle } }: Served<Library>): Ability {
  let timer: NodeJS.Timeout | undefined;
  let isEnded = false;
  const read = (): Promise<Uint8Array | null> => insist(() => library.GetDPadParam(handle), storing);

  /** Its end is not always told. */
  async function follow(): Promise<void> {
    clearTimeout(timer);
    const record = await read();
    if (isEnded) return;
    const recordKey = (record?.[RECORDING_AT] && keyCodes.build1.name(record[RECORDING_AT])) || '';
    const state = { macroRecordState: recordKey !== '', recordKey };
    if (record) appStore.dispatch('updateDeviceProperties', { deviceId, state });
    clearTimeout(timer);
    // Without an answer, it may still go on.
    if (recordKey || !record) timer = setTimeout(() => void follow(), PACE);
  }

  return {
    requests: {
      async reqSetMacroRecordStatus({ key, recordState }) {
        const record = await read();
        const code = recordState === RECORD ? keyCodes.build1.code(key) : undefined;
        const wished = record?.with(RECORDING_AT, code ?? NONE);
        const set = async () => (await library.SetDPadParam(handle, wished!)) >= SUCCESS || null;
        if (wished) await insist(set, storing);
        await follow();
      },
    },
    follow,
    end() {
      isEnded = true;
      clearTimeout(timer);
    },
  };
}
