import { isPlainObject, type PlainObject } from '../plain-data.ts';
import type { DeviceRecord } from '../records/device.ts';
import type { Slot } from '../records/profile.ts';
import type { AppState } from './state.ts';

/** Returns a function that recognises a device's entry. Ids are compared as texts, as the native ones are numbers. */
const hasId =
  (deviceId: unknown) =>
  (entry: { deviceId: string }): boolean =>
    String(entry.deviceId) === String(deviceId);

export const findDevice = (state: AppState, deviceId: string | null | undefined): DeviceRecord | undefined =>
  state.Devices.find(hasId(deviceId));

export const currentDevice = (state: AppState): DeviceRecord | undefined =>
  findDevice(state, state.CurrentDeviceId);

/** Adds a device that has been read, or replaces its older record. Removes the device from `LoadingDevices`. */
export function addOrReplaceDevice(state: AppState, device: DeviceRecord): void {
  const index = state.Devices.findIndex(hasId(device.deviceId));
  const isListed = index >= 0;
  if (isListed) state.Devices[index] = device;
  else state.Devices.push(device);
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

export const profileFieldName = (slot: Slot): string => `profile${slot}`;

/** Returns the profile in a slot of a device. Undefined if there is no device, or if it has no such slot. */
export function profileInSlot(device: DeviceRecord | undefined, slot: Slot): PlainObject | undefined {
  const profile = (device as PlainObject | undefined)?.[profileFieldName(slot)];
  return isPlainObject(profile) ? profile : undefined;
}
