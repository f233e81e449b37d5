import { YQ_DONGLE_ID } from '../../devices/catalogue/models/yq-dongle.ts';
import { bindDevice, type Row } from '../binding.ts';
import type { Sdk, SdkBuild } from '../library/sdk.ts';
import { sharedFunctions } from '../shared-functions.ts';

export const build1: SdkBuild = {
  file: 'tovaniuniapis_x86_v1.0.16',
  drivers: ['Z9Pro', 'Z8MPro'],
  dongles: [YQ_DONGLE_ID],
};

const functions = {
  ...sharedFunctions,
  GetStickMapping: { takes: ['uint8'], gives: 12, failure: 'TovaniUniDevice_GetStickMapping. Status: ' },
  SetStickMapping: {
    takes: ['void *'],
    failure: 'Failed to set stick mapping. Status: ',
    success: 'TovaniUniDevice_SetStickMapping: ',
  },
  GetDPadParam: { gives: 6, failure: 'Failed to get dpad param. Status: ' },
  GetMotionSenseCurveHSV: { takes: ['uint8'], gives: 20, failure: 'GetMotionSenseCurveHSV. Status: ' },
  SetMotionSenseCurveHSV: {
    takes: ['void *'],
    failure: 'SetMotionSenseCurveHSV. Status: ',
    success: 'SetMotionSenseCurveHSV: ',
  },
  GetMotionSenseMapping: { gives: 11, failure: 'GetMotionSenseMapping. Status: ' },
  SetMotionSenseMapping: {
    takes: ['void *'],
    failure: 'SetMotionSenseMapping. Status: ',
    success: 'SetMotionSenseMapping: ',
  },
  /** Makes what was set last beyond the next start of the controller. */
  SaveConfigPage: {
    failure: 'Failed to save config page. Status: ',
    success: 'TovaniUniDevice_SaveConfigPage: ',
  },
  /** 1 is the controller, 2 its dongle. */
  GetVersion: { takes: ['uint8'], gives: 13, failure: 'GetVersion. Status: ' },
  SetISPMode: {
    takes: ['uint8'],
    failure: 'Failed to set isp mode. Status: ',
    success: 'TovaniUniDevice_SetISPMode: ',
  },
} as const satisfies Record<string, Row>;

export const tovaniV1Binding = (sdk: Sdk) => ({
  ...bindDevice(functions, { sdk, tag: '[Z9P]' }),
  /** A controller has one handle for its settings, and one that only takes firmware. */
  async IsFirmwareUpdateSupported(handle: number): Promise<boolean> {
    const name = 'TovaniUniDevice_IsFirmwareUpdateSupported';
    return (await sdk.call({ name, result: 'bool', types: ['void *'], values: [handle] })).result === 1;
  },
});

export type Library = ReturnType<typeof tovaniV1Binding>;
