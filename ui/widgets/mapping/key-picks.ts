import { MOST_KEYS } from '#common/setting-ranges.ts';
import { kindOf, toggleKey } from '../keys/key-kinds.ts';

const isMedia = (key: string): boolean => /^KB_NUM_(MUTE|VOL_|MIC_|PLAY|PREV|STOP|NEXT)/.test(key);

/** Some controllers only store targets of the same kind together. Each media key is a kind of its own. */
function storedKind(key: string): string {
  if (isMedia(key)) return key;
  return key.startsWith('KB_') ? 'Keyboard' : kindOf(key);
}

const isOnlyTarget = (targets: readonly string[], target: string): boolean =>
  targets.length === 1 && targets[0] === target;

/**
 * Returns a key's new target after a pick in the short list. Picking the key itself removes its mapping. So does picking
 * the current target again, unless `keepsCurrent`.
 */
export function pickInShortList(
  ownKey: string,
  targets: readonly string[],
  target: string,
  keepsCurrent = false,
): string[] {
  const isRemoved = isOnlyTarget(targets, target) && !keepsCurrent;
  return target === ownKey || isRemoved ? [] : [target];
}

interface PickRules {
  /** The key can have several targets. */
  isMultiple: boolean;
  /** They must be of the same kind. */
  isOfOneKind?: boolean;
}

interface Picked {
  targets: string[];
  /** No further target can be picked, so the dialog can close. */
  isComplete: boolean;
}

/** Returns a key's new targets after a pick in the detailed view. Picking a current target again removes it. */
export function pickInDetail(
  targets: readonly string[],
  target: string,
  { isMultiple, isOfOneKind }: PickRules,
): Picked {
  if (!isMultiple) return { targets: isOnlyTarget(targets, target) ? [] : [target], isComplete: true };
  const isRemoved = targets.includes(target);
  const keptTargets =
    isOfOneKind && !isRemoved ? targets.filter((key) => storedKind(key) === storedKind(target)) : targets;
  const newTargets = toggleKey(keptTargets, target, MOST_KEYS);
  return { targets: newTargets, isComplete: !isRemoved && newTargets.length === MOST_KEYS };
}
