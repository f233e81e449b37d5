import { MAX_CHOSEN_KEYS } from '#common/setting-ranges.ts';
import { kindOf } from '../keys/key-kinds.ts';

const isMediaKey = (key: string): boolean => /^KB_NUM_(MUTE|VOL_|MIC_|PLAY|PREV|STOP|NEXT)/.test(key);

/**
 * Some controllers can only map a key to several targets if all are of the same kind. For them, each media key is a
 * kind of its own, which can't be combined with any other target.
 */
function kindForCombining(target: string): string {
  if (isMediaKey(target)) return target;
  return target.startsWith('KB_') ? 'Keyboard' : kindOf(target);
}

const isOnlyTarget = (targets: readonly string[], target: string): boolean =>
  targets.length === 1 && targets[0] === target;

/**
 * Returns the new targets of a key after a pick in the short list. Picking the mapped key itself removes its mapping.
 * So does picking its only target again, unless `keepsCurrent`.
 */
export function pickInShortList(
  mappedKey: string,
  currentTargets: readonly string[],
  pickedTarget: string,
  keepsCurrent = false,
): string[] {
  const isPickedAgain = isOnlyTarget(currentTargets, pickedTarget);
  const losesMapping = pickedTarget === mappedKey || (isPickedAgain && !keepsCurrent);
  return losesMapping ? [] : [pickedTarget];
}

interface PickRules {
  allowsSeveral: boolean;
  allowsOneKindOnly?: boolean;
}

interface Picked {
  targets: string[];
  /** Whether the player is done: no more targets can be picked. */
  closesDialog: boolean;
}

/**
 * Returns the new targets of a key after a pick in the detailed view. Picking a current target removes it. One target
 * too many replaces the oldest one.
 */
export function pickInDetail(
  currentTargets: readonly string[],
  pickedTarget: string,
  { allowsSeveral, allowsOneKindOnly }: PickRules,
): Picked {
  if (!allowsSeveral) {
    const isPickedAgain = isOnlyTarget(currentTargets, pickedTarget);
    return { targets: isPickedAgain ? [] : [pickedTarget], closesDialog: true };
  }
  const pickedIndex = currentTargets.indexOf(pickedTarget);
  const isPickedAgain = pickedIndex >= 0;
  if (isPickedAgain) return { targets: currentTargets.toSpliced(pickedIndex, 1), closesDialog: false };

  const canBeCombined = (target: string): boolean =>
    !allowsOneKindOnly || kindForCombining(target) === kindForCombining(pickedTarget);
  const newTargets = [...currentTargets.filter(canBeCombined), pickedTarget].slice(-MAX_CHOSEN_KEYS);
  return { targets: newTargets, closesDialog: newTargets.length === MAX_CHOSEN_KEYS };
}
