import type { Changes } from '../utils/plain-records.ts';
import type { Member } from './member.ts';
import { repaired, type Rules } from './repair.ts';
import { withFormulaPoints, type InputResponse, type ResponseKind } from './response.ts';

interface Options<Value> extends Pick<Member<Value>, 'at' | 'otherwise'> {
  kind: ResponseKind;
  isShown: () => boolean;
  /** Where the controller may give values that make no sense. */
  rules?: Rules;
}

/** A member with a response. The points of a curve that follows a formula do so while it is on screen. */
export const responseMember = <Value extends InputResponse>({
  at,
  otherwise,
  kind,
  isShown,
  rules,
}: Options<Value>): Member<Value> => ({
  at,
  otherwise,
  follows(read, hasChanged) {
    const value = rules ? repaired(rules, read, otherwise) : read;
    const points = hasChanged && isShown() && withFormulaPoints(value, kind);
    return { ...value, ...points } as Changes<Value>;
  },
});
