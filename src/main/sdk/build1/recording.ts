import { appStore } from '../../store/app-store.ts';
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
  const end = (): void => clearTimeout(timer);

  /** Its end is not always told. */
  async function follow(): Promise<void> {
    end();
    const code = (await library.GetDPadParam(handle))?.[RECORDING_AT];
    const recordKey = (code && keyCodes.build1.name(code)) || '';
    const state = { macroRecordState: recordKey !== '', recordKey };
    appStore.dispatch('updateDeviceProperties', { deviceId, state });
    if (recordKey) timer = setTimeout(() => void follow(), PACE);
  }

  return {
    requests: {
      async reqSetMacroRecordStatus({ key, recordState }) {
        const record = await library.GetDPadParam(handle);
        const code = recordState === RECORD ? keyCodes.build1.code(key) : undefined;
        if (record) await library.SetDPadParam(handle, record.with(RECORDING_AT, code ?? NONE));
        await follow();
      },
    },
    follow,
    end,
  };
}
