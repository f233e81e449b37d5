import { shallowRef } from 'vue';
import { ar } from './packs/ar.ts';
import { de } from './packs/de.ts';
import { en_US, type MessageKey } from './packs/en_US.ts';
import { es } from './packs/es.ts';
import { fr } from './packs/fr.ts';
import { it } from './packs/it.ts';
import { ja } from './packs/ja.ts';
import { ko } from './packs/ko.ts';
import { pl } from './packs/pl.ts';
import { pt } from './packs/pt.ts';
import { ru } from './packs/ru.ts';
import { zh_hans } from './packs/zh_hans.ts';

export type { MessageKey } from './packs/en_US.ts';

export const packs = { zh_hans, en_US, fr, de, es, it, ja, ko, pt, pl, ru, ar };
export type Locale = keyof typeof packs;

/** For "{0}", "{1}": a list, or a record with the numbers as names. */
type TextArguments = readonly unknown[] | Readonly<Record<string, unknown>>;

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
