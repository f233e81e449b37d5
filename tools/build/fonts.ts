import type { Plugin } from 'vite';

/** The font packages' sheets, with the family and the weights that each stands for in the program. */
const faces: Record<string, [family: string, weights: string]> = {
  'poppins/300.css': ['poppings', '100 400'],
  // A whole page in semibold would shout.
  'poppins/500.css': ['poppings', '500 600'],
  'poppins/600.css': ['poppings', '601 900'],
  // Thinner strokes than these close up in small signs.
  'noto-sans-sc/wght.css': ['hansans-cn', '350 900'],
  'noto-sans-jp/wght.css': ['hansans-ja', '350 900'],
  'noto-sans-kr/wght.css': ['hansans-ko', '350 900'],
  'pt-serif/400.css': ['ptserif-ru', '100 900'],
  'unbounded/wght.css': ['velkora', '300 900'],
};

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
        // The files are near: better a moment without letters than two shapes of them.
        .replace(/font-display:[^;}]+/g, 'font-display:block')
    );
  },
};
