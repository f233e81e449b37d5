import type { Row } from './binding.ts';

const record = ['void *'] as const;

/** What both builds can do, with records of the same length. */
export const sharedFunctions = {
  GetHardwareID: { gives: { productId: 2, vendorId: 2 }, failure: 'GetHardwareID. Status: ' },
  GetDeviceInfo: { gives: 11, failure: 'Failed to get device info. Status: ' },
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
  GetTriggerParam: { takes: ['uint8'], gives: 16, failure: 'Failed to get trigger param. Status: ' },
  SetTriggerParam: {
    takes: record,
    failure: 'Failed to set trigger param. Status: ',
    success: 'TovaniUniDevice_SetTriggerParam: ',
  },
  GetVibrateLevel: { gives: 6, failure: 'Failed to get vibrate level. Status: ' },
  SetVibrateLevel: { takes: record, failure: 'Failed to set vibrate level. Status: ' },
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
} as const satisfies Record<string, Row>;
