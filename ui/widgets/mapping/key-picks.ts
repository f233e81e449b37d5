import { MOST_KEYS } from '#common/setting-ranges.ts';
import { kindOf, toggled } from '../keys/key-kinds.ts';

const isMedia = (key: string): boolean => /^KB_NUM_(MUTE|VOL_|MIC_|PLAY|PREV|STOP|NEXT)/.test(key);

/** Targets of one kind can be stored together. A media key always stands alone. */
function storedKind(key: string): string {
  if (isMedia(key)) return key;
  return key.startsWith('KB_') ? 'Keyboard' : kindOf(key);
}

const isOnly = (targets: readonly string[], target: string): boolean =>
  targets.length === 1 && targets[0] === target;

/** A pick from the short list: the key itself ends its mapping, and so does the current target where that is wished. */
export const pickInstead = (
  own: string,
  targets: readonly string[],
  target: string,
  keepsCurrent = false,
): string[] => (target === own || (isOnly(targets, target) && !keepsCurrent) ? [] : [target]);

interface PickRules {
  /** The key can have several targets. */
  isMultiple: boolean;
  /** They are stored as one kind. */
  isOfOneKind?: boolean;
}

interface Pick {
  targets: string[];
  /** There is nothing more to pick. */
  isLast: boolean;
}

export function pick(
  targets: readonly string[],
  target: string,
  { isMultiple, isOfOneKind }: PickRules,
): Pick {
  if (!isMultiple) return { targets: isOnly(targets, target) ? [] : [target], isLast: true };
  const isRemoved = targets.includes(target);
  const others =
    isOfOneKind && !isRemoved ? targets.filter((key) => storedKind(key) === storedKind(target)) : targets;
  const next = toggled(others, target, MOST_KEYS);
  return { targets: next, isLast: !isRemoved && next.length === MOST_KEYS };
}
