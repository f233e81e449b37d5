import { computed, getCurrentInstance, onScopeDispose, shallowReactive, type ComputedRef } from 'vue';
import type { MessageKey } from '#ui/locales/i18n.ts';
import { isOnTop } from '../layers/open-dialogs.ts';

export interface ButtonHint {
  /** On the controller. */
  key: 'X' | 'Y' | 'Options';
  /** With "Tip" behind it, there may be a longer one. */
  text: MessageKey;
  /** How long the button must be held, in ms. */
  hold?: number;
  action: () => void;
}

const offered = shallowReactive<ComputedRef<ButtonHint | false>[]>([]);

/** For a view: what a button of the controller does, as long as the view is there and nothing lies over it. */
export function useButtonHint(hint: () => ButtonHint | false | undefined): void {
  const view = getCurrentInstance()!;
  const entry = computed(() => (isOnTop(view) && hint()) || false);
  offered.push(entry);
  onScopeDispose(() => void offered.splice(offered.indexOf(entry), 1));
}

const keys = ['X', 'Y', 'Options'] as const;

/** At most one for each button: that of the newest view. */
export const buttonHints = computed(() => {
  const hints = offered.map(({ value }) => value).filter((hint) => hint !== false);
  return keys.map((key) => hints.findLast((hint) => hint.key === key)).filter((hint) => !!hint);
});
