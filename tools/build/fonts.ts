import type { Plugin } from 'vite';

/** The style sheets of the font packages, with the family name and the weights for which the program uses each. */
const faces: Record<string, [family: string, weights: string]> = {
  'poppins/300.css': ['poppings', '100 400'],
  // Weights of 500 and 600 are shown in medium: a whole page in semibold would be too heavy.
  'poppins/500.css': ['poppings', '500 600'],
  'poppins/600.css': ['poppings', '601 900'],
  // Thinner strokes than 350 are hard to read in small Chinese, Japanese and Korean characters.
  'noto-sans-sc/wght.css': ['hansans-cn', '350 900'],
  'noto-sans-jp/wght.css': ['hansans-ja', '350 900'],
  'noto-sans-kr/wght.css': ['hansans-ko', '350 900'],
  'pt-serif/400.css': ['ptserif-ru', '100 900'],
  'unbounded/wght.css': ['velkora', '300 900'],
};

/** Renames the fonts in the style sheets of their packages to the names that the program uses. */
export const fontSheets: Plugin = {
  name: 'font-sheets',
  enforce: 'pre',
  transform(sheet, id) {
    const face = Object.entries(faces).find(([file]) => id.endsWith(`/${file}`));
    if (!face) return undefined;
    const [family, weights] = face[1];
    return (
      sheet
        .replace(/font-family:[^;}]+/g, `font-family:${family}`)
        .replace(/font-weight:[^;}]+/g, `font-weight:${weights}`)
        // Text stays hidden until its font is loaded, which is soon, as the files are local. It never changes its font.
        .replace(/font-display:[^;}]+/g, 'font-display:block')
    );
  },
};
