import { shallowRef } from 'vue';
import type { MessageKey, Pack } from './packs/en_US.ts';

export type { MessageKey };

/** Each is loaded once somebody reads in it. */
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

/** For "{0}", "{1}": a list, or a record with the numbers as names. */
type TextArguments = readonly unknown[] | Readonly<Record<string, unknown>>;

const current = shallowRef<{ locale: Locale; texts: Partial<Pack> }>({ locale: 'en_US', texts: {} });
/** Of several quick changes the last one holds. */
let wanted: Locale;

const fill = (text: string, values: TextArguments): string =>
  text.replace(/\{(\d+)\}/g, (_, place: string) => String((values as Record<string, unknown>)[place] ?? ''));

export const i18n = {
  get locale(): Locale {
    return current.value.locale;
  },

  /** The texts change when the promise resolves. */
  async use(locale: Locale): Promise<void> {
    wanted = locale;
    const texts = await packs[locale]();
    if (locale === wanted) current.value = { locale, texts };
  },

  has: (key: string): key is MessageKey => Object.hasOwn(current.value.texts, key),

  /** For keys that are only known at run time; one that has no text is shown itself. */
  translate(key: string, values?: TextArguments): string {
    const text = i18n.has(key) ? current.value.texts[key]! : key;
    return values ? fill(text, values) : text;
  },
};

/** The text in the user's language. Without values its placeholders stay, for callers that split it. */
export const t = (key: MessageKey, values?: TextArguments): string => i18n.translate(key, values);
