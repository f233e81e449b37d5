import type { DeviceUpdate } from '#common/store/state.ts';
import type { DriveKind } from '../catalogue/drive-packages.ts';

interface Row {
  /** What the player is told, as long as that is certain. */
  shown: DeviceUpdate['stage'];
  /** In seconds, while no other update runs. Then it is too long; only an end has none. */
  longest?: number;
  /** Its controller is of no use, or will be in a moment, and needs this program. */
  isHelpless?: true;
  /** It may still come, as a drive or as a controller. */
  isLate?: true;
  /** What can happen there, and where that leads. All else changes nothing. */
  next?: Readonly<Record<string, string>>;
}

/** Where an update stands. */
const stages = {
  /** Its files are looked at, or the player picks one. */
  asked: {
    shown: 'awaited',
    longest: 300,
    next: { refused: 'failed', gone: 'failed', tooLong: 'failed', queued: 'queued', sentOff: 'leaving' },
  },
  /** It takes firmware as it is, in its turn. */
  queued: {
    shown: 'awaited',
    longest: 60,
    isHelpless: true,
    next: { gone: 'failed', tooLong: 'failed', begun: 'running' },
  },
  /** It is told to come back as a drive. */
  leaving: {
    shown: 'awaited',
    longest: 10,
    isHelpless: true,
    next: { gone: 'away', begun: 'running', tooLong: 'stuck' },
  },
  /** It has not left, and may still do so. */
  stuck: {
    shown: 'failed',
    longest: 300,
    isLate: true,
    next: { asked: 'askedAgain', gone: 'away', tooLong: 'failed' },
  },
  askedAgain: {
    shown: 'awaited',
    longest: 300,
    next: { refused: 'stuck', gone: 'away', tooLong: 'stuck', sentOff: 'leaving' },
  },
  away: {
    shown: 'awaited',
    longest: 10,
    isHelpless: true,
    next: { begun: 'running', back: 'failed', tooLong: 'missed' },
  },
  /** It takes its firmware, or one like it does that runs as well. Too long is without a word of that. */
  running: {
    shown: 'running',
    longest: 60,
    isHelpless: true,
    next: {
      done: 'done',
      oneDone: 'served',
      passedOver: 'away',
      stranded: 'missed',
      refused: 'failed',
      back: 'failed',
    },
  },
  /** As many like it have their firmware, but not always these: which ones shows when they are back. */
  served: {
    shown: 'awaited',
    longest: 300,
    isLate: true,
    next: { done: 'done', back: 'done', tooLong: 'failed' },
  },
  /** It can still come as a drive. A system that meets one for the first time can take minutes. */
  missed: {
    shown: 'failed',
    longest: 300,
    isLate: true,
    next: { awaited: 'away', begun: 'running', back: 'failed', tooLong: 'failed' },
  },
  done: { shown: 'done' },
  failed: { shown: 'failed' },
} as const satisfies Record<string, Row>;

export type Stage = keyof typeof stages;
type StepIn<At> = At extends { next: infer Next } ? keyof Next : never;
export type Step = StepIn<(typeof stages)[Stage]>;

export interface Update {
  stage: Stage;
  /** Seconds in this stage. */
  age: number;
  /** What the page knows it by; nothing for a drive that was not sent off in this run. */
  deviceId?: string | undefined;
  /** Who it is, also after a new start; nothing for a drive that came by itself. */
  identity?: string;
  /** The drive that it comes back as, from the moment that it is asked to. */
  kind?: DriveKind | undefined;
}

const rowOf = ({ stage }: Update): Row => stages[stage];
const longestOf = (update: Update): number => rowOf(update).longest ?? Infinity;
const canTake = (update: Update, step: Step): boolean => step in (rowOf(update).next ?? {});

export const isHelpless = (update: Update): boolean => !!rowOf(update).isHelpless;
export const isLate = (update: Update): boolean => !!rowOf(update).isLate;
export const isOver = (update: Update): boolean => !rowOf(update).next;
/** Nothing has begun that it has been asked for. */
export const isAsked = (update: Update): boolean => canTake(update, 'sentOff');

/** False where that means nothing. */
export function take(update: Update, step: Step): boolean {
  if (!canTake(update, step)) return false;
  Object.assign(update, { stage: rowOf(update).next![step], age: 0 });
  return true;
}

const isSameKind = (one: DriveKind, other: DriveKind): boolean =>
  one.productName === other.productName &&
  (!one.versionId || !other.versionId || one.versionId === other.versionId);

/** All that may come as this kind of drive. */
export const alike = (all: readonly Update[], kind: DriveKind | undefined): Update[] =>
  kind ? all.filter((one) => one.kind && isSameKind(one.kind, kind)) : [];

