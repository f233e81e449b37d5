import { computed, getCurrentInstance, onScopeDispose, shallowReactive, type ComputedRef } from 'vue';
import type { MessageKey } from '#ui/locales/i18n.ts';
import { isOnTop } from '../layers/open-dialogs.ts';

/** A button of the controller with its action, as the bottom bar shows them. */
export interface ButtonHint {
  key: 'X' | 'Y' | 'Options';
  /** The key of the label's text. If there is a text with the same key and "Tip" at the end, it becomes the tooltip. */
  text: MessageKey;
  /** How long the button must be held, in ms. */
  hold?: number;
  action: () => void;
}

/** The hints of all mounted views, the oldest view first. A hint is undefined while it doesn't apply. */
const hintsOfViews = shallowReactive<ComputedRef<ButtonHint | undefined>[]>([]);

/** For views: gives a controller button an action, except while a dialog covers the view or `hint` returns none. */
export function useButtonHint(hint: () => ButtonHint | false | undefined): void {
  const view = getCurrentInstance()!;
  const activeHint = computed(() => (isOnTop(view) && hint()) || undefined);
  hintsOfViews.push(activeHint);
  onScopeDispose(() => void hintsOfViews.splice(hintsOfViews.indexOf(activeHint), 1));
}

const keys = ['X', 'Y', 'Options'] as const;

/** If several views have a hint for the same button, only that of the newest view is shown. */
export const buttonHints = computed((): ButtonHint[] => {
  const activeHints = hintsOfViews.map(({ value }) => value).filter((hint) => !!hint);
  return keys.map((key) => activeHints.findLast((hint) => hint.key === key)).filter((hint) => !!hint);
});
