import chinese from '@fontsource-variable/noto-sans-sc/wght.css?inline';
import japanese from '@fontsource-variable/noto-sans-jp/wght.css?inline';
import korean from '@fontsource-variable/noto-sans-kr/wght.css?inline';
import brand from '@fontsource-variable/unbounded/wght.css?inline';
import light from '@fontsource/poppins/300.css?inline';
import medium from '@fontsource/poppins/500.css?inline';
import semiBold from '@fontsource/poppins/600.css?inline';
import digits from '@fontsource-variable/noto-sans-sc/files/noto-sans-sc-latin-wght-normal.woff2?url';
import serif from '@fontsource/pt-serif/400.css?inline';

/** The packages' sheets, with the family name and the weights that they stand for here. */
const faces: [sheet: string, family: string, weights: string][] = [
  [light, 'poppings', '100 400'],
  // A whole page in semibold would shout.
  [medium, 'poppings', '500 600'],
  [semiBold, 'poppings', '601 900'],
  // Thinner strokes than these close up in small signs.
  [chinese, 'hansans-cn', '350 900'],
  [japanese, 'hansans-ja', '350 900'],
  [korean, 'hansans-ko', '350 900'],
  [serif, 'ptserif-ru', '100 900'],
  [brand, 'velkora', '300 900'],
];

/** Declares the fonts. Each file loads by itself once a text needs its range. */
export function declareFonts(): void {
  document.fonts.add(
    new FontFace('figures', `url(${digits})`, { weight: '100 900', unicodeRange: 'U+20-40' }),
  );
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(
    faces
      .map(([text, family, weights]) =>
        text
          .replace(/font-family:[^;}]+/g, `font-family:${family}`)
          .replace(/font-weight:[^;}]+/g, `font-weight:${weights}`)
          // The files are near: better a moment without letters than two shapes of them.
          .replace(/font-display:[^;}]+/g, 'font-display:block'),
      )
      .join(''),
  );
  document.adoptedStyleSheets.push(sheet);
}

/** Loads what the first picture needs, so that no text changes its shape after it. Never fails. */
export const loadFirstFonts = (): Promise<unknown> =>
  Promise.allSettled(
    ['300 1em poppings', '500 1em poppings', '700 1em poppings', '1em velkora'].map((font) =>
      document.fonts.load(font),
    ),
  );
