import type { DeviceRecord } from '#common/records/device.ts';
import type { Prompt } from '#common/records/reports.ts';
import { findDevice } from '#common/store/devices.ts';
import type { DeviceUpdate, DriveNeeds } from '#common/store/state.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { persistNow } from '../../store/persist-state.ts';
import { getDfuPackageByUDiskProductName, notedFor, type DriveKind } from '../catalogue/drive-packages.ts';
import * as steps from './update-steps.ts';
import type { Update, UpdateEvent } from './update-steps.ts';

const SECOND = 1000;

/**
 * Recognises a controller after a restart of itself or of the program. By cable, that takes its address, since native
 * libraries assign new device ids at each start. A receiver reports the address of its controller instead of its own,
 * so its device id has to do. The type tells apart two editions whose addresses are equal.
 */
function identityOf({ deviceId, device, mode, state }: DeviceRecord): string {
  const ownAddress = mode === 'Wired' ? state.mac : undefined;
  return [ownAddress || deviceId, device.type].join(' ').trim();
}

const kindOf = ({ UdiskProductName, UDiskVersionId }: DriveNeeds): DriveKind => ({
  productName: UdiskProductName,
  versionId: UDiskVersionId,
});

/** What the page shows of an update that was requested in a dialog, until the player has seen its end. */
const pageEntryOf = (update: Update): DeviceUpdate | undefined =>
  appStore.getters.getDeviceUpdates.find(({ deviceId }) => deviceId === update.deviceId);

/** Tells the player that an update has failed, with a link to what helps then. */
export const showFailureGuide = (): void =>
  deviceEventEmitter.emit('promptMsg', 'UpdateFailedAndClickLinkToViewGuide');

const packagePathFor = ({ productName, versionId }: DriveKind, needs?: DriveNeeds): string | undefined =>
  getDfuPackageByUDiskProductName(productName, versionId, needs)?.Path;

/**
 * Removes a controller that has connected from the notes on missing ones. If the next drive of its kind was to get its
 * package, that drive now gets the package of the controller that restarted before it and is still missing.
 */
function forgetMissing(identity: string): void {
  for (const note of [...appStore.state.AppModel.lastUDiskUpdateInfo]) {
    const missing = Object.entries(note.missing);
    const stillMissing = missing.filter(([missingIdentity]) => missingIdentity !== identity);
    if (stillMissing.length === missing.length) continue;
    const wasNewest = missing.at(-1)![0] === identity;
    const newestType = stillMissing.at(-1)?.[1] ?? note.Type;
    appStore.dispatch('setLastUDiskUpdateInfo', {
      ...note,
      ...(wasNewest && { Type: newestType, ManualPackagePath: '' }),
      missing: Object.fromEntries(stillMissing),
    });
  }
}

/** The firmware updates of all devices, from the request to the end. `update-steps.ts` has the rules. */
class UpdateLedger {
  readonly #updates: Update[] = [];
  #clock: NodeJS.Timeout | undefined;
  /** Letters of the drives that were flashed or skipped, and are still connected. They may be tried again. */
  readonly handledDrives = new Set<string>();

