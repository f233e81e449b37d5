import { letters as keyLetters } from '../../../ui/widgets/pictures/signs.ts';
import { group, lineStyle, path, twoDecimals, type Markup } from '../kit/drawing.ts';

const letterHeight = 10.4;

/** Letters and digits as lines around the point 0, 0, all of them `letterHeight` high. */
const alphabet: Record<string, readonly [width: number, path: string]> = {
  A: [9.2, keyLetters.A],
  B: [7.2, keyLetters.B],
  X: [8, keyLetters.X],
  Y: [8.6, keyLetters.Y],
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

interface Lettering {
  height: number;
  colour: string;
  lineWidth: number;
  /** The space between letters that are `letterHeight` high. It grows and shrinks with `height`. */
  gap?: number;
}

/** Draws a word around the point 0, 0. `alphabet` must have all its letters. */
export function lettering(word: string, { height, colour, lineWidth, gap = 3.2 }: Lettering): Markup {
  const letters = Array.from(word, (letter) => alphabet[letter]!);
  const sumOfWidths = letters.reduce((sum, [width]) => sum + width, 0);
  const wordWidth = sumOfWidths + gap * (letters.length - 1);
  let left = -wordWidth / 2;
  const drawnLetters = letters.map(([width, pathData]) => {
    const transform = `translate(${twoDecimals(left + width / 2)})`;
    left += width + gap;
    return path(pathData, { transform });
  });
  const scale = height / letterHeight;
  // The scale also applies to the lines, so their width is divided by it.
  const style = lineStyle(colour, lineWidth / scale);
  const roundedScale = Math.round(scale * 1000) / 1000;
  return group({ ...style, transform: `scale(${roundedScale})` }, ...drawnLetters);
}
