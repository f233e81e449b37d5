import { i18n } from '#ui/locales/i18n.ts';

/** The text that explains the icon of a key. Empty for most keys, which need no explanation. */
export function keyTips(name: string): string {
  const key = `${name}Tips`;
  return i18n.has(key) ? i18n.translate(key) : '';
}
