import { i18n, type Locale } from '#ui/locales/i18n.ts';
import { log } from '../logger.ts';
import { formatLanguage, languageNames, supportedLocale } from '../tables/languages.ts';
import { store } from './store.ts';

function switchTo(code: Locale, { byUser }: { byUser: boolean }): Promise<void> {
  const language = { code, text: languageNames[code], byUser };
  store.dispatch('setLanguage', language);
  if (byUser) log.info('switchToLang', language);
  return i18n.use(code);
}

/**
 * Uses the language that the player has chosen, or else that of the system. If the program has no texts in the system's
 * language, uses English.
 */
export function initLanguage(): Promise<void> {
  const { code, byUser } = store.getters.getLanguage;
  const chosenLanguage = byUser && supportedLocale(code);
  if (chosenLanguage) return i18n.use(chosenLanguage);
  const systemLanguage = supportedLocale(formatLanguage(store.getters.getSystemLanguage));
  return switchTo(systemLanguage ?? 'en_US', { byUser: false });
}

export const chooseLanguage = (code: Locale): Promise<void> => switchTo(code, { byUser: true });
