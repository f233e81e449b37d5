import { computed, type ComputedRef } from 'vue';
import { store } from '#ui/core/store/store.ts';

/** The value of a CSS variable in the current theme. Its name can begin with "--", but need not. */
export function themeVar(name: string, fallback = ''): string {
  if (!store.getters.getEffectiveTheme) return fallback;
  const variable = name.startsWith('--') ? name : `--${name}`;
  return getComputedStyle(document.documentElement).getPropertyValue(variable).trim() || fallback;
}

/** `currentTheme` is the player's choice, and `effectiveTheme` is shown. An edition can have a theme of its own. */
export const useTheme = (): { currentTheme: ComputedRef<string>; effectiveTheme: ComputedRef<string> } => ({
  currentTheme: computed(() => store.getters.getCurrentTheme),
  effectiveTheme: computed(() => store.getters.getEffectiveTheme),
});
