import { connectStore } from '#ui/core/store/store.ts';
import { formatLanguage, offered } from '#ui/core/tables/languages.ts';
import { packs } from '#ui/locales/i18n.ts';

/** Asked while the rest of the page is still being read. */
export const connected = connectStore();
// Most players read in the system's language.
void packs[offered(formatLanguage(navigator.language)) ?? 'en_US']();
