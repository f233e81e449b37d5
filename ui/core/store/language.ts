import { i18n, type Locale } from '#ui/locales/i18n.ts';
import { log } from '../logger.ts';
import { formatLanguage, languageNames, offered } from '../tables/languages.ts';
import { store } from './store.ts';

function use(code: Locale, byUser: boolean): void {
  const language = { code, text: languageNames[code], byUser };
  i18n.locale = code;
  store.dispatch('setLanguage', language);
  if (byUser) log.info('switchToLang', language);
}

/** Takes the language that the user chose, else the system's, else English. */
export function settleLanguage(): void {
  const { code, byUser } = store.getters.getLanguage;
  const chosen = byUser && offered(code);
  if (chosen) i18n.locale = chosen;
  else use(offered(formatLanguage(store.getters.getSystemLanguage)) ?? 'en_US', false);
}

export const chooseLanguage = (code: Locale): void => use(code, true);
