import { computed, type ComputedRef } from 'vue';
import { store } from '#ui/core/store/store.ts';

/** The value of a style variable, with or without its leading "--". */
export function themeVar(name: string, fallback = ''): string {
  if (!store.getters.getEffectiveTheme) return fallback;
  const variable = name.startsWith('--') ? name : `--${name}`;
  return getComputedStyle(document.documentElement).getPropertyValue(variable).trim() || fallback;
}

/** The theme that the user chose, and the one on screen: a device's edition can bring its own. */
export const useTheme = (): { currentTheme: ComputedRef<string>; effectiveTheme: ComputedRef<string> } => ({
  currentTheme: computed(() => store.getters.getCurrentTheme),
  effectiveTheme: computed(() => store.getters.getEffectiveTheme),
});
