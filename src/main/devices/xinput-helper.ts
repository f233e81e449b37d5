import { getDfuPath } from '../support/dfu-path.ts';
import { log } from '../support/log.ts';
import { NativeLibrary } from '../support/native-library.ts';

interface Rumble {
  gamepadIndex: number;
  /** How strongly the left and the right motor vibrate. */
  left: number;
  right: number;
}

/** What the function `IsConnected` of the XInput library returns for a connected gamepad. */
const CONNECTED = 0;
/** What the functions of `xinputHelper` return if the library can't be called. */
const FAILED = -1;
/** XInput's numbers for gamepads. It serves up to four. */
const INDEXES = [0, 1, 2, 3];

/** The XInput library. Undefined until `xinputHelper.init` is called. */
let loadingLibrary: Promise<NativeLibrary> | undefined;

/** Calls a function of the XInput library, and returns its result. If that fails, returns -1 and logs the error. */
async function call(name: string, ...values: number[]): Promise<number> {
  try {
    if (!loadingLibrary) throw new Error('The XInput library is not loaded');
    const library = await loadingLibrary;
    const types = values.map(() => 'int32' as const);
    const { result } = await library.call({ name, types, values });
    return result;
  } catch (error) {
    log.error(`${name} error`, error);
    return FAILED;
  }
}

/** Reaches controllers as games do: through Windows' interface XInput, which numbers them from 0 to 3. */
export const xinputHelper = {
  /** Loads the library. Rejects if it's missing. The other functions then return -1 or false. */
  async init(): Promise<void> {
    await (loadingLibrary ??= NativeLibrary.open(getDfuPath('XInputUtil_x86')));
  },
  /** Returns the gamepad's USB product id. */
  queryXInputDevicePid: (index: number): Promise<number> => call('XInputGetCaps', index),
  isConnected: async (index: number): Promise<boolean> => (await call('IsConnected', index)) === CONNECTED,
  /** Tells for each number from 0 to 3 whether a gamepad has it. */
  listConnected: (): Promise<boolean[]> => Promise.all(INDEXES.map(xinputHelper.isConnected)),
  rumble: ({ gamepadIndex, left, right }: Rumble): Promise<number> =>
    call('Rumble', gamepadIndex, left, right),
};
