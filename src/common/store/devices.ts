import { isRecord, type PlainRecord } from '../plain-data.ts';
import type { DeviceRecord } from '../records/device.ts';
import type { Slot } from '../records/profile.ts';
import type { AppState } from './state.ts';

/** Compares ids as text, since native libraries give numbers as ids. */
const hasId =
  (deviceId: unknown) =>
  (record: { deviceId: string }): boolean =>
    String(record.deviceId) === String(deviceId);

export const findDevice = (state: AppState, deviceId: unknown): DeviceRecord | undefined =>
  state.Devices.find(hasId(deviceId));

export const currentDevice = (state: AppState): DeviceRecord | undefined =>
  findDevice(state, state.CurrentDeviceId);

/** Lists a device that has been read. If it is listed already, its record is replaced at the same position. */
export function putDevice(state: AppState, device: DeviceRecord): void {
  const index = state.Devices.findIndex(hasId(device.deviceId));
  if (index < 0) state.Devices.push(device);
  else state.Devices[index] = device;
  removeLoadingDevice(state, device.deviceId);
}

export function removeLoadingDevice(state: AppState, deviceId: string): void {
  const isSameDevice = hasId(deviceId);
  state.LoadingDevices = state.LoadingDevices.filter((device) => !isSameDevice(device));
}

export function removeDeviceUpdate(state: AppState, deviceId: string): void {
  const isSameDevice = hasId(deviceId);
  state.deviceUpdates = state.deviceUpdates.filter((update) => !isSameDevice(update));
}

/** The member of a device record that holds the profile of this slot. */
export const profileKey = (slot: Slot): string => `profile${slot}`;

/** The profile that is stored in a device record. Undefined if the device or the slot doesn't exist. */
export function profileOf(device: DeviceRecord | undefined, slot: Slot): PlainRecord | undefined {
  const profile = (device as PlainRecord | undefined)?.[profileKey(slot)];
  return isRecord(profile) ? profile : undefined;
}
