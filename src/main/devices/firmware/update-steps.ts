import type { DeviceUpdate } from '#common/store/state.ts';
import type { DriveKind } from '../catalogue/drive-packages.ts';

interface StageRules {
  /** What the player is shown in this stage. `shownStage` has the exceptions. */
  shown: DeviceUpdate['stage'];
  /** Seconds until the event `timedOut`. `ageUpdates` says when they count. */
  timeout?: number;
  /** The controller is unusable, or about to be, and only this program can repair it. */
  isCritical?: true;
  /** The program only waits in case the controller still connects, as a drive or after its update. */
  mayConnectLate?: true;
  /** The next stage for each event that can happen in this one. All other events are ignored. */
  next?: Readonly<Record<string, string>>;
}

/** The stages of an update. Those without `next` are its end. */
const stages = {
  /** The player is choosing a firmware file, or the program is checking it. */
  requested: {
    shown: 'awaited',
    timeout: 300,
    next: {
      refused: 'failed',
      disconnected: 'failed',
      timedOut: 'failed',
      queued: 'queued',
      restartRequested: 'restarting',
    },
  },
  /** The controller is one that can be flashed without becoming a drive. It waits for its turn. */
  queued: {
    shown: 'awaited',
    timeout: 60,
    isCritical: true,
    next: { disconnected: 'failed', timedOut: 'failed', started: 'running' },
  },
  /** The controller has been told to restart as a drive, and is still connected. */
  restarting: {
    shown: 'awaited',
    timeout: 10,
    isCritical: true,
    next: { disconnected: 'awaitingDrive', started: 'running', timedOut: 'stuck' },
  },
  /** The controller has not restarted as a drive in time, but still may. */
  stuck: {
    shown: 'failed',
    timeout: 300,
    mayConnectLate: true,
    next: { requested: 'requestedAgain', disconnected: 'awaitingDrive', timedOut: 'failed' },
  },
  /** The player has requested the update again, as the controller was stuck. */
  requestedAgain: {
    shown: 'awaited',
    timeout: 300,
    next: {
      refused: 'stuck',
      disconnected: 'awaitingDrive',
      timedOut: 'stuck',
      restartRequested: 'restarting',
    },
  },
  /** The controller has disconnected, and should connect again as a drive. */
  awaitingDrive: {
    shown: 'awaited',
    timeout: 10,
    isCritical: true,
    next: { started: 'running', reconnected: 'failed', timedOut: 'missed' },
  },
  /**
   * This controller is being flashed, or another one that becomes the same kind of drive. Without progress,
   * `firmware-updates.ts` gives up after 60 seconds.
   */
  running: {
    shown: 'running',
    isCritical: true,
    next: {
      done: 'done',
      guessedFlashed: 'unconfirmed',
      notFlashed: 'awaitingDrive',
      driveFailed: 'missed',
      refused: 'failed',
      reconnected: 'failed',
    },
  },
  /**
   * One of several controllers with the same drive kind has been flashed. The guess is that it was this one. When the
   * controllers reconnect, they show which one it was.
   */
  unconfirmed: {
    shown: 'awaited',
    timeout: 300,
    mayConnectLate: true,
    next: { done: 'done', reconnected: 'done', timedOut: 'failed' },
  },
  /**
   * The drive has not connected in time, or flashing it has failed. It can still connect: Windows can take minutes for
   * the first drive of a kind.
   */
  missed: {
    shown: 'failed',
    timeout: 300,
    mayConnectLate: true,
    next: { driveExpected: 'awaitingDrive', started: 'running', reconnected: 'failed', timedOut: 'failed' },
  },
  done: { shown: 'done' },
  failed: { shown: 'failed' },
} as const satisfies Record<string, StageRules>;

export type Stage = keyof typeof stages;
type EventIn<Rules> = Rules extends { next: infer Next } ? keyof Next : never;
export type UpdateEvent = EventIn<(typeof stages)[Stage]>;

