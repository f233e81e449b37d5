import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';

/** Keeps the store's devices as they come and go. Call once. */
export function followDevices(): void {
  deviceEventEmitter.on('deviceLoaded', (device) => appStore.dispatch('setDevice', device));
  deviceEventEmitter.on('deviceRemoved', (deviceId) => {
    // Page and driver hear of it while the store still knows the device.
    deviceEventEmitter.emit('disconnected', deviceId);
    appStore.dispatch('removeDeviceById', deviceId);
  });
}
