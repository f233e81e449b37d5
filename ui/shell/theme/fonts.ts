import '@fontsource/poppins/300.css';
import '@fontsource/poppins/500.css';
import '@fontsource/poppins/600.css';
import '@fontsource/pt-serif/400.css';
import '@fontsource-variable/unbounded/wght.css';
import digits from '@fontsource-variable/noto-sans-sc/files/noto-sans-sc-latin-wght-normal.woff2?url';
import type { Locale } from '#ui/locales/i18n.ts';

const chinese = (): Promise<unknown> => import('@fontsource-variable/noto-sans-sc/wght.css');

/** These declare hundreds of files each, and most players need none of them. */
const largeSheets: Partial<Record<Locale, () => Promise<unknown>>> = {
  zh_hans: chinese,
  // Its Cyrillic letters come before those of the serif.
  ru: chinese,
  ja: () => import('@fontsource-variable/noto-sans-jp/wght.css'),
  ko: () => import('@fontsource-variable/noto-sans-kr/wght.css'),
};

export const declareSignsOf = (locale: Locale): Promise<unknown> | undefined => largeSheets[locale]?.();

/** Names of languages and profiles can be written in any of them. */
export const declareAllSigns = (): Promise<unknown> =>
  Promise.all(Object.values(largeSheets).map((declare) => declare()));

/** Loads what the first picture needs, so that no text changes its shape after it. Never fails. */
export function loadFirstFonts(): Promise<unknown> {
  const figures = new FontFace('figures', `url(${digits})`, { weight: '100 900', unicodeRange: 'U+20-40' });
  document.fonts.add(figures);
  const fonts = ['300 1em poppings', '500 1em poppings', '700 1em poppings', '1em velkora'];
  return Promise.allSettled([figures.load(), ...fonts.map((font) => document.fonts.load(font))]);
}
