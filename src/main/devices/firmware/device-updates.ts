import type { DeviceRecord } from '#common/records/device.ts';
import { isUnderWay, type DeviceUpdate } from '#common/store/state.ts';
import { findDevice } from '#common/store/devices.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { Patience } from '../../support/patience.ts';
import { departures, type Departure } from './departures.ts';

/** In milliseconds. So long a controller may take to come back for its firmware. */
export const LONGEST_START = 10_000;

/** What becomes of the updates that players ask for, each device's own. The page shows all others over everything. */
class DeviceUpdates {
  /** One of these takes its firmware now. */
  #taking: readonly string[] = [];
  #isBusy = false;
  /** For the next one, while none is updated. */
  #patience?: Patience;

  constructor() {
    deviceEventEmitter.on('deviceLoaded', (record) => this.#returned(record));
    deviceEventEmitter.on('deviceRecognized', (record) => this.#returned(record));
    deviceEventEmitter.on('deviceEventForward', ({ eventName, deviceId }) => {
      if (eventName === 'SelectFileToUpdateFailed') this.giveUp(deviceId);
      if (eventName === 'SelectFileToUpdateCancelled') appStore.dispatch('removeDeviceUpdate', deviceId);
    });
  }

  /** A player asks for one. False while the device is at it already. */
  ask(deviceId: string): boolean {
    const device = findDevice(appStore.state.AppModel, deviceId);
    const last = this.#find(deviceId);
    if (!device || (last && isUnderWay(last))) return false;
    appStore.dispatch('setDeviceUpdate', { deviceId, deviceName: device.deviceName, stage: 'awaited' });
    return true;
  }

  /** It will come back as a drive. */
  left(departure: Departure): void {
    departure.hasLeft = true;
    if (!this.#isBusy) this.#awaitNext();
  }

  giveUp(deviceId: string): void {
    this.#tell(deviceId, 'failed');
  }

  /** The update of one of these runs. */
  begin(deviceIds: readonly string[]): void {
    this.#isBusy = true;
    this.#patience?.end();
    const isAsked = deviceIds.some((deviceId) => this.#find(deviceId));
    appStore.dispatch('setIsManualUpdating', isAsked);
    this.#narrow(deviceIds);
  }

  end(isDone: boolean): void {
    const all = this.#taking;
    this.#taking = [];
    if (isDone) for (const deviceId of departures.serve(all)) this.#tell(deviceId, 'done');
    // It is still there as a drive, for its next try.
    else if (all.length === 1) this.#tell(all[0]!, 'failed');
  }

  /** All is ready for the next one. */
  rest(): void {
    this.#isBusy = false;
    this.#awaitNext();
  }

  /** Those that have left are to have their turn soon. */
  #awaitNext(): void {
    this.#patience ??= new Patience(LONGEST_START, () => {
      for (const deviceId of departures.places)
        if (this.#find(deviceId)?.stage === 'awaited') this.#tell(deviceId, 'failed');
    });
    this.#patience.renew();
  }

  #returned(record: DeviceRecord): void {
    for (const { deviceId, isServed } of departures.returned(record)) {
      if (!deviceId) continue;
      // Some take so long to come back that they were given up.
      if (isServed || this.#find(deviceId)?.stage === 'awaited')
        this.#tell(deviceId, isServed ? 'done' : 'failed');
      if (this.#taking.length > 1) this.#narrow(this.#taking.filter((one) => one !== deviceId));
    }
  }

  #narrow(deviceIds: readonly string[]): void {
    this.#taking = deviceIds;
    if (deviceIds.length === 1) this.#tell(deviceIds[0]!, 'running');
  }

  #find = (deviceId: string): DeviceUpdate | undefined =>
    appStore.getters.getDeviceUpdates.find((update) => update.deviceId === deviceId);

  /** Only who has asked, and has not seen the end yet. */
  #tell(deviceId: string, stage: DeviceUpdate['stage']): void {
    const update = this.#find(deviceId);
    if (update) appStore.dispatch('setDeviceUpdate', { ...update, stage });
  }
}

export const deviceUpdates = new DeviceUpdates();
