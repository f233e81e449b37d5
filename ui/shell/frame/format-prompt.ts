import { isRecord } from '#common/plain-data.ts';
import { i18n } from '#ui/locales/i18n.ts';

/**
 * Translates a message of the main side: the key of a text, or a record with a key and its arguments. Arguments can be
 * such records, too.
 */
export function formatPromptMsg(message: unknown): string {
  if (typeof message === 'string') return i18n.translate(message);
  if (!isRecord(message) || typeof message.key !== 'string') return '';
  const values = Array.isArray(message.args) ? message.args : [];
  return i18n.translate(
    message.key,
    values.map((value) => (isRecord(value) && value.key ? formatPromptMsg(value) : value)),
  );
}
