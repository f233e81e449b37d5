import { isRecord } from '#common/plain-data.ts';
import { i18n } from '#ui/locales/i18n.ts';

/** The text of what the main side sends: a key, or a key whose arguments may be such records too. */
export function formatPromptMsg(message: unknown): string {
  if (typeof message === 'string') return i18n.translate(message);
  if (!isRecord(message) || typeof message.key !== 'string') return '';
  const values = Array.isArray(message.args) ? message.args : [];
  return i18n.translate(
    message.key,
    values.map((value) => (isRecord(value) && value.key ? formatPromptMsg(value) : value)),
  );
}
