import type { DeviceRecord } from '#common/records/device.ts';

/** While a controller records a macro, its keys must not drive the program. */
export const isRecordingMacro = (device?: DeviceRecord): boolean =>
  Number(device?.state?.macroRecordState) === 1;
