import { isRecord, type PlainRecord } from '../plain-data.ts';
import type { DeviceRecord } from '../records/device.ts';
import type { Slot } from '../records/profile.ts';
import type { AppState } from './state.ts';

/** Ids of native drivers are numbers as text, so ids compare as text. */
const hasId =
  (deviceId: unknown) =>
  (device: { deviceId: string }): boolean =>
    String(device.deviceId) === String(deviceId);

export const findDevice = (state: AppState, deviceId: unknown): DeviceRecord | undefined =>
  state.Devices.find(hasId(deviceId));

export const currentDevice = (state: AppState): DeviceRecord | undefined =>
  findDevice(state, state.CurrentDeviceId);

/** A device that is listed already keeps its place. */
export function putDevice(state: AppState, device: DeviceRecord): void {
  const place = state.Devices.findIndex(hasId(device.deviceId));
  if (place < 0) state.Devices.push(device);
  else state.Devices[place] = device;
  endLoading(state, device.deviceId);
}

export function endLoading(state: AppState, deviceId: string): void {
  state.LoadingDevices = state.LoadingDevices.filter((device) => !hasId(deviceId)(device));
}

export function endUpdate(state: AppState, deviceId: string): void {
  state.deviceUpdates = state.deviceUpdates.filter((update) => !hasId(deviceId)(update));
}

export const profileKey = (slot: Slot): string => `profile${slot}`;

/** The stored record of a slot, or nothing when the device or the slot is absent. */
export function profileOf(device: DeviceRecord | undefined, slot: Slot): PlainRecord | undefined {
  const profile = (device as PlainRecord | undefined)?.[profileKey(slot)];
  return isRecord(profile) ? profile : undefined;
}
