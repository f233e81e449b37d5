import { i18n, type Locale } from '#ui/locales/i18n.ts';
import { log } from '../logger.ts';
import { formatLanguage, languageNames, supportedLocale } from '../tables/languages.ts';
import { store } from './store.ts';

function switchTo(code: Locale, byUser: boolean): Promise<void> {
  const language = { code, text: languageNames[code], byUser };
  store.dispatch('setLanguage', language);
  if (byUser) log.info('switchToLang', language);
  return i18n.use(code);
}

/** Uses the language that the player chose, else the system's, else English. */
export function initLanguage(): Promise<void> {
  const { code, byUser } = store.getters.getLanguage;
  const chosenByUser = byUser && supportedLocale(code);
  if (chosenByUser) return i18n.use(chosenByUser);
  return switchTo(supportedLocale(formatLanguage(store.getters.getSystemLanguage)) ?? 'en_US', false);
}

export const chooseLanguage = (code: Locale): Promise<void> => switchTo(code, true);
