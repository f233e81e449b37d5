import { letters } from '../../../ui/widgets/pictures/signs.ts';
import { group, line, path, twoDecimals, type Markup } from '../kit/drawing.ts';

/** Letters as lines around the point 0, 0, each with its width. All are 10.4 high. */
const alphabet: Record<string, readonly [width: number, path: string]> = {
  A: [9.2, letters.A],
  B: [7.2, letters.B],
  X: [8, letters.X],
  Y: [8.6, letters.Y],
  C: [9, 'M4.5-3.4A5.2 5.2 0 1 0 4.5 3.4'],
  D: [8, 'M-4-5.2V5.2H-1.2A5.2 5.2 0 0 0-1.2-5.2Z'],
  E: [6.2, 'M3.1-5.2H-3.1V5.2H3.1M-3.1 0H2.4'],
  L: [6, 'M-3-5.2V5.2H3'],
  M: [9.2, 'M-4.6 5.2V-5.2L0 1.8L4.6-5.2V5.2'],
  N: [8, 'M-4 5.2V-5.2L4 5.2V-5.2'],
  O: [10.4, 'M-5.2 0A5.2 5.2 0 0 1 5.2 0A5.2 5.2 0 0 1-5.2 0Z'],
  R: [7, 'M-3.5 5.2V-5.2H.4A2.95 2.95 0 0 1 .4 .7H-3.5M.4 .7L3.5 5.2'],
  S: [
    6.8,
    'M3.2-3.2C2.6-4.5 1.5-5.2 0-5.2C-1.9-5.2-3.2-4.1-3.2-2.6C-3.2 1 3.4-.8 3.4 2.6C3.4 4.2 2 5.2 0 5.2C-1.7 5.2-3 4.4-3.4 3',
  ],
  T: [7.6, 'M-3.8-5.2H3.8M0-5.2V5.2'],
  W: [11.6, 'M-5.8-5.2L-3 5.2L0-4.2L3 5.2L5.8-5.2'],
  1: [3.4, 'M-1.7-3.4L1.2-5.2V5.2'],
  2: [6.6, 'M-3.1-2.5C-3.1-4.2-1.8-5.2 0-5.2S3.1-4.1 3.1-2.4C3.1 0-.6 1.8-3.3 5.2H3.3'],
  3: [6.6, 'M-3-5.2H3L-.6-1C1.8-1.2 3.3 .2 3.3 2C3.3 4 1.9 5.2 0 5.2S-2.9 4.5-3.3 3.1'],
  4: [7.4, 'M1.7 5.2V-5.2L-3.7 2.5H3.7'],
  5: [
    6.6,
    'M2.7-5.2H-2.4L-2.9-.6C-2.1-1.2-1.1-1.5 0-1.5C2-1.5 3.3-.1 3.3 1.8C3.3 3.9 1.9 5.2-.1 5.2C-1.7 5.2-2.9 4.5-3.3 3.2',
  ],
  6: [6.6, 'M1.3-5.2C-.8-3.2-3.3-.9-3.3 1.9a3.3 3.3 0 1 0 6.6 0a3.3 3.3 0 1 0-6.6 0'],
};

/** Draws a word centred at the point 0, 0. `gap` is the space between two letters. */
export function lettering(text: string, height: number, ink: string, width: number, gap = 3.2): Markup {
  const scale = height / 10.4;
  const glyphs = Array.from(text, (letter) => alphabet[letter]!);
  let x = -glyphs.reduce((sum, [letterWidth]) => sum + letterWidth + gap, -gap) / 2;
  const letterPaths = glyphs.map(([letterWidth, d]) => {
    const transform = `translate(${twoDecimals(x + letterWidth / 2)})`;
    x += letterWidth + gap;
    return path(d, { transform });
  });
  return group(
    { ...line(ink, width / scale), transform: `scale(${Math.round(scale * 1000) / 1000})` },
    ...letterPaths,
  );
}
