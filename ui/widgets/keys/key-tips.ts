import { i18n } from '#ui/locales/i18n.ts';

/** The explanation of a key that the player sees on hover. Empty for most keys, which need no explanation. */
export function keyTips(name: string): string {
  const key = `${name}Tips`;
  return i18n.has(key) ? i18n.translate(key) : '';
}
