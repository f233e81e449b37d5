import type { DeviceUpdate } from '#common/store/state.ts';
import type { DriveKind } from '../catalogue/drive-packages.ts';

interface StageRules {
  /** What the player is shown, unless `shownStage` finds that to be uncertain. */
  shown: DeviceUpdate['stage'];
  /** Seconds until the event `timedOut`. `tick` says when they count. */
  timeout?: number;
  /** The controller is unusable, or about to be, and depends on this program to work again. */
  isCritical?: true;
  /** The controller may still turn up, as a drive or reconnected. Such updates of one drive kind time out together. */
  isOverdue?: true;
  /** The events that can happen in this stage, and the stage that each leads to. All others are ignored. */
  next?: Readonly<Record<string, string>>;
}

/** The stages of an update. */
const stages = {
  /** The firmware file is being checked, or the player is choosing one. */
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
  /** The controller can be flashed without becoming a drive, and waits for its turn. */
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
  /** The controller has not restarted in time, but still may. */
  stuck: {
    shown: 'failed',
    timeout: 300,
    isOverdue: true,
    next: { requested: 'requestedAgain', disconnected: 'awaitingDrive', timedOut: 'failed' },
  },
  /** The player has tried again while the controller was stuck. */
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
  /** The controller has disconnected, and should show up as a drive. */
  awaitingDrive: {
    shown: 'awaited',
    timeout: 10,
    isCritical: true,
    next: { started: 'running', reconnected: 'failed', timedOut: 'missed' },
  },
  /**
   * The controller, or another one of its drive kind, is being flashed. `firmware-updates.ts` gives up after 60
   * seconds without progress.
   */
  running: {
    shown: 'running',
    isCritical: true,
    next: {
      done: 'done',
      oneFlashed: 'unconfirmed',
      notFlashed: 'awaitingDrive',
      driveFailed: 'missed',
      refused: 'failed',
      reconnected: 'failed',
    },
  },
  /**
   * One of several controllers with the same drive kind has been flashed, and this update stands for it. Which
   * controller it was shows when they reconnect.
   */
  unconfirmed: {
    shown: 'awaited',
    timeout: 300,
    isOverdue: true,
    next: { done: 'done', reconnected: 'done', timedOut: 'failed' },
  },
  /**
   * The drive has not shown up in time, or flashing it has failed. It can still come: a system that meets such a drive
   * for the first time can take minutes.
   */
  missed: {
    shown: 'failed',
    timeout: 300,
    isOverdue: true,
    next: { driveExpected: 'awaitingDrive', started: 'running', reconnected: 'failed', timedOut: 'failed' },
  },
  done: { shown: 'done' },
  failed: { shown: 'failed' },
} as const satisfies Record<string, StageRules>;

export type Stage = keyof typeof stages;
type EventIn<Rules> = Rules extends { next: infer Next } ? keyof Next : never;
export type UpdateEvent = EventIn<(typeof stages)[Stage]>;

export interface Update {
  stage: Stage;
  /** Seconds in this stage, as far as they count for its timeout. */
  age: number;
  /** The id that the page knows the device by. Undefined for a drive that was not told to restart in this run. */
  deviceId?: string | undefined;
  /** Recognises the controller, also after a restart of the program. Undefined for a drive that came by itself. */
  identity?: string;
  /** The drive that the controller becomes, from the moment that it is told to restart. */
  driveKind?: DriveKind | undefined;
}

const rulesOf = ({ stage }: Update): StageRules => stages[stage];
const timeoutOf = (update: Update): number => rulesOf(update).timeout ?? Infinity;
const accepts = (update: Update, event: UpdateEvent): boolean => event in (rulesOf(update).next ?? {});

export const isCritical = (update: Update): boolean => !!rulesOf(update).isCritical;
export const isOverdue = (update: Update): boolean => !!rulesOf(update).isOverdue;
export const isFinished = (update: Update): boolean => !rulesOf(update).next;
/** True from the request of an update until it is queued, or the controller is told to restart. */
export const isRequested = (update: Update): boolean => accepts(update, 'restartRequested');

