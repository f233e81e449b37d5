import { isUnderWay, type DeviceUpdate } from '#common/store/state.ts';
import { findDevice } from '#common/store/devices.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { Patience } from '../../support/patience.ts';
import type { DriveKind } from '../catalogue/drive-packages.ts';
import { isSameKind } from './departures.ts';

/** In milliseconds. So long a controller may take to come back for its firmware. */
export const LONGEST_START = 10_000;

/** What becomes of the updates that players ask for, each device's own. The page shows all others over everything. */
class DeviceUpdates {
  /** Those that have left to take firmware as drives, until they have it or are back. */
  readonly #away = new Map<string, DriveKind>();
  /** As many of those have their firmware, but not always these: which ones shows when they are back. */
  readonly #served = new Set<string>();
  /** One of these takes its firmware now. */
  #taking: readonly string[] = [];
  #isBusy = false;
  /** For the next one, while none is updated. */
  #patience?: Patience;

  constructor() {
    deviceEventEmitter.on('deviceLoaded', ({ deviceId }) => this.#returned(deviceId));
    deviceEventEmitter.on('deviceEventForward', ({ eventName, deviceId }) => {
      if (eventName === 'SelectFileToUpdateFailed') this.#tell(deviceId, 'failed');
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

  left(deviceId: string, kind: DriveKind): void {
    this.#away.set(deviceId, kind);
    if (!this.#isBusy) this.#awaitNext();
  }

  /** A drive only tells its kind, so it can be any of these. */
  whoCanBe = (kind: DriveKind): string[] =>
    [...this.#away].filter(([, one]) => isSameKind(one, kind)).map(([deviceId]) => deviceId);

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
    if (all.length === 1) return this.#settle(all[0]!, isDone);
    const [next, ...others] = all.filter((deviceId) => !this.#served.has(deviceId));
    if (!isDone || !next) return;
    this.#served.add(next);
    if (!others.length) for (const deviceId of all) this.#settle(deviceId, true);
  }

  /** All is ready for the next one. */
  rest(): void {
    this.#isBusy = false;
    this.#awaitNext();
  }

  /** Those that have left are to have their turn soon. */
  #awaitNext(): void {
    this.#patience ??= new Patience(LONGEST_START, () => {
      for (const deviceId of this.#away.keys())
        if (this.#find(deviceId)?.stage === 'awaited') this.#tell(deviceId, 'failed');
    });
    this.#patience.renew();
  }

  #returned(deviceId: string): void {
    const kind = this.#away.get(deviceId);
    if (!kind) return;
    const served = [deviceId, ...this.whoCanBe(kind)].find((one) => this.#served.delete(one));
    // Some take so long to come back that they were given up.
    if (served || this.#find(deviceId)?.stage === 'awaited') this.#tell(deviceId, served ? 'done' : 'failed');
    this.#away.delete(deviceId);
    if (this.#taking.length > 1) this.#narrow(this.#taking.filter((one) => one !== deviceId));
  }

  #narrow(deviceIds: readonly string[]): void {
    this.#taking = deviceIds;
    if (deviceIds.length === 1) this.#tell(deviceIds[0]!, 'running');
  }

  /** One that has failed is still there as a drive, for its next try. */
  #settle(deviceId: string, isDone: boolean): void {
    this.#tell(deviceId, isDone ? 'done' : 'failed');
    if (!isDone) return;
    this.#away.delete(deviceId);
    this.#served.delete(deviceId);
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
