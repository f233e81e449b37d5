import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';

/** Adds each device to the store when it has been read, and removes it when it disconnects. Call once. */
export function followDevices(): void {
  deviceEventEmitter.on('deviceLoaded', (device) => appStore.dispatch('setDevice', device));
  deviceEventEmitter.on('deviceRemoved', (deviceId) => {
    // Emitted before the removal: listeners look up in the store whether this is the current device.
    deviceEventEmitter.emit('disconnected', deviceId);
    appStore.dispatch('removeDeviceById', deviceId);
  });
}
