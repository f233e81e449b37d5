import { shallowRef } from 'vue';
import { en_US } from './packs/en_US.ts';
import { zh_hans } from './packs/zh_hans.ts';

export type MessageKey = keyof typeof en_US;
export type Pack = Readonly<Record<MessageKey, string>>;

export const packs = { zh_hans, en_US } as const satisfies Record<string, Pack>;
export type Locale = keyof typeof packs;

/** For "{0}", "{1}": a list, or a record with the numbers as names. */
export type TextArguments = readonly unknown[] | Readonly<Record<string, unknown>>;

const locale = shallowRef<Locale>('zh_hans');

const fill = (text: string, values: TextArguments): string =>
  text.replace(/\{(\d+)\}/g, (_, place: string) => String((values as Record<string, unknown>)[place] ?? ''));

export const i18n = {
  get locale(): Locale {
    return locale.value;
  },
  set locale(code: Locale) {
    locale.value = code;
  },

  has: (key: string): key is MessageKey => Object.hasOwn(packs[locale.value], key),

  /** For keys that are only known at run time; one that has no text is shown itself. */
  translate(key: string, values?: TextArguments): string {
    const text = i18n.has(key) ? packs[locale.value][key] : key;
    return values ? fill(text, values) : text;
  },
};

/** The text in the user's language. Without values its placeholders stay, for callers that split it. */
export const t = (key: MessageKey, values?: TextArguments): string => i18n.translate(key, values);
