import { getDfuPath } from '../support/dfu-path.ts';
import { log } from '../support/log.ts';
import { NativeLibrary } from '../support/native-library.ts';

interface Rumble {
  gamepadIndex: number;
  left: number;
  right: number;
}

const CONNECTED = 0;
const FAILED = -1;
/** XInput has four places for gamepads. */
const INDEXES = [0, 1, 2, 3];

let library: Promise<NativeLibrary> | undefined;

async function call(name: string, ...values: number[]): Promise<number> {
  try {
    if (!library) throw new Error('The XInput library is not loaded');
    const { result } = await (await library).call({ name, types: values.map(() => 'int32'), values });
    return result;
  } catch (error) {
    log.error(`${name} error`, error);
    return FAILED;
  }
}

/** Accesses controllers as games do, through XInput, by their index there. */
export const xinputHelper = {
  /** Rejects if the library is missing. All other calls then return -1, or false. */
  async init(): Promise<void> {
    await (library ??= NativeLibrary.open(getDfuPath('XInputUtil_x86')));
  },
  queryXInputDevicePid: (index: number): Promise<number> => call('XInputGetCaps', index),
  isConnected: async (index: number): Promise<boolean> => (await call('IsConnected', index)) === CONNECTED,
  listConnected: (): Promise<boolean[]> => Promise.all(INDEXES.map(xinputHelper.isConnected)),
  rumble: ({ gamepadIndex, left, right }: Rumble): Promise<number> =>
    call('Rumble', gamepadIndex, left, right),
};
