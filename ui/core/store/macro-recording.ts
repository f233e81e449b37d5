import type { DeviceRecord } from '#common/records/device.ts';

/** Whatever is pressed on such a controller is meant for its macro. */
export const isRecordingMacro = (device?: DeviceRecord): boolean =>
  Number(device?.state?.macroRecordState) === 1;
