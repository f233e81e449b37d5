import { i18n } from '#ui/locales/i18n.ts';

/** What a picture alone may not tell; most keys need no words. */
export function keyTips(name: string): string {
  const key = `${name}Tips`;
  return i18n.has(key) ? i18n.translate(key) : '';
}
