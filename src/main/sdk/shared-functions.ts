import { readOutput, type LibraryAccess, type LibraryFunction } from './binding.ts';

/** For functions that take one record. */
const record = ['void *'] as const;

/** The functions that both builds of the native library have, with records of the same size. */
export const sharedFunctions = {
  GetHardwareID: { output: { productId: 2, vendorId: 2 }, failure: 'GetHardwareID. Status: ' },
  GetDeviceInfo: { output: 11, failure: 'Failed to get device info. Status: ' },
  /** Returns the number of the model, and that of its edition. */
  GetDeviceType: { output: 2, failure: 'Failed to get device type. Status: ' },
  /** Parameter: 1 for the controller's versions, 2 for those of its receiver. */
  GetVersion: { parameters: ['uint8'], output: 13, failure: 'GetVersion. Status: ' },
  GetMacAddress: { parameters: ['uint8'], output: 6, failure: 'GetMacAddress. Status: ' },
  SetISPMode: {
    parameters: ['uint8'],
    failure: 'Failed to set isp mode. Status: ',
    success: 'TovaniUniDevice_SetISPMode: ',
  },
  /**
   * Parameters: the part to update, the file's bytes and their number, and the product ids that may get the firmware
   * with their length.
   */
  UpdateFirmware: {
    parameters: ['int32', 'void *', 'uint32', 'str', 'uint32'],
    failure: 'TovaniUniDevice_UpdateFirmware failed. Status: ',
  },
  /** Parameter: 0 switches the input reports off, 1 reports the pressed controls, 2 what these are mapped to. */
  SetGamepadStateReport: { parameters: ['uint8'], failure: 'Failed to set gamepad state report. Status: ' },

  GetKeyMappingHSV: {
    parameters: ['uint8', 'uint8'],
    output: 21,
    failure: 'Failed to get key mapping. Status: ',
  },
  SetKeyMappingHSV: { parameters: record, failure: 'TovaniUniDevice_SetKeyMappingHSV: ' },
  GetMacroStep: { parameters: ['uint8', 'uint8'], output: 16, failure: 'GetMacroStep. Status: ' },
  SetMacroStep: { parameters: record, failure: 'SetMacroStep. Status: ', success: 'SetMacroStep: ' },
  GetStickCurveHSV: {
    parameters: ['uint8', 'uint8'],
    output: 22,
    failure: 'TovaniUniDevice_GetStickCurveHSV. Status: ',
  },
  SetStickCurveHSV: {
    parameters: record,
    failure: 'Failed to set stick curve. Status: ',
    success: 'TovaniUniDevice_SetStickCurveHSV: ',
  },
  GetStickMapping: {
    parameters: ['uint8'],
    output: 12,
    failure: 'TovaniUniDevice_GetStickMapping. Status: ',
  },
  SetStickMapping: {
    parameters: record,
    failure: 'Failed to set stick mapping. Status: ',
    success: 'TovaniUniDevice_SetStickMapping: ',
  },
  GetTriggerParam: { parameters: ['uint8'], output: 16, failure: 'Failed to get trigger param. Status: ' },
  SetTriggerParam: {
    parameters: record,
    failure: 'Failed to set trigger param. Status: ',
    success: 'TovaniUniDevice_SetTriggerParam: ',
  },
  GetVibrateLevel: { output: 6, failure: 'Failed to get vibrate level. Status: ' },
  SetVibrateLevel: { parameters: record, failure: 'Failed to set vibrate level. Status: ' },
  SetVibrateTest: { parameters: record, failure: 'Failed to set vibrate test. Status: ' },
  GetLightParam: { output: 3, failure: 'Failed to get light param. Status: ' },
  SetLightParam: {
    parameters: record,
    failure: 'Failed to set light param. Status: ',
    success: 'TovaniUniDevice_SetLightParam: ',
  },
  GetLightColorHSV: { parameters: ['uint8'], output: 17, failure: 'Failed to get light color. Status: ' },
  SetLightColorHSV: {
    parameters: record,
    failure: 'Failed to set light color. Status: ',
    success: 'TovaniUniDevice_SetLightColorHSV: ',
  },
  SetDPadParam: {
    parameters: record,
    failure: 'Failed to set dpad param. Status: ',
    success: 'TovaniUniDevice_SetDPadParam: ',
  },
  SetABXYRotationTest: { parameters: ['uint8'] },
  GetMotionSenseCurveHSV: { parameters: ['uint8'], output: 20, failure: 'GetMotionSenseCurveHSV. Status: ' },
  SetMotionSenseCurveHSV: {
    parameters: record,
    failure: 'SetMotionSenseCurveHSV. Status: ',
    success: 'SetMotionSenseCurveHSV: ',
  },
  GetMotionSenseMapping: { output: 11, failure: 'GetMotionSenseMapping. Status: ' },
  SetMotionSenseMapping: {
    parameters: record,
    failure: 'SetMotionSenseMapping. Status: ',
    success: 'SetMotionSenseMapping: ',
  },
  /** Saves the settings, which the controller would otherwise forget when it restarts. */
  SaveConfigPage: {
    failure: 'Failed to save config page. Status: ',
    success: 'TovaniUniDevice_SaveConfigPage: ',
  },
} as const satisfies Record<string, LibraryFunction>;

/** In bytes. */
const MAX_ID_LENGTH = 32;

/** Further functions of both builds, whose parameters or results don't fit into the table above. */
export const sharedCalls = (access: LibraryAccess) => ({
  /**
   * True for a handle that is only for firmware updates. The oldest controllers have such a one besides that for
   * settings.
   */
  async IsFirmwareUpdateSupported(handle: number): Promise<boolean> {
    const name = 'TovaniUniDevice_IsFirmwareUpdateSupported';
    const call = { name, result: 'bool', types: ['void *'], values: [handle] } as const;
    return (await access.sdk.call(call)).result === 1;
  },
  GetDevicePID: (handle: number): Promise<Uint8Array | null> =>
    readOutput(access, {
      name: 'TovaniUniDevice_GetDevicePID',
      types: ['void *', 'void *', 'uint8'],
      values: [handle, new Uint8Array(MAX_ID_LENGTH), MAX_ID_LENGTH],
    }),
});
