import { readBlock, type Access, type Row } from './binding.ts';

const record = ['void *'] as const;

/** What both builds can do, with records of the same length. */
export const sharedFunctions = {
  GetHardwareID: { gives: { productId: 2, vendorId: 2 }, failure: 'GetHardwareID. Status: ' },
  GetDeviceInfo: { gives: 11, failure: 'Failed to get device info. Status: ' },
  /** The model's number, and the edition's. */
  GetDeviceType: { gives: 2, failure: 'Failed to get device type. Status: ' },
  /** 1 is the controller, 2 its dongle. */
  GetVersion: { takes: ['uint8'], gives: 13, failure: 'GetVersion. Status: ' },
  GetMacAddress: { takes: ['uint8'], gives: 6, failure: 'GetMacAddress. Status: ' },
  SetISPMode: {
    takes: ['uint8'],
    failure: 'Failed to set isp mode. Status: ',
    success: 'TovaniUniDevice_SetISPMode: ',
  },
  /** What is updated, the file and its length, the product ids that may take it and their length. */
  UpdateFirmware: {
    takes: ['int32', 'void *', 'uint32', 'str', 'uint32'],
    failure: 'TovaniUniDevice_UpdateFirmware failed. Status: ',
  },
  /** 0 reports no live input, 1 the controls as they are, 2 as the controller maps them. */
  SetGamepadStateReport: { takes: ['uint8'], failure: 'Failed to set gamepad state report. Status: ' },

  GetKeyMappingHSV: {
    takes: ['uint8', 'uint8'],
    gives: 21,
    failure: 'Failed to get key mapping. Status: ',
  },
  SetKeyMappingHSV: { takes: record, failure: 'TovaniUniDevice_SetKeyMappingHSV: ' },
  GetMacroStep: { takes: ['uint8', 'uint8'], gives: 16, failure: 'GetMacroStep. Status: ' },
  SetMacroStep: { takes: record, failure: 'SetMacroStep. Status: ', success: 'SetMacroStep: ' },
  GetStickCurveHSV: {
    takes: ['uint8', 'uint8'],
    gives: 22,
    failure: 'TovaniUniDevice_GetStickCurveHSV. Status: ',
  },
  SetStickCurveHSV: {
    takes: record,
    failure: 'Failed to set stick curve. Status: ',
    success: 'TovaniUniDevice_SetStickCurveHSV: ',
  },
  GetStickMapping: { takes: ['uint8'], gives: 12, failure: 'TovaniUniDevice_GetStickMapping. Status: ' },
  SetStickMapping: {
    takes: record,
    failure: 'Failed to set stick mapping. Status: ',
    success: 'TovaniUniDevice_SetStickMapping: ',
  },
  GetTriggerParam: { takes: ['uint8'], gives: 16, failure: 'Failed to get trigger param. Status: ' },
  SetTriggerParam: {
    takes: record,
    failure: 'Failed to set trigger param. Status: ',
    success: 'TovaniUniDevice_SetTriggerParam: ',
  },
  GetVibrateLevel: { gives: 6, failure: 'Failed to get vibrate level. Status: ' },
  SetVibrateLevel: { takes: record, failure: 'Failed to set vibrate level. Status: ' },
  SetVibrateTest: { takes: record, failure: 'Failed to set vibrate test. Status: ' },
  GetLightParam: { gives: 3, failure: 'Failed to get light param. Status: ' },
  SetLightParam: {
    takes: record,
    failure: 'Failed to set light param. Status: ',
    success: 'TovaniUniDevice_SetLightParam: ',
  },
  GetLightColorHSV: { takes: ['uint8'], gives: 17, failure: 'Failed to get light color. Status: ' },
  SetLightColorHSV: {
    takes: record,
    failure: 'Failed to set light color. Status: ',
    success: 'TovaniUniDevice_SetLightColorHSV: ',
  },
  SetDPadParam: {
    takes: record,
    failure: 'Failed to set dpad param. Status: ',
    success: 'TovaniUniDevice_SetDPadParam: ',
  },
  SetABXYRotationTest: { takes: ['uint8'] },
  GetMotionSenseCurveHSV: { takes: ['uint8'], gives: 20, failure: 'GetMotionSenseCurveHSV. Status: ' },
  SetMotionSenseCurveHSV: {
    takes: record,
    failure: 'SetMotionSenseCurveHSV. Status: ',
    success: 'SetMotionSenseCurveHSV: ',
  },
  GetMotionSenseMapping: { gives: 11, failure: 'GetMotionSenseMapping. Status: ' },
  SetMotionSenseMapping: {
    takes: record,
    failure: 'SetMotionSenseMapping. Status: ',
    success: 'SetMotionSenseMapping: ',
  },
  /** Makes what was set last beyond the next start of the controller. */
  SaveConfigPage: {
    failure: 'Failed to save config page. Status: ',
    success: 'TovaniUniDevice_SaveConfigPage: ',
  },
} as const satisfies Record<string, Row>;

const LONGEST_ID = 32;

/** The rest of it, which has no place in such a table. */
export const sharedCalls = (access: Access) => ({
  /** Of the oldest controllers, each has one handle for its settings, and one that only takes firmware. */
  async IsFirmwareUpdateSupported(handle: number): Promise<boolean> {
    const name = 'TovaniUniDevice_IsFirmwareUpdateSupported';
    return (
      (await access.sdk.call({ name, result: 'bool', types: ['void *'], values: [handle] })).result === 1
    );
  },
  GetDevicePID: (handle: number): Promise<Uint8Array | null> =>
    readBlock(access, {
      name: 'TovaniUniDevice_GetDevicePID',
      types: ['void *', 'void *', 'uint8'],
      values: [handle, new Uint8Array(LONGEST_ID), LONGEST_ID],
    }),
});
