import type { DeviceRecord } from '#common/records/device.ts';
import type { Prompt } from '#common/records/reports.ts';
import { findDevice } from '#common/store/devices.ts';
import type { DeviceUpdate, DriveNeeds, UDiskUpdateInfo } from '#common/store/state.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { persistNow } from '../../store/persist-state.ts';
import { getDfuPackageByUDiskProductName, noteFor, type DriveKind } from '../catalogue/drive-packages.ts';
import * as steps from './update-steps.ts';
import type { Update, UpdateEvent } from './update-steps.ts';

const SECOND = 1000;

/**
 * A text by which a controller is recognised after it or the program has restarted. The type tells apart two editions
 * that have the same address.
 */
function identityOf({ deviceId, device, mode, state }: DeviceRecord): string {
  // The native library gives a controller a new device id at each start, so its address is better. But a receiver only
  // reports the address of its controller.
  const ownAddress = mode === 'Wired' ? state.mac : undefined;
  return [ownAddress || deviceId, device.type].join(' ').trim();
}

const kindOf = ({ UdiskProductName, UDiskVersionId }: DriveNeeds): DriveKind => ({
  productName: UdiskProductName,
  versionId: UDiskVersionId,
});

/**
 * What the page shows of an update that was requested in a dialog. Undefined for other updates, and once the player has
 * seen how the update ended.
 */
const pageEntryOf = (update: Update): DeviceUpdate | undefined =>
  appStore.getters.getDeviceUpdates.find(({ deviceId }) => deviceId === update.deviceId);

export const showFailureGuide = (): void =>
  deviceEventEmitter.emit('promptMsg', 'UpdateFailedAndClickLinkToViewGuide');

/** The path of the package that fits these needs. Without `needs`, of the one noted for the next drive of this kind. */
const packagePathFor = ({ productName, versionId }: DriveKind, needs?: DriveNeeds): string | undefined =>
  getDfuPackageByUDiskProductName(productName, versionId, needs)?.Path;

/**
 * Returns a copy of the note without the controller that has this identity, as that controller has reconnected. A note is
 * about one kind of drive. Its member `missing` lists the controllers that have restarted as such a drive and haven't
 * reconnected, each with the type of its firmware package. The next such drive gets the package of the last controller
 * in `missing`.
 */
function noteWithout(identity: string, note: UDiskUpdateInfo): UDiskUpdateInfo {
  const wasLast = Object.keys(note.missing).at(-1) === identity;
  const missing = { ...note.missing };
  delete missing[identity];
  if (!wasLast) return { ...note, missing };
  // If no controller is missing any more, the type stays the same.
  const Type = Object.values(missing).at(-1) ?? note.Type;
  // A file that the player has chosen was only for the controller that is back.
  return { ...note, missing, Type, ManualPackagePath: '' };
}

/**
 * Removes a connected controller from the notes on missing ones: those that have restarted as drives, and aren't back.
 */
function removeFromMissing(identity: string): void {
  for (const note of [...appStore.state.AppModel.lastUDiskUpdateInfo]) {
    const isMissing = Object.hasOwn(note.missing, identity);
    if (isMissing) appStore.dispatch('setLastUDiskUpdateInfo', noteWithout(identity, note));
  }
}

/**
 * The firmware updates of all devices, each from its request to its end. Applies the rules in `update-steps.ts`, and
 * keeps the page and the notes on disk up to date.
 */
class UpdateLedger {
  #updates: Update[] = [];
  /** Counts the seconds for the timeouts. Undefined while there are no updates. */
  #timer: NodeJS.Timeout | undefined;
  /** The letters of drives that were already flashed or skipped. Cleared when any of them may have disconnected. */
  readonly handledDrives = new Set<string>();

