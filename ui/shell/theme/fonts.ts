import '@fontsource/poppins/300.css';
import '@fontsource/poppins/500.css';
import '@fontsource/poppins/600.css';
import '@fontsource/pt-serif/400.css';
import '@fontsource-variable/unbounded/wght.css';
import digitsFont from '@fontsource-variable/noto-sans-sc/files/noto-sans-sc-latin-wght-normal.woff2?url';
import type { Locale } from '#ui/locales/i18n.ts';

const chineseFonts = (): Promise<unknown> => import('@fontsource-variable/noto-sans-sc/wght.css');

/**
 * Style sheets with the fonts of some languages. Each declares hundreds of font files, which most players never need.
 * So these sheets are not part of the page's own styles.
 */
const fontSheets: Partial<Record<Locale, () => Promise<unknown>>> = {
  zh_hans: chineseFonts,
  // The Chinese fonts also contain Cyrillic letters. `base.css` prefers them to those of the serif font.
  ru: chineseFonts,
  ja: () => import('@fontsource-variable/noto-sans-jp/wght.css'),
  ko: () => import('@fontsource-variable/noto-sans-kr/wght.css'),
};

export const declareFontsOf = (locale: Locale): Promise<unknown> | undefined => fontSheets[locale]?.();

/** Declares the fonts of all languages: names of profiles and languages can contain letters of any of them. */
export const declareAllFonts = (): Promise<unknown> =>
  Promise.all(Object.values(fontSheets).map((declareFonts) => declareFonts()));

/**
 * Loads the fonts that the page needs when it is first drawn. Otherwise its texts would change their font a moment
 * later. Resolves also if a font can't be loaded.
 */
export function loadInitialFonts(): Promise<unknown> {
  const figures = new FontFace('figures', `url(${digitsFont})`, {
    weight: '100 900',
    unicodeRange: 'U+20-40',
  });
  document.fonts.add(figures);
  const fonts = ['300 1em poppings', '500 1em poppings', '700 1em poppings', '1em velkora'];
  return Promise.allSettled([figures.load(), ...fonts.map((font) => document.fonts.load(font))]);
}
