import { connectStore } from '#ui/core/store/store.ts';
import { formatLanguage, supportedLocale } from '#ui/core/tables/languages.ts';
import { packs } from '#ui/locales/i18n.ts';

// `main.ts` imports this module before all others: its requests are answered while the others are still starting.

/** Resolves when the store holds the main side's state. */
export const storeConnected = connectStore();
// Most players use the system's language, so its texts are loaded before the store names the chosen one.
void packs[supportedLocale(formatLanguage(navigator.language)) ?? 'en_US']();