  constructor() {
    const onConnected = (record: DeviceRecord): void => {
      const identity = identityOf(record);
      const isOutdated = !!record.dfuPackageInfo?.hasUpdate;
      forgetMissing(identity);
      steps.markReconnected(this.#updates, identity, record.deviceId, isOutdated);
      this.#sync();
    };
    deviceEventEmitter.on('deviceLoaded', onConnected);
    deviceEventEmitter.on('deviceRecognized', onConnected);
    deviceEventEmitter.on('deviceRemoved', (deviceId) => this.advance(this.#find(deviceId), 'disconnected'));
  }

  /** True while a controller can't be used and needs this program, so the program must not end. */
  get isRunning(): boolean {
    return this.#updates.some(steps.isCritical);
  }

  /** True if the running update was requested in a dialog, which shows its progress. */
  get isShownInDialog(): boolean {
    return this.#updates.some((update) => update.stage === 'running' && pageEntryOf(update));
  }

  /** How many controllers are known to be drives, or to become one in a moment. */
  get knownDriveCount(): number {
    const isDrive = ({ driveKind, stage }: Update): boolean =>
      !!driveKind && (stage === 'awaitingDrive' || stage === 'running');
    return this.handledDrives.size + this.#updates.filter(isDrive).length;
  }

  /**
   * Adds an update for the device. Returns undefined if one is under way already. If it `isManual`, it was requested
   * in a dialog, which shows its progress.
   */
  request(deviceId: string, isManual: boolean): Update | undefined {
    const update = steps.requestUpdate(this.#updates, deviceId);
    const { deviceName = '' } = findDevice(appStore.state.AppModel, deviceId) ?? {};
    if (update && isManual) appStore.dispatch('setDeviceUpdate', { deviceId, deviceName, stage: 'awaited' });
    this.#sync();
    return update;
  }

  /** Returns false if the event can't happen in the update's stage, such as after its end. */
  advance(update: Update | undefined, event: UpdateEvent): boolean {
    const isAdvanced = !!update && steps.advance(update, event);
    this.#sync();
    return isAdvanced;
  }

  /** Ends a requested update before anything has begun, and tells the page why. */
  refuse(deviceId: string, prompt?: Prompt, isCancelled = false): void {
    if (prompt) deviceEventEmitter.emit('promptMsg', prompt);
    const eventName = isCancelled ? 'SelectFileToUpdateCancelled' : 'SelectFileToUpdateFailed';
    deviceEventEmitter.emit('deviceEventForward', { deviceId, eventName, payload: {} });
    if (isCancelled) appStore.dispatch('removeDeviceUpdate', deviceId);
    this.advance(this.#find(deviceId), 'refused');
  }

  /** The device's update, if it has been requested and not begun. */
  findRequested(deviceId: string): Update | undefined {
    const update = this.#find(deviceId);
    return update && steps.isRequested(update) ? update : undefined;
  }

  /**
   * Notes on disk which package the controller needs, after which it may be told to restart as a drive. Returns false
   * if it has to wait for other drives. Throws if the note can't be saved: after a crash, nothing else would tell
   * which package the drive needs.
   */
  prepareRestart(
    update: Update,
    record: DeviceRecord,
    needs: DriveNeeds,
    isAnyUnidentified: boolean,
  ): boolean {
    const driveKind = kindOf(needs);
    // A file that the player has picked is for this controller alone.
    const needsOtherPackage =
      !!needs.ManualPackagePath || packagePathFor(driveKind) !== packagePathFor(driveKind, needs);
    if (!steps.mayRestart(this.#updates, update, driveKind, { needsOtherPackage, isAnyUnidentified }))
      return false;
    const identity = identityOf(record);
    forgetMissing(identity);
    const noteBefore = notedFor(driveKind);
    Object.assign(update, { driveKind, identity });
    const underWay = this.#identitiesFor(driveKind);
    const missing = { ...noteBefore?.missing, [identity]: String(needs.Type) };
    appStore.dispatch('setLastUDiskUpdateInfo', { ...needs, underWay, missing });
    if (!persistNow()) {
      const emptyNote = { ...needs, Type: '', ManualPackagePath: '' };
      appStore.dispatch('setLastUDiskUpdateInfo', noteBefore ?? emptyNote);
      throw new Error('The update could not be noted');
    }
    return this.advance(update, 'restartRequested');
  }

  /** Waits again for the controllers whose update was interrupted by the end of the program. */
  resume(): void {
    const interrupted = appStore.state.AppModel.lastUDiskUpdateInfo.flatMap((note) =>
      note.underWay.map((identity): Update => ({
        stage: 'missed',
        age: 0,
        identity,
        driveKind: kindOf(note),
      })),
    );
    this.#updates.push(...interrupted);
    this.#sync();
  }

  /** Call when a device is connected that may be one of the missed drives. */
  expectDrives(): void {
    for (const update of [...this.#updates]) this.advance(update, 'driveExpected');
  }

  /** Call when a drive of this kind is about to be flashed. */
  startDrive(kind: DriveKind): void {
    steps.startDrive(this.#updates, kind);
    this.#sync();
  }

  /** Call when flashing has ended. */
  finishRunning(isSuccess: boolean): void {
    steps.finishRunning(this.#updates, isSuccess);
    this.#sync();
  }

  /** Gives every update its full time again. Call when the next one can start, or its drive can show up. */
  restartTimeouts(): void {
    for (const update of this.#updates) update.age = 0;
  }

  #find = (deviceId: string): Update | undefined =>
    this.#updates.find((update) => update.deviceId === deviceId);

  #identitiesFor = (kind: DriveKind): string[] =>
    steps.updatesOfKind(this.#updates, kind).flatMap(({ identity = [] }) => identity);

  /**
   * Brings page, notes and clock in line with the updates, and drops those that have ended. Call after each change.
   */
  #sync(): void {
    for (const update of [...this.#updates]) {
      const pageEntry = pageEntryOf(update);
      const stage = steps.shownStage(this.#updates, update);
      if (pageEntry && pageEntry.stage !== stage)
        appStore.dispatch('setDeviceUpdate', { ...pageEntry, stage });
      if (steps.isFinished(update)) this.#updates.splice(this.#updates.indexOf(update), 1);
    }
    for (const note of [...appStore.state.AppModel.lastUDiskUpdateInfo]) {
      const underWay = this.#identitiesFor(kindOf(note));
      if (`${underWay}` !== `${note.underWay}`)
        appStore.dispatch('setLastUDiskUpdateInfo', { ...note, underWay });
    }
    if (this.#updates.length) this.#clock ??= setInterval(() => this.#tick(), SECOND);
    else this.#clock = void clearInterval(this.#clock);
  }

  #tick(): void {
    const failed = steps.tick(this.#updates, this.handledDrives.size > 0);
    this.#sync();
    // An update that was requested in a dialog shows its failure there.
    if (failed.some((update) => !pageEntryOf(update))) showFailureGuide();
  }
}

export const updateLedger = new UpdateLedger();
