import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';

/** Adds connected devices to the store, and removes disconnected ones. Call once. */
export function followDevices(): void {
  deviceEventEmitter.on('deviceLoaded', (device) => appStore.dispatch('setDevice', device));
  deviceEventEmitter.on('deviceRemoved', (deviceId) => {
    // Before the removal, as page and driver still need the store's record to handle this event.
    deviceEventEmitter.emit('disconnected', deviceId);
    appStore.dispatch('removeDeviceById', deviceId);
  });
}
