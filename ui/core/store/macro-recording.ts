import type { DeviceRecord } from '#common/records/device.ts';

/** While a macro is recorded, the pressed keys belong to the macro, and don't drive the program. */
export const isRecordingMacro = (device?: DeviceRecord): boolean =>
  Number(device?.state?.macroRecordState) === 1;