/** The firmware update of one controller or receiver. */
export interface Update {
  stage: Stage;
  /** How many seconds of the stage's timeout have passed. */
  age: number;
  /** The id by which the page knows the device. Undefined if the device has become a drive without this program. */
  deviceId?: string | undefined;
  /** Recognises the controller when it reconnects, even after a restart of the program. Undefined if it's unknown. */
  identity?: string;
  /** The kind of drive that the controller becomes. Undefined until the controller is told to restart as a drive. */
  driveKind?: DriveKind | undefined;
}

const rulesOf = ({ stage }: Update): StageRules => stages[stage];
const timeoutOf = (update: Update): number => rulesOf(update).timeout ?? Infinity;
const accepts = (update: Update, event: UpdateEvent): boolean => event in (rulesOf(update).next ?? {});

/** True while the controller could stay unusable if the program ended now. */
export const isCritical = (update: Update): boolean => !!rulesOf(update).isCritical;
export const mayConnectLate = (update: Update): boolean => !!rulesOf(update).mayConnectLate;
export const isFinished = (update: Update): boolean => !rulesOf(update).next;
/** True from the player's request until the update is queued, or the controller is told to restart. */
export const isRequested = ({ stage }: Update): boolean =>
  stage === 'requested' || stage === 'requestedAgain';

/** Moves an update to the stage that follows after an event. Returns false if the event can't happen in its stage. */
export function advance(update: Update, event: UpdateEvent): boolean {
  const nextStage = rulesOf(update).next?.[event];
  if (!nextStage) return false;
  Object.assign(update, { stage: nextStage, age: 0 });
  return true;
}

function advanceAll(updates: readonly Update[], event: UpdateEvent): void {
  for (const update of updates) advance(update, event);
}

/** True if both are the same kind of drive. An empty version id stands for any. */
function isSameKind(kind: DriveKind, otherKind: DriveKind): boolean {
  const isAnyVersion = !kind.versionId || !otherKind.versionId;
  const isSameVersion = isAnyVersion || kind.versionId === otherKind.versionId;
  return kind.productName === otherKind.productName && isSameVersion;
}

/** The updates whose controllers become this kind of drive. */
export const updatesOfKind = (updates: readonly Update[], kind: DriveKind | undefined): Update[] =>
  kind ? updates.filter(({ driveKind }) => driveKind && isSameKind(driveKind, kind)) : [];

const updatesIn = (updates: readonly Update[], stage: Stage): Update[] =>
  updates.filter((update) => update.stage === stage);

interface RestartSituation {
  /** So far, another package is noted for the next drive of this kind than the one that this controller needs. */
  replacesNotedPackage: boolean;
  /** A device is connected that may turn out to be a drive of any kind. */
  hasUnidentifiedDevice?: boolean;
}

/**
 * Whether a controller may now restart as this kind of drive. Drives don't tell their edition, so each gets the package
 * that is noted for its kind. That package must not be replaced while another drive may still need it.
 */
export function mayRestart(
  updates: readonly Update[],
  update: Update,
  kind: DriveKind,
  { replacesNotedPackage, hasUnidentifiedDevice = false }: RestartSituation,
): boolean {
  if (!isRequested(update)) return false;
  if (!replacesNotedPackage) return true;
  const isOtherDriveExpected = updatesOfKind(updates, kind).some((candidate) => candidate !== update);
  return !isOtherDriveExpected && !hasUnidentifiedDevice;
}

/** Adds an update for the device, or repeats one that is stuck. Returns undefined if the device is being updated. */
export function requestUpdate(updates: Update[], deviceId: string): Update | undefined {
  const existingUpdate = updates.find((update) => update.deviceId === deviceId);
  if (existingUpdate) return advance(existingUpdate, 'requested') ? existingUpdate : undefined;
  const newUpdate: Update = { stage: 'requested', age: 0, deviceId };
  updates.push(newUpdate);
  return newUpdate;
}