  constructor() {
    const onConnected = (record: DeviceRecord): void => {
      const identity = identityOf(record);
      const hasNewestFirmware = !record.dfuPackageInfo?.hasUpdate;
      removeFromMissing(identity);
      steps.markReconnected(this.#updates, identity, record.deviceId, hasNewestFirmware);
      this.#sync();
    };
    deviceEventEmitter.on('deviceLoaded', onConnected);
    // Emitted for a controller whose settings can't be read yet. Its identity and its firmware are already known.
    deviceEventEmitter.on('deviceRecognized', onConnected);
    deviceEventEmitter.on('deviceRemoved', (deviceId) => this.advance(this.#find(deviceId), 'disconnected'));
  }

  /** True while a controller could stay unusable if the program ended now. */
  get isRunning(): boolean {
    return this.#updates.some(steps.isCritical);
  }

  /** True if a controller is being flashed whose update was requested in a dialog. The dialog shows its progress. */
  get isShownInDialog(): boolean {
    return this.#updates.some((update) => update.stage === 'running' && pageEntryOf(update));
  }

  /** How many devices are known to be drives, or to be about to become one. */
  get knownDriveCount(): number {
    const isDrive = ({ driveKind, stage }: Update): boolean =>
      !!driveKind && (stage === 'awaitingDrive' || stage === 'running');
    return this.handledDrives.size + this.#updates.filter(isDrive).length;
  }

  /**
   * Adds an update for the device. Returns undefined if the device already has one. `isInDialog` is true if the player
   * has requested the update in a dialog, which then shows its progress.
   */
  request(deviceId: string, { isInDialog }: { isInDialog: boolean }): Update | undefined {
    const update = steps.requestUpdate(this.#updates, deviceId);
    const { deviceName = '' } = findDevice(appStore.state.AppModel, deviceId) ?? {};
    if (update && isInDialog)
      appStore.dispatch('setDeviceUpdate', { deviceId, deviceName, stage: 'awaited' });
    this.#sync();
    return update;
  }

  /**
   * Moves an update to the stage that follows after an event. Returns false if the event can't happen in the update's
   * stage, such as after its end.
   */
  advance(update: Update | undefined, event: UpdateEvent): boolean {
    const isAdvanced = !!update && steps.advance(update, event);
    this.#sync();
    return isAdvanced;
  }

  /** Ends an update before it begins. The page shows the prompt, and the update as failed. */
  refuse(deviceId: string, prompt: Prompt): void {
    deviceEventEmitter.emit('promptMsg', prompt);
    // Despite its name, this notice is also for updates without a chosen file.
    deviceEventEmitter.emit('deviceEventForward', {
      deviceId,
      eventName: 'SelectFileToUpdateFailed',
      payload: {},
    });
    this.advance(this.#find(deviceId), 'refused');
  }

  /** Ends an update before it begins, but not as a failure: the page just stops showing it. */
  cancel(deviceId: string, prompt?: Prompt): void {
    if (prompt) deviceEventEmitter.emit('promptMsg', prompt);
    deviceEventEmitter.emit('deviceEventForward', {
      deviceId,
      eventName: 'SelectFileToUpdateCancelled',
      payload: {},
    });
    // The page's entry is removed first, as `advance` would otherwise show the update as failed.
    appStore.dispatch('removeDeviceUpdate', deviceId);
    this.advance(this.#find(deviceId), 'refused');
  }

  /** The device's update. Undefined if none was requested, or if it has already begun. */
  findRequested(deviceId: string): Update | undefined {
    const update = this.#find(deviceId);
    return update && steps.isRequested(update) ? update : undefined;
  }

  /**
   * Notes on disk that the next drive of a controller's kind gets this controller's package. After that, the controller
   * can restart. Returns false if other drives have to come first, or if the update has ended. Throws if the note can't
   * be saved.
   */
  claimNextDrive(
    update: Update,
    record: DeviceRecord,
    needs: DriveNeeds,
    hasUnidentifiedDevice: boolean,
  ): boolean {
    const driveKind = kindOf(needs);
    // A file that the player has chosen always counts as another package, as no other drive may get it.
    const hasChosenFile = !!needs.ManualPackagePath;
    const replacesNotedPackage =
      hasChosenFile || packagePathFor(driveKind, needs) !== packagePathFor(driveKind);
    const situation = { replacesNotedPackage, hasUnidentifiedDevice };
    if (!steps.mayRestart(this.#updates, update, driveKind, situation)) return false;
    const identity = identityOf(record);
    // An earlier update may have left the controller among the missing ones. `#saveNote` has to add it as the last one.
    removeFromMissing(identity);
    // `#saveNote` finds the update by its drive kind, and notes its identity.
    Object.assign(update, { driveKind, identity });
    this.#saveNote(needs, identity);
    return this.advance(update, 'restartRequested');
  }

  /**
   * Notes on disk which package the next drive of a kind gets. Throws if the note can't be saved, so that the
   * controller doesn't restart: after a crash of the program, nothing else would tell which package it needs.
   */
  #saveNote(needs: DriveNeeds, identity: string): void {
    const driveKind = kindOf(needs);
    const noteBefore = noteFor(driveKind);
    appStore.dispatch('setLastUDiskUpdateInfo', {
      ...needs,
      // The controllers whose updates go on.
      underWay: this.#identitiesFor(driveKind),
      // All controllers that haven't reconnected, with their package types. The latest to restart comes last.
      missing: { ...noteBefore?.missing, [identity]: String(needs.Type) },
    });
    const isSaved = persistNow();
    if (isSaved) return;
    // Notes can be replaced, but not removed. So if there was none before, an empty one takes its place.
    const emptyNote = { ...needs, Type: '', ManualPackagePath: '' };
    appStore.dispatch('setLastUDiskUpdateInfo', noteBefore ?? emptyNote);
    throw new Error('The update could not be noted');
  }

  /**
   * Call when the program starts. Adds an update for each controller that the notes name as under way: its update was
   * interrupted when the program ended, and it may still connect as a drive.
   */
  resume(): void {
    for (const note of appStore.state.AppModel.lastUDiskUpdateInfo)
      for (const identity of note.underWay)
        this.#updates.push({ stage: 'missed', age: 0, identity, driveKind: kindOf(note) });
    this.#sync();
  }

  /** Waits anew for the controllers that are missing. Call when a device is connected that may be one of them. */
  expectDrives(): void {
    for (const update of [...this.#updates]) this.advance(update, 'driveExpected');
  }

  /** Starts the updates that wait for this kind of drive. Call when such a drive is about to be flashed. */
  startUpdatesOfKind(kind: DriveKind): void {
    steps.startUpdatesOfKind(this.#updates, kind);
    this.#sync();
  }

  /** Ends the running update. Call when the flashing of a controller has ended. */
  finishRunning(isSuccess: boolean): void {
    steps.finishRunning(this.#updates, isSuccess);
    this.#sync();
  }

  /** Gives every update its full time again. Call when the next update can start, or when a new drive can connect. */
  restartTimeouts(): void {
    for (const update of this.#updates) update.age = 0;
  }

  #find = (deviceId: string): Update | undefined =>
    this.#updates.find((update) => update.deviceId === deviceId);

  /** The controllers that may connect as this kind of drive. */
  #identitiesFor = (kind: DriveKind): string[] =>
    steps.updatesOfKind(this.#updates, kind).flatMap(({ identity = [] }) => identity);

  /** Brings the page, the notes on disk and the timer up to date. Call after each change of an update. */
  #sync(): void {
    for (const update of this.#updates) this.#showStage(update);
    // Finished updates are only removed now, as the page had to get their last stage.
    this.#updates = this.#updates.filter((update) => !steps.isFinished(update));
    this.#noteUnderWay();
    this.#startOrStopTimer();
  }

  /** Makes the page show the update's stage. Does nothing unless the update was requested in a dialog. */
  #showStage(update: Update): void {
    const pageEntry = pageEntryOf(update);
    const stage = steps.shownStage(this.#updates, update);
    if (pageEntry && pageEntry.stage !== stage) appStore.dispatch('setDeviceUpdate', { ...pageEntry, stage });
  }

  /**
   * Notes which controllers are being updated. The program can end at any time, and `resume` then needs these notes.
   */
  #noteUnderWay(): void {
    for (const note of [...appStore.state.AppModel.lastUDiskUpdateInfo]) {
      const underWay = this.#identitiesFor(kindOf(note));
      if (underWay.join() !== note.underWay.join())
        appStore.dispatch('setLastUDiskUpdateInfo', { ...note, underWay });
    }
  }

  #startOrStopTimer(): void {
    if (this.#updates.length) this.#timer ??= setInterval(() => this.#tick(), SECOND);
    else {
      clearInterval(this.#timer);
      this.#timer = undefined;
    }
  }

  #tick(): void {
    const isAnyDriveConnected = this.handledDrives.size > 0;
    const failedUpdates = steps.ageUpdates(this.#updates, isAnyDriveConnected);
    this.#sync();
    // The guide is only for updates without a dialog, as dialogs show the failure themselves.
    if (failedUpdates.some((update) => !pageEntryOf(update))) showFailureGuide();
  }
}

export const updateLedger = new UpdateLedger();
