import { bindCommon, bindDevice, readOutput, type LibraryFunction } from '../binding.ts';
import type { Sdk, SdkBuild } from '../library/sdk.ts';
import { sharedCalls, sharedFunctions } from '../shared-functions.ts';

export const build2: SdkBuild = {
  file: 'tovaniuniapis_z8m2_x86_v2606151',
  drivers: ['Z8M2', 'P6S', 'Z9XS'],
};

const deviceFunctions = {
  ...sharedFunctions,
  GetDPadParam: { output: 4, failure: 'Failed to get dpad param. Status: ' },
  GetGamepadParam: { output: 3, failure: 'Failed to get gamepad param. Status: ' },
  SetGamepadParam: { parameters: ['void *'], failure: 'Failed to set gamepad param. Status: ' },
  /** Returns the reports per second. */
  GetReportRate: { output: { rate: 2 }, failure: 'Failed to get report rate. Status: ' },
  SetReportRate: { parameters: ['uint16'], failure: 'Failed to set report rate. Status: ' },
  /** Parameters: the key's code, and 0 to start or 1 to stop. */
  RecordMacro: { parameters: ['uint8', 'uint8'], failure: 'Failed to record macro. Status: ' },
  /** Parameters: the command, and the parts to calibrate as bits. Command 0 starts, 1 saves the result, 2 cancels. */
  SetCustomCalibration: { parameters: ['uint8', 'uint8'], failure: 'SetCustomCalibration failed. Status: ' },
  GetCustomCalibration: {
    output: { status: 1, passedBits: 1 },
    failure: 'GetCustomCalibration failed. Status: ',
  },
} as const satisfies Record<string, LibraryFunction>;

/**
 * Functions for a screen, a stand's light and a gyro. They take no handle, and use the only controller that has one.
 */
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

export function bindBuild2(sdk: Sdk) {
  const access = { sdk, tag: '[Z8M2]' };
  /**
   * Runs a command that only one model knows, and resolves to its answer, or to null if it fails. Unless the size of
   * the answer is given, a shorter record stands in its first bytes.
   */
  const execute =
    (name: 'Z9XS_Execute' | 'P6S_Execute') =>
    (
      codes: readonly number[],
      input: Uint8Array | null,
      answerSize = DEFAULT_ANSWER_SIZE,
    ): Promise<Uint8Array | null> => {
      const types = [...codes.map(() => 'uint8' as const), 'void *', 'uint32', 'void *', 'uint32'] as const;
      const values = [...codes, input, input?.length ?? 0, new Uint8Array(answerSize), answerSize];
      return readOutput(access, { name, types, values });
    };
  return {
    ...bindDevice(deviceFunctions, access),
    ...sharedCalls(access),
    ...bindCommon(commonFunctions, access),
    /** `use` is the first byte of the record that is read: 0 for tilting, 1 for aiming. */
    GyroParamGet: (_handle: number, use: number): Promise<Uint8Array | null> =>
      readOutput(access, {
        name: 'GyroParamGet',
        types: ['void *'],
        values: [new Uint8Array(GYRO_RECORD_SIZE).with(0, use)],
      }),
    /** Takes one code, the command. */
    executeZ9XS: execute('Z9XS_Execute'),
    /** Takes two codes, the command and its action. */
    executeP6S: execute('P6S_Execute'),
  };
}