/**
 * Call when a drive is about to be flashed. Starts the updates of all controllers that it can be, as a drive doesn't
 * tell which controller it is.
 */
export function startUpdatesOfKind(updates: Update[], kind: DriveKind): void {
  const waiting = updatesOfKind(updates, kind).filter((update) => accepts(update, 'started'));
  // A restarting controller still seems to be connected. It can only be the drive if Windows is late to report its
  // disconnection, so it only counts if no other controller can be the drive.
  const disconnected = waiting.filter(({ stage }) => stage !== 'restarting');
  const candidates = disconnected.length ? disconnected : waiting;
  if (candidates.length) advanceAll(candidates, 'started');
  // Nothing tells which device this drive was, so the new update has no device id.
  else updates.push({ stage: 'running', age: 0, driveKind: kind });
}

/**
 * Call when the flashing of a controller has ended. If it was a drive, the updates of all controllers that it can be
 * are running.
 */
export function finishRunning(updates: readonly Update[], isSuccess: boolean): void {
  const [update, ...otherCandidates] = updatesIn(updates, 'running');
  if (!update) return;
  if (otherCandidates.length) {
    // The guess is that the drive was the first of them. `correctGuess` corrects that when the controllers reconnect.
    advance(update, isSuccess ? 'guessedFlashed' : 'notFlashed');
    advanceAll(otherCandidates, 'notFlashed');
  } else if (isSuccess) {
    // No other disconnected controller was waiting for this drive. So the unconfirmed ones have been flashed, too.
    const unconfirmed = updatesIn(updatesOfKind(updates, update.driveKind), 'unconfirmed');
    advanceAll([update, ...unconfirmed], 'done');
  } else {
    // A drive can be tried again, so its update goes on. A controller that is no drive needs a new update.
    advance(update, update.driveKind ? 'driveFailed' : 'refused');
  }
}

/** Exchanges the controllers of two updates. Returns the second update, which now has the first one's controller. */
function swapControllers(first: Update, second: Update): Update {
  const { deviceId, identity } = first;
  Object.assign(first, { deviceId: second.deviceId, identity: second.identity });
  return Object.assign(second, { deviceId, identity });
}

/**
 * Returns the update that fits a reconnected controller. `finishRunning` may have guessed which controller was flashed,
 * and now the firmware tells. After a wrong guess, this controller swaps updates with another one that was guessed
 * wrong.
 */
function correctGuess(update: Update, awayUpdates: readonly Update[], hasNewestFirmware: boolean): Update {
  // Only controllers whose updates are `unconfirmed` are guessed to have the newest firmware.
  const fitsFirmware = ({ stage }: Update): boolean => (stage === 'unconfirmed') === hasNewestFirmware;
  if (fitsFirmware(update)) return update;
  const fittingUpdate = updatesOfKind(awayUpdates, update.driveKind).find(fitsFirmware);
  return fittingUpdate ? swapControllers(update, fittingUpdate) : update;
}

/**
 * Call for each controller that connects. If it was away to be flashed as a drive, its update ends. `identity` tells
 * which controller it is. Its `deviceId` can be one that another controller had before.
 */
export function markReconnected(
  updates: Update[],
  identity: string,
  deviceId: string,
  hasNewestFirmware: boolean,
): void {
  const awayUpdates = updates.filter((update) => update.driveKind && accepts(update, 'reconnected'));
  const ownUpdate = awayUpdates.find((update) => update.identity === identity);
  const othersWithThisId = awayUpdates.filter(
    (update) => update !== ownUpdate && update.deviceId === deviceId,
  );
  for (const update of othersWithThisId) forgetDeviceId(updates, update);
  if (!ownUpdate) return;
  const fittingUpdate = correctGuess(ownUpdate, awayUpdates, hasNewestFirmware);
  endOrAwaitReport(updates, fittingUpdate, hasNewestFirmware);
}

