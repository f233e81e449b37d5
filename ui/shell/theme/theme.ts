import { computed, type ComputedRef } from 'vue';
import { store } from '#ui/core/store/store.ts';

/** Returns the value of a CSS variable. Its name may be given with or without the leading "--". */
export function themeVar(name: string, fallback = ''): string {
  if (!store.getters.getEffectiveTheme) return fallback;
  const variable = name.startsWith('--') ? name : `--${name}`;
  return getComputedStyle(document.documentElement).getPropertyValue(variable).trim() || fallback;
}

/** The theme that the player has chosen, and the one that is shown: the edition of a controller can have its own. */
export const useTheme = (): { currentTheme: ComputedRef<string>; effectiveTheme: ComputedRef<string> } => ({
  currentTheme: computed(() => store.getters.getCurrentTheme),
  effectiveTheme: computed(() => store.getters.getEffectiveTheme),
});
