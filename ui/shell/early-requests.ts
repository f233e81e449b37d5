import { connectStore } from '#ui/core/store/store.ts';
import { formatLanguage, supportedLocale } from '#ui/core/tables/languages.ts';
import { packs } from '#ui/locales/i18n.ts';

// `main.ts` imports this module first, so that these requests are answered while all other modules are still loading.

export const storeConnected = connectStore();
// Loads the texts in the system's language, which most players use. Only the store knows if they have chosen another.
void packs[supportedLocale(formatLanguage(navigator.language)) ?? 'en_US']();
