import type { DeviceRecord } from '#common/records/device.ts';
import type { Prompt } from '#common/records/reports.ts';
import { findDevice } from '#common/store/devices.ts';
import type { DeviceUpdate, DriveNeeds } from '#common/store/state.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { persistNow } from '../../store/persist-state.ts';
import { getDfuPackageByUDiskProductName, notedFor, type DriveKind } from '../catalogue/drive-packages.ts';
import * as steps from './update-steps.ts';
import type { Step, Update } from './update-steps.ts';

const SECOND = 1000;

/**
 * Native libraries number their controllers anew at each start, and a receiver tells the address of its controller.
 * Should two addresses be alike, another edition is still another one.
 */
const identityOf = ({ deviceId, device, mode, state }: DeviceRecord): string =>
  [(mode === 'Wired' && state.mac) || deviceId, device.type].join(' ').trim();

const kindOf = ({ UdiskProductName, UDiskVersionId }: DriveNeeds): DriveKind => ({
  productName: UdiskProductName,
  versionId: UDiskVersionId,
});

/** Of an update whose end a player has not seen yet. */
const shownOf = (one: Update): DeviceUpdate | undefined =>
  appStore.getters.getDeviceUpdates.find(({ deviceId }) => deviceId === one.deviceId);

/** A controller is there that takes firmware, or should be, and gets none. */
export const tellWayOn = (): void =>
  deviceEventEmitter.emit('promptMsg', 'UpdateFailedAndClickLinkToViewGuide');

const packageOf = ({ productName, versionId }: DriveKind, note?: DriveNeeds): string | undefined =>
  getDfuPackageByUDiskProductName(productName, versionId, note)?.Path;

/** A controller that is here needs nothing as a drive. The next one may be who was sent off before it. */
function forgetMissing(identity: string): void {
  for (const note of [...appStore.state.AppModel.lastUDiskUpdateInfo]) {
    const all = Object.entries(note.missing);
    const others = all.filter(([one]) => one !== identity);
    if (others.length === all.length) continue;
    const isNewest = all.at(-1)![0] === identity;
    const before = isNewest && { Type: others.at(-1)?.[1] ?? note.Type, ManualPackagePath: '' };
    appStore.dispatch('setLastUDiskUpdateInfo', { ...note, ...before, missing: Object.fromEntries(others) });
  }
}

/** The updates of all devices, from the request to the end. Page, notes and clock follow each step. */
class UpdateLedger {
  readonly #all: Update[] = [];
  #clock: NodeJS.Timeout | undefined;
  /** Drives that have had their turn and are still there, maybe for a further try. */
  readonly drives = new Set<string>();

