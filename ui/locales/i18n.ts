import { shallowRef } from 'vue';
import type { MessageKey, Pack } from './packs/en_US.ts';

export type { MessageKey };

/** The texts of each language. They are loaded when the language is first used. */
export const packs = {
  zh_hans: async () => (await import('./packs/zh_hans.ts')).zh_hans,
  en_US: async () => (await import('./packs/en_US.ts')).en_US,
  fr: async () => (await import('./packs/fr.ts')).fr,
  de: async () => (await import('./packs/de.ts')).de,
  es: async () => (await import('./packs/es.ts')).es,
  it: async () => (await import('./packs/it.ts')).it,
  ja: async () => (await import('./packs/ja.ts')).ja,
  ko: async () => (await import('./packs/ko.ts')).ko,
  pt: async () => (await import('./packs/pt.ts')).pt,
  pl: async () => (await import('./packs/pl.ts')).pl,
  ru: async () => (await import('./packs/ru.ts')).ru,
  ar: async () => (await import('./packs/ar.ts')).ar,
} satisfies Record<string, () => Promise<Pack>>;
export type Locale = keyof typeof packs;

/** Values for the placeholders "{0}", "{1}" …: a list, or an object such as `{ 0: 'Shift' }`. */
type TextArguments = readonly unknown[] | Readonly<Record<string, unknown>>;

const currentLanguage = shallowRef<{ locale: Locale; texts: Partial<Pack> }>({ locale: 'en_US', texts: {} });
/** The language that was chosen last. Texts of an earlier choice can arrive later, and are then ignored. */
let requestedLocale: Locale;

const fillPlaceholders = (text: string, values: TextArguments): string =>
  text.replace(/\{(\d+)\}/g, (_, number: string) =>
    String((values as Record<string, unknown>)[number] ?? ''),
  );

export const i18n = {
  get locale(): Locale {
    return currentLanguage.value.locale;
  },

  /** Switches to a language. When the promise resolves, all texts on the page have changed. */
  async use(locale: Locale): Promise<void> {
    requestedLocale = locale;
    const texts = await packs[locale]();
    if (locale === requestedLocale) currentLanguage.value = { locale, texts };
  },

  has: (key: string): key is MessageKey => Object.hasOwn(currentLanguage.value.texts, key),

  /** Like `t`, for keys that are only known at run time. Without a text, the key itself is returned. */
  translate(key: string, values?: TextArguments): string {
    const text = i18n.has(key) ? currentLanguage.value.texts[key]! : key;
    return values ? fillPlaceholders(text, values) : text;
  },
};

/**
 * Returns a text in the player's language. Without values, the placeholders stay in it, for callers that split the text
 * at them.
 */
export const t = (key: MessageKey, values?: TextArguments): string => i18n.translate(key, values);
