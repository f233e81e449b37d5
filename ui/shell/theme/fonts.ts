import '@fontsource/poppins/300.css';
import '@fontsource/poppins/500.css';
import '@fontsource/poppins/600.css';
import '@fontsource/pt-serif/400.css';
import '@fontsource-variable/unbounded/wght.css';
import digitsFont from '@fontsource-variable/noto-sans-sc/files/noto-sans-sc-latin-wght-normal.woff2?url';
import type { Locale } from '#ui/locales/i18n.ts';

function declareChineseFonts(): Promise<unknown> {
  return import('@fontsource-variable/noto-sans-sc/wght.css');
}

/** Loads the style sheet for a language's fonts. Each lists hundreds of font files, which most players never need. */
const fontDeclarations: Partial<Record<Locale, () => Promise<unknown>>> = {
  zh_hans: declareChineseFonts,
  // The Chinese fonts also contain Cyrillic letters. `base.css` prefers them to those of the serif font.
  ru: declareChineseFonts,
  ja: () => import('@fontsource-variable/noto-sans-jp/wght.css'),
  ko: () => import('@fontsource-variable/noto-sans-kr/wght.css'),
};

export function declareFontsOf(locale: Locale): Promise<unknown> | undefined {
  return fontDeclarations[locale]?.();
}

/** Declares the fonts of all languages, as the names of profiles and languages can contain letters of any of them. */
export function declareAllFonts(): Promise<unknown> {
  return Promise.all(Object.values(fontDeclarations).map((declareFonts) => declareFonts()));
}

/** Loads the fonts that the page needs at once. Otherwise, its texts would change their font a moment later. */
export function loadInitialFonts(): Promise<unknown> {
  // The font for numbers. Its own style sheet would declare hundreds of other files, too.
  const figures = new FontFace('figures', `url(${digitsFont})`, {
    weight: '100 900',
    // Digits and signs, from the space to "@".
    unicodeRange: 'U+20-40',
  });
  document.fonts.add(figures);
  const styleSheetFonts = ['300 1em poppings', '500 1em poppings', '700 1em poppings', '1em velkora'];
  const loadingFonts = styleSheetFonts.map((font) => document.fonts.load(font));
  return Promise.allSettled([figures.load(), ...loadingFonts]);
}