  constructor() {
    const returned = (record: DeviceRecord): void => {
      const identity = identityOf(record);
      forgetMissing(identity);
      steps.comeBack(this.#all, identity, record.deviceId, !!record.dfuPackageInfo?.hasUpdate);
      this.#settle();
    };
    deviceEventEmitter.on('deviceLoaded', returned);
    deviceEventEmitter.on('deviceRecognized', returned);
    deviceEventEmitter.on('deviceRemoved', (deviceId) => this.take(this.#of(deviceId), 'gone'));
  }

  /** A controller is of no use at the moment, and needs this program. */
  get isRunning(): boolean {
    return this.#all.some(steps.isHelpless);
  }

  /** A player waits in a dialog for the one that runs. */
  get isFollowed(): boolean {
    return this.#all.some((one) => one.stage === 'running' && shownOf(one));
  }

  /** How many are known to be drives, or on their way to be one. */
  get knownDrives(): number {
    const isComing = ({ kind, stage }: Update): boolean =>
      !!kind && (stage === 'away' || stage === 'running');
    return this.drives.size + this.#all.filter(isComing).length;
  }

  /** Nothing while the device is at it already. The page shows a manual one where it was asked for. */
  ask(deviceId: string, isManual: boolean): Update | undefined {
    const update = steps.ask(this.#all, deviceId);
    const { deviceName = '' } = findDevice(appStore.state.AppModel, deviceId) ?? {};
    if (update && isManual) appStore.dispatch('setDeviceUpdate', { deviceId, deviceName, stage: 'awaited' });
    this.#settle();
    return update;
  }

  /** False where that means nothing, such as after the end. */
  take(update: Update | undefined, step: Step): boolean {
    const isTaken = !!update && steps.take(update, step);
    this.#settle();
    return isTaken;
  }

  /** Nothing begins, and the page hears why. */
  refuse(deviceId: string, prompt?: Prompt, isCancelled = false): void {
    if (prompt) deviceEventEmitter.emit('promptMsg', prompt);
    const eventName = isCancelled ? 'SelectFileToUpdateCancelled' : 'SelectFileToUpdateFailed';
    deviceEventEmitter.emit('deviceEventForward', { deviceId, eventName, payload: {} });
    if (isCancelled) appStore.dispatch('removeDeviceUpdate', deviceId);
    this.take(this.#of(deviceId), 'refused');
  }

  /** The update of a device that has been asked for, and has not begun. */
  asked(deviceId: string): Update | undefined {
    const update = this.#of(deviceId);
    return update && steps.isAsked(update) ? update : undefined;
  }

  /**
   * Notes what the controller needs, unless that has to wait. Throws when the file can't hold it: after a crash, nothing
   * else would know.
   */
  letLeave(update: Update, record: DeviceRecord, note: DriveNeeds, isAnyUnknown: boolean): boolean {
    const kind = kindOf(note);
    // A file that the player has picked serves for one alone.
    const needsOther = !!note.ManualPackagePath || packageOf(kind) !== packageOf(kind, note);
    if (!steps.mayLeave(this.#all, update, kind, { needsOther, isAnyUnknown })) return false;
    const identity = identityOf(record);
    forgetMissing(identity);
    const before = notedFor(kind);
    Object.assign(update, { kind, identity });
    const missing = { ...before?.missing, [identity]: String(note.Type) };
    appStore.dispatch('setLastUDiskUpdateInfo', { ...note, underWay: this.#whoIs(kind), missing });
    if (!persistNow()) {
      appStore.dispatch('setLastUDiskUpdateInfo', before ?? { ...note, Type: '', ManualPackagePath: '' });
      throw new Error('The update could not be noted');
    }
    return this.take(update, 'sentOff');
  }

  /** Those that were under way when the program ended. */
  resume(): void {
    const noted = appStore.state.AppModel.lastUDiskUpdateInfo.flatMap((note) =>
      note.underWay.map((identity): Update => ({ stage: 'missed', age: 0, identity, kind: kindOf(note) })),
    );
    this.#all.push(...noted);
    this.#settle();
  }

  /** Something is there that can be one of these. */
  expectDrives(): void {
    for (const one of [...this.#all]) this.take(one, 'awaited');
  }

  beginDrive(kind: DriveKind): void {
    steps.beginDrive(this.#all, kind);
    this.#settle();
  }

  end(isDone: boolean): void {
    steps.end(this.#all, isDone);
    this.#settle();
  }

  /** The next one can begin, or come: from now on each has all its time again. */
  renew(): void {
    for (const one of this.#all) one.age = 0;
  }

  #of = (deviceId: string): Update | undefined => this.#all.find((one) => one.deviceId === deviceId);

  #whoIs = (kind: DriveKind): string[] =>
    steps.alike(this.#all, kind).flatMap(({ identity = [] }) => identity);

  /** Call after each step. */
  #settle(): void {
    for (const one of [...this.#all]) {
      const shown = shownOf(one);
      const stage = steps.shownStage(this.#all, one);
      if (shown && shown.stage !== stage) appStore.dispatch('setDeviceUpdate', { ...shown, stage });
      if (steps.isOver(one)) this.#all.splice(this.#all.indexOf(one), 1);
    }
    for (const note of [...appStore.state.AppModel.lastUDiskUpdateInfo]) {
      const underWay = this.#whoIs(kindOf(note));
      if (`${underWay}` !== `${note.underWay}`)
        appStore.dispatch('setLastUDiskUpdateInfo', { ...note, underWay });
    }
    if (this.#all.length) this.#clock ??= setInterval(() => this.#pass(), SECOND);
    else this.#clock = void clearInterval(this.#clock);
  }

  #pass(): void {
    const failed = steps.passSecond(this.#all, this.drives.size > 0);
    this.#settle();
    // Who asked in a dialog is told there.
    if (failed.some((one) => !shownOf(one))) tellWayOn();
  }
}

export const updateLedger = new UpdateLedger();
