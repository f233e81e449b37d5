import { readOutput, type LibraryAccess, type LibraryFunction } from './binding.ts';

const record = ['void *'] as const;

/** Both builds of the native library have these functions, with records of the same size. */
export const sharedFunctions = {
  GetHardwareID: { output: { productId: 2, vendorId: 2 }, failureText: 'GetHardwareID. Status: ' },
  GetDeviceInfo: { output: 11, failureText: 'Failed to get device info. Status: ' },
  /** Returns two bytes: the number of the model, and the number of the edition. */
  GetDeviceType: { output: 2, failureText: 'Failed to get device type. Status: ' },
  /** Parameter: 1 for the controller's versions, 2 for those of its receiver. */
  GetVersion: { parameters: ['uint8'], output: 13, failureText: 'GetVersion. Status: ' },
  GetMacAddress: { parameters: ['uint8'], output: 6, failureText: 'GetMacAddress. Status: ' },
  SetISPMode: {
    parameters: ['uint8'],
    failureText: 'Failed to set isp mode. Status: ',
    successText: 'TovaniUniDevice_SetISPMode: ',
  },
  /** Parameters: the part to update, the file's bytes and their number, a list of product ids and its length. */
  UpdateFirmware: {
    parameters: ['int32', 'void *', 'uint32', 'str', 'uint32'],
    failureText: 'TovaniUniDevice_UpdateFirmware failed. Status: ',
  },
  /** Parameter: 0 switches the input reports off, 1 reports the pressed controls, 2 what these are mapped to. */
  SetGamepadStateReport: {
    parameters: ['uint8'],
    failureText: 'Failed to set gamepad state report. Status: ',
  },

  /** Parameters: the set of settings (see `DEFAULT_SET`), and the key's code. */
  GetKeyMappingHSV: {
    parameters: ['uint8', 'uint8'],
    output: 21,
    failureText: 'Failed to get key mapping. Status: ',
  },
  SetKeyMappingHSV: { parameters: record, failureText: 'TovaniUniDevice_SetKeyMappingHSV: ' },
  /** Parameters: the key's code, and the step's index. */
  GetMacroStep: { parameters: ['uint8', 'uint8'], output: 16, failureText: 'GetMacroStep. Status: ' },
  SetMacroStep: { parameters: record, failureText: 'SetMacroStep. Status: ', successText: 'SetMacroStep: ' },
  /** Parameters: the stick's code, and the set of settings (see `DEFAULT_SET`). */
  GetStickCurveHSV: {
    parameters: ['uint8', 'uint8'],
    output: 22,
    failureText: 'TovaniUniDevice_GetStickCurveHSV. Status: ',
  },
  SetStickCurveHSV: {
    parameters: record,
    failureText: 'Failed to set stick curve. Status: ',
    successText: 'TovaniUniDevice_SetStickCurveHSV: ',
  },
  GetStickMapping: {
    parameters: ['uint8'],
    output: 12,
    failureText: 'TovaniUniDevice_GetStickMapping. Status: ',
  },
  SetStickMapping: {
    parameters: record,
    failureText: 'Failed to set stick mapping. Status: ',
    successText: 'TovaniUniDevice_SetStickMapping: ',
  },
  GetTriggerParam: {
    parameters: ['uint8'],
    output: 16,
    failureText: 'Failed to get trigger param. Status: ',
  },
  SetTriggerParam: {
    parameters: record,
    failureText: 'Failed to set trigger param. Status: ',
    successText: 'TovaniUniDevice_SetTriggerParam: ',
  },
  GetVibrateLevel: { output: 6, failureText: 'Failed to get vibrate level. Status: ' },
  SetVibrateLevel: { parameters: record, failureText: 'Failed to set vibrate level. Status: ' },
  SetVibrateTest: { parameters: record, failureText: 'Failed to set vibrate test. Status: ' },
  GetLightParam: { output: 3, failureText: 'Failed to get light param. Status: ' },
  SetLightParam: {
    parameters: record,
    failureText: 'Failed to set light param. Status: ',
    successText: 'TovaniUniDevice_SetLightParam: ',
  },
  GetLightColorHSV: { parameters: ['uint8'], output: 17, failureText: 'Failed to get light color. Status: ' },
  SetLightColorHSV: {
    parameters: record,
    failureText: 'Failed to set light color. Status: ',
    successText: 'TovaniUniDevice_SetLightColorHSV: ',
  },
  SetDPadParam: {
    parameters: record,
    failureText: 'Failed to set dpad param. Status: ',
    successText: 'TovaniUniDevice_SetDPadParam: ',
  },
  SetABXYRotationTest: { parameters: ['uint8'] },
  GetMotionSenseCurveHSV: {
    parameters: ['uint8'],
    output: 20,
    failureText: 'GetMotionSenseCurveHSV. Status: ',
  },
  SetMotionSenseCurveHSV: {
    parameters: record,
    failureText: 'SetMotionSenseCurveHSV. Status: ',
    successText: 'SetMotionSenseCurveHSV: ',
  },
  GetMotionSenseMapping: { output: 11, failureText: 'GetMotionSenseMapping. Status: ' },
  SetMotionSenseMapping: {
    parameters: record,
    failureText: 'SetMotionSenseMapping. Status: ',
    successText: 'SetMotionSenseMapping: ',
  },
  /** Saves changed settings, which the controller otherwise forgets when it restarts. */
  SaveConfigPage: {
    failureText: 'Failed to save config page. Status: ',
    successText: 'TovaniUniDevice_SaveConfigPage: ',
  },
} as const satisfies Record<string, LibraryFunction>;

const MAX_ID_LENGTH = 32;

/** Functions of both builds whose parameters or results can't be declared as a `LibraryFunction`. */
export const bindUndeclaredFunctions = (access: LibraryAccess) => ({
  /** Returns true for a handle that is only for updates. The oldest controllers have another handle for settings. */
  async IsFirmwareUpdateSupported(handle: number): Promise<boolean> {
    const name = 'TovaniUniDevice_IsFirmwareUpdateSupported';
    const call = { name, result: 'bool', types: ['void *'], values: [handle] } as const;
    return (await access.sdk.call(call)).result === 1;
  },
  /** Returns the controller's id, in a form that only the library knows. */
  GetDevicePID: (handle: number): Promise<Uint8Array | null> =>
    readOutput(access, {
      name: 'TovaniUniDevice_GetDevicePID',
      types: ['void *', 'void *', 'uint8'],
      values: [handle, new Uint8Array(MAX_ID_LENGTH), MAX_ID_LENGTH],
    }),
});
