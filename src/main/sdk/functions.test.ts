import { expect, it } from 'vitest';
import type { NativeCall, NativeType } from '../support/native-library.ts';
import { bindBuild1 } from './build1/functions.ts';
import { bindBuild2 } from './build2/functions.ts';
import type { Sdk } from './library/sdk.ts';

type Method = (...values: unknown[]) => Promise<unknown>;

/** The types of parameters, as letters. */
const typeLetters: Record<NativeType, string> = {
  uint8: 'b',
  uint16: 'w',
  int32: 'i',
  uint32: 'u',
  str: 's',
  str16: 't',
  'void *': 'p',
};

/** The parameters of each function, by name: the letter of a type, or the size of a block that the function fills. */
async function parametersOf(bind: (sdk: Sdk) => object): Promise<Record<string, string>> {
  const parameters: Record<string, string> = {};
  const call = async ({ name, types, values }: NativeCall) => {
    // The functions are called without arguments, so there are only the handle and, at the end, the blocks to fill.
    const blocks = types.map((_, index) => values.at(index - types.length) as Uint8Array | undefined);
    const described = types.map((type, index) => blocks[index]?.length ?? typeLetters[type]);
    parameters[name.replace('TovaniUniDevice_', '')] = described.join(' ');
    return { result: -10, blocks: [] };
  };
  const { executeZ9XS, executeP6S, ...functions } = bind({ call }) as Record<string, Method>;
  for (const method of Object.values(functions)) await method(1);
  await executeZ9XS?.([50], null);
  await executeP6S?.([99, 0], null);
  return parameters;
}

const sharedParameters = {
  GetHardwareID: 'p 2 2',
  GetDeviceInfo: 'p 11',
  GetDeviceType: 'p 2',
  GetVersion: 'p b 13',
  GetMacAddress: 'p b 6',
  GetDevicePID: 'p 32 b',
  IsFirmwareUpdateSupported: 'p',
  UpdateFirmware: 'p i p u s u',
  SetISPMode: 'p b',
  SetGamepadStateReport: 'p b',
  SetABXYRotationTest: 'p b',
  GetKeyMappingHSV: 'p b b 21',
  SetKeyMappingHSV: 'p p',
  GetMacroStep: 'p b b 16',
  SetMacroStep: 'p p',
  GetStickCurveHSV: 'p b b 22',
  SetStickCurveHSV: 'p p',
  GetStickMapping: 'p b 12',
  SetStickMapping: 'p p',
  GetTriggerParam: 'p b 16',
  SetTriggerParam: 'p p',
  GetVibrateLevel: 'p 6',
  SetVibrateLevel: 'p p',
  SetVibrateTest: 'p p',
  GetLightParam: 'p 3',
  SetLightParam: 'p p',
  GetLightColorHSV: 'p b 17',
  SetLightColorHSV: 'p p',
  SetDPadParam: 'p p',
  GetMotionSenseCurveHSV: 'p b 20',
  SetMotionSenseCurveHSV: 'p p',
  GetMotionSenseMapping: 'p 11',
  SetMotionSenseMapping: 'p p',
  SaveConfigPage: 'p',
};

it('knows all functions of the first build', async () => {
  expect(await parametersOf(bindBuild1)).toEqual({ ...sharedParameters, GetDPadParam: 'p 6' });
});

it('knows all functions of the second build', async () => {
  expect(await parametersOf(bindBuild2)).toEqual({
    ...sharedParameters,
    GetDPadParam: 'p 4',
    GetGamepadParam: 'p 3',
    SetGamepadParam: 'p p',
    GetReportRate: 'p 2',
    SetReportRate: 'p w',
    RecordMacro: 'p b b',
    GetCustomCalibration: 'p 1 1',
    SetCustomCalibration: 'p b b',
    ScreenWallpaperSet: 's i i',
    ScreenWallpaperReset: '',
    ScreenThemeColorGet: '2 1 1',
    ScreenThemeColorSet: 'w b b',
    ScreenBrightnessGet: '1',
    ScreenBrightnessSet: 'b',
    ScreenLanguageGet: '1',
    ScreenLanguageSet: 'b',
    ScreenLanguageGetDefault: '1',
    ScreenLanguageSetDefault: 'b',
    ScreenSleepTimeGet: '4',
    ScreenSleepTimeSet: 'u',
    GyroParamGet: '26',
    GyroParamSet: 'p',
    GyroParamReset: '',
    StandLightGet: '6',
    StandLightSet: 'p',
    StandLightReset: '',
    Z9XS_Execute: 'b p u 64 u',
    P6S_Execute: 'b b p u 64 u',
  });
});