const at = (stage: Stage, updates: readonly Update[]): Update[] =>
  updates.filter((one) => one.stage === stage);

/**
 * A drive doesn't tell which edition it is. So who needs another package than the next one of its kind would get waits
 * for all that are under way to be one, or may be.
 */
export const mayLeave = (
  all: readonly Update[],
  update: Update,
  kind: DriveKind,
  { needsOther, isAnyUnknown = false }: { needsOther: boolean; isAnyUnknown?: boolean },
): boolean =>
  isAsked(update) && !(needsOther && (isAnyUnknown || alike(all, kind).some((one) => one !== update)));

/** Nothing while the device is at it already. */
export function ask(all: Update[], deviceId: string): Update | undefined {
  const known = all.find((one) => one.deviceId === deviceId);
  if (known) return take(known, 'asked') ? known : undefined;
  const update: Update = { stage: 'asked', age: 0, deviceId };
  all.push(update);
  return update;
}

/** A drive has its turn. It only tells its kind, so it can be any of these. */
export function beginDrive(all: Update[], kind: DriveKind): void {
  const begin = (some: Update[]): boolean => some.filter((one) => take(one, 'begun')).length > 0;
  const those = alike(all, kind);
  // The system can be late to tell that one has left.
  if (!begin(those.filter(({ stage }) => stage !== 'leaving')) && !begin(those))
    all.push({ stage: 'running', age: 0, kind });
}

export function end(all: readonly Update[], isDone: boolean): void {
  const [one, ...others] = at('running', all);
  if (!one) return;
  for (const other of others) take(other, 'passedOver');
  if (others.length) take(one, isDone ? 'oneDone' : 'passedOver');
  else if (isDone) for (const each of [one, ...at('served', alike(all, one.kind))]) take(each, 'done');
  else take(one, one.kind ? 'stranded' : 'refused');
}

/** They were taken for each other. Gives the first one's own. */
function exchange(one: Update, other: Update): Update {
  const { deviceId, identity } = one;
  Object.assign(one, { deviceId: other.deviceId, identity: other.identity });
  return Object.assign(other, { deviceId, identity });
}

/** A controller is here, maybe at another one's place. Outdated, it is none of those that have their firmware. */
export function comeBack(all: Update[], identity: string, deviceId: string, isOutdated: boolean): void {
  const away = all.filter((each) => each.kind && canTake(each, 'back'));
  let one = away.find((each) => each.identity === identity);
  for (const other of away)
    if (other !== one && other.deviceId === deviceId) {
      all.push({ stage: 'failed', age: 0, deviceId });
      // It may still come as a drive.
      other.deviceId = undefined;
    }
  if (!one) return;
  // Only now it shows which one of those that are alike has its firmware.
  const isServed = one.stage === 'served';
  const other = alike(away, one.kind).find(({ stage }) => (stage === 'served') !== isServed);
  if (other && isServed === isOutdated) one = exchange(one, other);
  const others = at('running', all).filter((each) => each !== one);
  if (one.stage !== 'running' || (others.length && isOutdated)) return void take(one, 'back');
  // It has its firmware, but its script may not have told that yet.
  one.kind = undefined;
  for (const each of others) take(each, 'passedOver');
}

/** Those that are late go together: one of them alone would not tell any more which ones were served. */
function runOut(all: readonly Update[], one: Update): void {
  const due = isLate(one) ? alike(all, one.kind).filter(isLate) : [one];
  if (due.every((each) => each.age >= longestOf(each))) for (const each of due) take(each, 'tooLong');
}

/** The player only hears what is certain. */
export function shownStage(all: readonly Update[], one: Update): DeviceUpdate['stage'] {
  const others = alike(all, one.kind).filter((other) => other !== one);
  if (one.stage === 'served' && at('missed', others).length) return 'failed';
  const isUnclear = one.stage === 'running' && [...at('running', others), ...at('served', others)].length;
  return isUnclear ? 'awaited' : rowOf(one).shown;
}

/**
 * A second in which the computer was awake. Gives those that have failed by it. It counts for nobody while an update
 * runs, and for none that is late while drives are there that may be tried again: it can be one of these.
 */
export function passSecond(all: readonly Update[], isAnyDrive: boolean): Update[] {
  if (at('running', all).length) return [];
  const hasFailed = (one: Update): boolean => shownStage(all, one) === 'failed';
  const awaited = all.filter((one) => !hasFailed(one));
  for (const one of all) {
    if (isAnyDrive && isLate(one)) continue;
    one.age += 1;
    if (one.age >= longestOf(one)) runOut(all, one);
  }
  return awaited.filter(hasFailed);
}
