import { computed, getCurrentInstance, onScopeDispose, shallowReactive, type ComputedRef } from 'vue';
import type { MessageKey } from '#ui/locales/i18n.ts';
import { isOnTop } from '../layers/open-dialogs.ts';

/** A controller button that triggers an action, as the bottom bar shows it. */
export interface ButtonHint {
  key: 'X' | 'Y' | 'Options';
  /** The label. If there is also a text with this key and "Tip" behind it, that becomes the tooltip. */
  text: MessageKey;
  /** How long the button must be held, in ms. */
  hold?: number;
  action: () => void;
}

const registeredHints = shallowReactive<ComputedRef<ButtonHint | false>[]>([]);

/** For views: assigns an action to a controller button while the view is mounted and no dialog covers it. */
export function useButtonHint(hint: () => ButtonHint | false | undefined): void {
  const view = getCurrentInstance()!;
  const activeHint = computed(() => (isOnTop(view) && hint()) || false);
  registeredHints.push(activeHint);
  onScopeDispose(() => void registeredHints.splice(registeredHints.indexOf(activeHint), 1));
}

const keys = ['X', 'Y', 'Options'] as const;

/** At most one hint for each button: that of the view mounted last. */
export const buttonHints = computed(() => {
  const hints = registeredHints.map(({ value }) => value).filter((hint) => hint !== false);
  return keys.map((key) => hints.findLast((hint) => hint.key === key)).filter((hint) => !!hint);
});