/** Moves the update to the stage that the event leads to. Returns false if the event can't happen in its stage. */
export function advance(update: Update, event: UpdateEvent): boolean {
  if (!accepts(update, event)) return false;
  Object.assign(update, { stage: rulesOf(update).next![event], age: 0 });
  return true;
}

const isSameKind = (kind: DriveKind, otherKind: DriveKind): boolean =>
  kind.productName === otherKind.productName &&
  (!kind.versionId || !otherKind.versionId || kind.versionId === otherKind.versionId);

/** The updates whose controllers may show up as this kind of drive. */
export const updatesOfKind = (updates: readonly Update[], kind: DriveKind | undefined): Update[] =>
  kind ? updates.filter(({ driveKind }) => driveKind && isSameKind(driveKind, kind)) : [];

const updatesIn = (stage: Stage, updates: readonly Update[]): Update[] =>
  updates.filter((update) => update.stage === stage);

/**
 * Whether the controller may restart as a drive now. A drive doesn't tell its edition, so the next drive of a kind
 * gets the package that was noted last. A controller that needs another package has to wait until no other drive of
 * its kind is expected, and no unidentified device is connected that may become one.
 */
export function mayRestart(
  updates: readonly Update[],
  update: Update,
  kind: DriveKind,
  {
    needsOtherPackage,
    isAnyUnidentified = false,
  }: { needsOtherPackage: boolean; isAnyUnidentified?: boolean },
): boolean {
  if (!isRequested(update)) return false;
  if (!needsOtherPackage) return true;
  const isOtherExpected = updatesOfKind(updates, kind).some((expected) => expected !== update);
  return !isAnyUnidentified && !isOtherExpected;
}

/** Adds an update for the device, or repeats one that is stuck. Returns undefined if one is under way already. */
export function requestUpdate(updates: Update[], deviceId: string): Update | undefined {
  const existing = updates.find((update) => update.deviceId === deviceId);
  if (existing) return advance(existing, 'requested') ? existing : undefined;
  const update: Update = { stage: 'requested', age: 0, deviceId };
  updates.push(update);
  return update;
}

/**
 * Call when a drive is about to be flashed. A drive only tells its kind, so every update that waits for this kind is
 * marked as running.
 */
export function startDrive(updates: Update[], kind: DriveKind): void {
  const startAll = (candidates: Update[]): boolean =>
    candidates.filter((update) => advance(update, 'started')).length > 0;
  const candidates = updatesOfKind(updates, kind);
  const disconnected = candidates.filter(({ stage }) => stage !== 'restarting');
  // The system can report late that a controller has disconnected. So without any other, it is one that is restarting.
  const isExpected = startAll(disconnected) || startAll(candidates);
  if (!isExpected) updates.push({ stage: 'running', age: 0, driveKind: kind });
}

/** Call when flashing has ended. All updates that the flashed controller may belong to are marked as running. */
export function finishRunning(updates: readonly Update[], isSuccess: boolean): void {
  const [update, ...otherCandidates] = updatesIn('running', updates);
  if (!update) return;
  for (const candidate of otherCandidates) advance(candidate, 'notFlashed');
  if (otherCandidates.length) advance(update, isSuccess ? 'oneFlashed' : 'notFlashed');
  else if (isSuccess) {
    // No other controller was waiting for this kind of drive, so the unconfirmed ones have been flashed, too.
    const unconfirmed = updatesIn('unconfirmed', updatesOfKind(updates, update.driveKind));
    for (const flashed of [update, ...unconfirmed]) advance(flashed, 'done');
  } else advance(update, update.driveKind ? 'driveFailed' : 'refused');
}

/**
 * Corrects two updates that were mistaken for each other. Returns the one that now belongs to the first's controller.
 */
