import { isPlainObject } from '#common/plain-data.ts';
import { i18n } from '#ui/locales/i18n.ts';

/**
 * Translates a message: the key of a text, or `{ key, args }` with values to insert into that text. Values with a `key`
 * are translated, too. Returns an empty text for anything else.
 */
export function formatPromptMsg(message: unknown): string {
  if (typeof message === 'string') return i18n.translate(message);
  if (!isPlainObject(message) || typeof message.key !== 'string') return '';
  const args = Array.isArray(message.args) ? message.args : [];
  const insertedValues = args.map((value) =>
    isPlainObject(value) && value.key ? formatPromptMsg(value) : value,
  );
  return i18n.translate(message.key, insertedValues);
}