/**
 * Removes the device id from an update, as another controller now has this id. The update goes on, as its own
 * controller may still connect as a drive.
 */
function forgetDeviceId(updates: Update[], update: Update): void {
  // This second update has already failed. It only makes the page show a failure for the device id.
  updates.push({ stage: 'failed', age: 0, deviceId: update.deviceId });
  update.deviceId = undefined;
}

/**
 * Ends the update of a controller that has reconnected. But if it was the drive that is being flashed, the update
 * script still has to report how that ended, and `finishRunning` then ends the update.
 */
function endOrAwaitReport(updates: readonly Update[], update: Update, hasNewestFirmware: boolean): void {
  const otherCandidates = updatesIn(updates, 'running').filter((candidate) => candidate !== update);
  // The drive is one of the controllers whose updates are running: this one if it has the new firmware, or if there is
  // no other.
  const wasFlashedDrive = update.stage === 'running' && (hasNewestFirmware || !otherCandidates.length);
  if (!wasFlashedDrive) {
    advance(update, 'reconnected');
    return;
  }
  // `finishRunning` must not take another controller for the drive.
  advanceAll(otherCandidates, 'notFlashed');
  // The controller is no drive any more, so it can't be tried again after a failure.
  update.driveKind = undefined;
}

/**
 * Moves an update whose timeout is over to its next stage. Updates whose controllers may connect late only time out
 * together with the others of their drive kind: if one ended alone, nothing would tell any more which controllers have
 * been flashed.
 */
function expire(updates: readonly Update[], update: Update): void {
  const lateOnesOfKind = updatesOfKind(updates, update.driveKind).filter(mayConnectLate);
  const group = mayConnectLate(update) ? lateOnesOfKind : [update];
  const isGroupOver = group.every((member) => member.age >= timeoutOf(member));
  if (isGroupOver) advanceAll(group, 'timedOut');
}

/**
 * The stage of an update as the page shows it. Nothing tells drives of the same kind apart, so the page shows no more
 * progress than is certain for this controller.
 */
export function shownStage(updates: readonly Update[], update: Update): DeviceUpdate['stage'] {
  const { stage, driveKind } = update;
  const otherUpdates = updatesOfKind(updates, driveKind).filter((candidate) => candidate !== update);
  const isAnotherIn = (otherStage: Stage): boolean => updatesIn(otherUpdates, otherStage).length > 0;
  // One of these two controllers wasn't flashed, and it may be this one.
  if (stage === 'unconfirmed' && isAnotherIn('missed')) return 'failed';
  // The drive that is being flashed may be the other controller.
  const mayBeAnother = isAnotherIn('running') || isAnotherIn('unconfirmed');
  if (stage === 'running' && mayBeAnother) return 'awaited';
  return rulesOf(update).shown;
}

/**
 * Call each second while the computer is awake. Moves the updates whose time is up to their next stage. Returns the
 * updates that the page shows as failed from now on.
 */
export function ageUpdates(updates: readonly Update[], isAnyDriveConnected: boolean): Update[] {
  // While a controller is being flashed, all others have to wait, so no time counts.
  const isAnyRunning = updatesIn(updates, 'running').length > 0;
  if (isAnyRunning) return [];
  const isShownAsFailed = (update: Update): boolean => shownStage(updates, update) === 'failed';
  const notFailedBefore = updates.filter((update) => !isShownAsFailed(update));
  for (const update of updates) {
    // The connected drive may be this late controller, and can be tried again. So its update isn't given up.
    const mayBeConnectedDrive = isAnyDriveConnected && mayConnectLate(update);
    if (mayBeConnectedDrive) continue;
    update.age += 1;
    if (update.age >= timeoutOf(update)) expire(updates, update);
  }
  return notFailedBefore.filter(isShownAsFailed);
}