function swapControllers(first: Update, second: Update): Update {
  const { deviceId, identity } = first;
  Object.assign(first, { deviceId: second.deviceId, identity: second.identity });
  return Object.assign(second, { deviceId, identity });
}

/**
 * Call when a controller has connected. Its device id can be one that another controller had before. If it
 * `isOutdated`, it has not been flashed.
 */
export function markReconnected(
  updates: Update[],
  identity: string,
  deviceId: string,
  isOutdated: boolean,
): void {
  const away = updates.filter((update) => update.driveKind && accepts(update, 'reconnected'));
  const ownUpdate = away.find((update) => update.identity === identity);
  for (const update of away)
    if (update !== ownUpdate && update.deviceId === deviceId) {
      // The page shows a failure for this id. The controller that had it may still show up as a drive.
      updates.push({ stage: 'failed', age: 0, deviceId });
      update.deviceId = undefined;
    }
  if (!ownUpdate) return;

  // Only now it shows which one of several controllers with the same drive kind has been flashed.
  const isUnconfirmed = ownUpdate.stage === 'unconfirmed';
  const isMistaken = isUnconfirmed === isOutdated;
  const counterpart = updatesOfKind(away, ownUpdate.driveKind).find(
    ({ stage }) => (stage === 'unconfirmed') !== isUnconfirmed,
  );
  const update = isMistaken && counterpart ? swapControllers(ownUpdate, counterpart) : ownUpdate;

  const otherCandidates = updatesIn('running', updates).filter((candidate) => candidate !== update);
  const isOtherBeingFlashed = isOutdated && otherCandidates.length > 0;
  if (update.stage !== 'running' || isOtherBeingFlashed) return void advance(update, 'reconnected');
  // The controller has restarted before its script has reported the end. That report will count for this update alone.
  update.driveKind = undefined;
  for (const candidate of otherCandidates) advance(candidate, 'notFlashed');
}

/**
 * Overdue updates of one drive kind time out together, with the last of them. If one of them ended alone, nothing
 * would tell any more which of their controllers have been flashed.
 */
function timeOut(updates: readonly Update[], update: Update): void {
  const group = isOverdue(update) ? updatesOfKind(updates, update.driveKind).filter(isOverdue) : [update];
  if (group.every((member) => member.age >= timeoutOf(member)))
    for (const member of group) advance(member, 'timedOut');
}

/** What the player is shown. Controllers with the same drive kind can't be told apart while they are drives. */
export function shownStage(updates: readonly Update[], update: Update): DeviceUpdate['stage'] {
  const { stage, driveKind } = update;
  const others = updatesOfKind(updates, driveKind).filter((other) => other !== update);
  const isAnyOther = (otherStage: Stage): boolean => updatesIn(otherStage, others).length > 0;
  // Either of the two controllers can be the one that has not been flashed.
  if (stage === 'unconfirmed' && isAnyOther('missed')) return 'failed';
  const isUncertain = stage === 'running' && (isAnyOther('running') || isAnyOther('unconfirmed'));
  return isUncertain ? 'awaited' : rulesOf(update).shown;
}

/**
 * Call once a second while the computer is awake: counts the timeouts, and returns the updates that have now failed
 * for the player. No timeout counts while a controller is being flashed. Those of overdue updates also stop while a
 * drive is connected that may be tried again, as it can be theirs.
 */
export function tick(updates: readonly Update[], isAnyDrive: boolean): Update[] {
  if (updatesIn('running', updates).length) return [];
  const hasFailed = (update: Update): boolean => shownStage(updates, update) === 'failed';
  const notFailedBefore = updates.filter((update) => !hasFailed(update));
  for (const update of updates) {
    if (isAnyDrive && isOverdue(update)) continue;
    update.age += 1;
    if (update.age >= timeoutOf(update)) timeOut(updates, update);
  }
  return notFailedBefore.filter(hasFailed);
}
