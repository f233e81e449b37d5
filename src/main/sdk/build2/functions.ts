import {
  bindWithoutHandle,
  bindWithHandle,
  readOutput,
  type LibraryAccess,
  type LibraryFunction,
} from '../binding.ts';
import type { Sdk, SdkBuild } from '../library/sdk.ts';
import { bindUndeclaredFunctions, sharedFunctions } from '../shared-functions.ts';

export const build2: SdkBuild = {
  file: 'tovaniuniapis_z8m2_x86_v2606151',
  drivers: ['Z8M2', 'P6S', 'Z9XS'],
};

const deviceFunctions = {
  ...sharedFunctions,
  GetDPadParam: { output: 4, failureText: 'Failed to get dpad param. Status: ' },
  GetGamepadParam: { output: 3, failureText: 'Failed to get gamepad param. Status: ' },
  SetGamepadParam: { parameters: ['void *'], failureText: 'Failed to set gamepad param. Status: ' },
  /** Returns the number of input reports per second. */
  GetReportRate: { output: { rate: 2 }, failureText: 'Failed to get report rate. Status: ' },
  SetReportRate: { parameters: ['uint16'], failureText: 'Failed to set report rate. Status: ' },
  /** Parameters: the key's code, and 0 to start or 1 to stop. */
  RecordMacro: { parameters: ['uint8', 'uint8'], failureText: 'Failed to record macro. Status: ' },
  /** Parameters: the command, and the parts to calibrate as bits. Command 0 starts, 1 finishes, 2 cancels. */
  SetCustomCalibration: {
    parameters: ['uint8', 'uint8'],
    failureText: 'SetCustomCalibration failed. Status: ',
  },
  GetCustomCalibration: {
    output: { status: 1, passedBits: 1 },
    failureText: 'GetCustomCalibration failed. Status: ',
  },
} as const satisfies Record<string, LibraryFunction>;

/** These functions take no handle. They are for the only connected controller that has a screen, a stand or a gyro. */
const commonFunctions = {
  /** Parameters: the path of a picture, its width and its height. */
  ScreenWallpaperSet: { parameters: ['str', 'int32', 'int32'] },
  ScreenWallpaperReset: {},
  ScreenThemeColorGet: { output: { h: 2, s: 1, v: 1 } },
  ScreenThemeColorSet: { parameters: ['uint16', 'uint8', 'uint8'] },
  ScreenBrightnessGet: { output: { value: 1 } },
  ScreenBrightnessSet: { parameters: ['uint8'] },
  ScreenLanguageGet: { output: { value: 1 } },
  ScreenLanguageSet: { parameters: ['uint8'] },
  /** The screen's language until the player chooses one. */
  ScreenLanguageGetDefault: { output: { value: 1 } },
  ScreenLanguageSetDefault: { parameters: ['uint8'] },
  ScreenSleepTimeGet: { output: { value: 4 } },
  ScreenSleepTimeSet: { parameters: ['uint32'] },
  StandLightGet: { output: 6 },
  StandLightSet: { parameters: ['void *'] },
  StandLightReset: {},
  GyroParamSet: { parameters: ['void *'] },
  GyroParamReset: {},
} as const satisfies Record<string, LibraryFunction>;

// In bytes:
const GYRO_RECORD_SIZE = 26;
const DEFAULT_ANSWER_SIZE = 64;

/**
 * Runs a command that only one model knows. Resolves to `answerSize` bytes, with zeros at the end if the controller
 * sends fewer, or to null if the command fails.
 */
type Execute = (
  codes: readonly number[],
  input: Uint8Array | null,
  answerSize?: number,
) => Promise<Uint8Array | null>;

/**
 * Makes the commands of one model callable. The library's function takes the codes, then the input and its length, and
 * then an empty array for the answer and its length.
 */
function bindExecute(access: LibraryAccess, name: 'Z9XS_Execute' | 'P6S_Execute'): Execute {
  return (codes, input, answerSize = DEFAULT_ANSWER_SIZE) => {
    const types = [...codes.map(() => 'uint8' as const), 'void *', 'uint32', 'void *', 'uint32'] as const;
    const values = [...codes, input, input?.length ?? 0, new Uint8Array(answerSize), answerSize];
    return readOutput(access, { name, types, values });
  };
}

/** Returns the library's functions for one controller: the one that `sdk` serves. */
export function bindBuild2(sdk: Sdk) {
  // Log lines have this tag for all models of this build, and not only for the Z8M2.
  const access = { sdk, tag: '[Z8M2]' };
  return {
    ...bindWithHandle(deviceFunctions, access),
    ...bindUndeclaredFunctions(access),
    ...bindWithoutHandle(commonFunctions, access),
    /**
     * Reads the gyro's settings for one use: 0 is tilting, and 1 is aiming. The library expects `use` in the first byte
     * of the array that it fills.
     */
    GyroParamGet: (_handle: number, use: number): Promise<Uint8Array | null> =>
      readOutput(access, {
        name: 'GyroParamGet',
        types: ['void *'],
        values: [new Uint8Array(GYRO_RECORD_SIZE).with(0, use)],
      }),
    /** Runs a command of the Z9XS. It has a single code. */
    executeZ9XS: bindExecute(access, 'Z9XS_Execute'),
    /** Runs a command of the P6S. It has two codes, the second of which is an action, such as reading or writing. */
    executeP6S: bindExecute(access, 'P6S_Execute'),
  };
}
