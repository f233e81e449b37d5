import { bindCommon, bindDevice, readBlock, type Row } from '../binding.ts';
import type { Sdk, SdkBuild } from '../library/sdk.ts';
import { sharedCalls, sharedFunctions } from '../shared-functions.ts';

export const build2: SdkBuild = {
  file: 'tovaniuniapis_z8m2_x86_v2606151',
  drivers: ['Z8M2', 'P6S', 'Z9XS'],
};

const deviceFunctions = {
  ...sharedFunctions,
  GetDPadParam: { gives: 4, failure: 'Failed to get dpad param. Status: ' },
  GetGamepadParam: { gives: 3, failure: 'Failed to get gamepad param. Status: ' },
  SetGamepadParam: { takes: ['void *'], failure: 'Failed to set gamepad param. Status: ' },
  /** In Hz. */
  GetReportRate: { gives: { rate: 2 }, failure: 'Failed to get report rate. Status: ' },
  SetReportRate: { takes: ['uint16'], failure: 'Failed to set report rate. Status: ' },
  /** The key's code, and 0 to begin or 1 to end. */
  RecordMacro: { takes: ['uint8', 'uint8'], failure: 'Failed to record macro. Status: ' },
  /** A command and the parts it is for: 0 begins, 1 keeps the result, 2 leaves. */
  SetCustomCalibration: { takes: ['uint8', 'uint8'], failure: 'SetCustomCalibration failed. Status: ' },
  GetCustomCalibration: {
    gives: { status: 1, passedBits: 1 },
    failure: 'GetCustomCalibration failed. Status: ',
  },
} as const satisfies Record<string, Row>;

/** Of the P6S's screen and its stand's light, and of a gyro: they are for the only controller that has one. */
const commonFunctions = {
  /** A picture's file, its width and its height. */
  ScreenWallpaperSet: { takes: ['str', 'int32', 'int32'] },
  ScreenWallpaperReset: {},
  ScreenThemeColorGet: { gives: { h: 2, s: 1, v: 1 } },
  ScreenThemeColorSet: { takes: ['uint16', 'uint8', 'uint8'] },
  ScreenBrightnessGet: { gives: { value: 1 } },
  ScreenBrightnessSet: { takes: ['uint8'] },
  ScreenLanguageGet: { gives: { value: 1 } },
  ScreenLanguageSet: { takes: ['uint8'] },
  /** What the screen shows before anybody chooses a language. */
  ScreenLanguageGetDefault: { gives: { value: 1 } },
  ScreenLanguageSetDefault: { takes: ['uint8'] },
  ScreenSleepTimeGet: { gives: { value: 4 } },
  ScreenSleepTimeSet: { takes: ['uint32'] },
  StandLightGet: { gives: 6 },
  StandLightSet: { takes: ['void *'] },
  StandLightReset: {},
  GyroParamSet: { takes: ['void *'] },
  GyroParamReset: {},
} as const satisfies Record<string, Row>;

const GYRO = 26;
const ANSWER = 64;

export function tovaniZ8M2Binding(sdk: Sdk) {
  const access = { sdk, tag: '[Z8M2]' };
  /** Runs a command of a model's own. Unless its answer has a length of its own, the record is in its first bytes. */
  const execute =
    (name: 'Z9XS_Execute' | 'P6S_Execute') =>
    (codes: readonly number[], input: Uint8Array | null, length = ANSWER): Promise<Uint8Array | null> => {
      const types = [...codes.map(() => 'uint8' as const), 'void *', 'uint32', 'void *', 'uint32'] as const;
      const values = [...codes, input, input?.length ?? 0, new Uint8Array(length), length];
      return readBlock(access, { name, types, values });
    };
  return {
    ...bindDevice(deviceFunctions, access),
    ...sharedCalls(access),
    ...bindCommon(commonFunctions, access),
    /** The record that is asked for begins with its use: tilting, or aiming. */
    GyroParamGet: (_handle: number, use: number): Promise<Uint8Array | null> =>
      readBlock(access, {
        name: 'GyroParamGet',
        types: ['void *'],
        values: [new Uint8Array(GYRO).with(0, use)],
      }),
    /** A command. */
    executeZ9XS: execute('Z9XS_Execute'),
    /** A command and its action. */
    executeP6S: execute('P6S_Execute'),
  };
}
