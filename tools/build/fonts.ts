import type { Plugin } from 'vite';

/**
 * For each style sheet of a font package: the family and the weights by which the program's styles ask for its font.
 */
const programFonts: Record<string, [family: string, weights: string]> = {
  'poppins/300.css': ['poppings', '100 400'],
  // Weights of 500 and 600 are shown in medium: a whole page in semibold would be too heavy.
  'poppins/500.css': ['poppings', '500 600'],
  'poppins/600.css': ['poppings', '601 900'],
  // Texts in these fonts get a weight of 350 where styles ask for a thinner one.
  'noto-sans-sc/wght.css': ['hansans-cn', '350 900'],
  'noto-sans-jp/wght.css': ['hansans-ja', '350 900'],
  'noto-sans-kr/wght.css': ['hansans-ko', '350 900'],
  'pt-serif/400.css': ['ptserif-ru', '100 900'],
  'unbounded/wght.css': ['velkora', '300 900'],
};

export const fontSheets: Plugin = {
  name: 'font-sheets',
  // Runs before the bundler's own plugins, which replace the style sheet by a script.
  enforce: 'pre',
  /** Changes the style sheets of font packages: the program asks for their fonts by other names and weights. */
  transform(styleSheet, path) {
    const fontSheet = Object.keys(programFonts).find((name) => path.endsWith(`/${name}`));
    if (!fontSheet) return undefined; // The style sheet stays as it is.
    const [family, weights] = programFonts[fontSheet]!;
    return (
      styleSheet
        .replace(/font-family:[^;}]+/g, `font-family:${family}`)
        .replace(/font-weight:[^;}]+/g, `font-weight:${weights}`)
        // Hides texts until their font is loaded, so that none is first shown in another font.
        .replace(/font-display:[^;}]+/g, 'font-display:block')
    );
  },
};
