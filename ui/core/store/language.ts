import { i18n, type Locale } from '#ui/locales/i18n.ts';
import { log } from '../logger.ts';
import { formatLanguage, languageNames, offered } from '../tables/languages.ts';
import { store } from './store.ts';

function use(code: Locale, byUser: boolean): Promise<void> {
  const language = { code, text: languageNames[code], byUser };
  store.dispatch('setLanguage', language);
  if (byUser) log.info('switchToLang', language);
  return i18n.use(code);
}

/** Takes the language that the user chose, else the system's, else English. */
export function settleLanguage(): Promise<void> {
  const { code, byUser } = store.getters.getLanguage;
  const chosen = byUser && offered(code);
  if (chosen) return i18n.use(chosen);
  return use(offered(formatLanguage(store.getters.getSystemLanguage)) ?? 'en_US', false);
}

export const chooseLanguage = (code: Locale): Promise<void> => use(code, true);
