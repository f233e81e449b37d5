import type { DeviceRecord } from '../records/device.ts';
import type { ProfileSlot } from '../records/profile.ts';
import type { PlainRecord } from '../plain-data.ts';
import type { AppState } from './state.ts';

/** Ids of native drivers are numbers as text, so ids compare as text. */
export const findDevice = (state: AppState, deviceId: unknown): DeviceRecord | undefined =>
  state.Devices.find((device) => String(device.deviceId) === String(deviceId));

export const profileKey = (slot: ProfileSlot | 'Light'): string => `profile${slot}`;

export const profileOf = (device: DeviceRecord, slot: ProfileSlot | 'Light'): PlainRecord | undefined =>
  (device as unknown as Record<string, PlainRecord | undefined>)[profileKey(slot)];
