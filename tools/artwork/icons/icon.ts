import type { KeySign } from '../../../ui/widgets/keys/key-signs.ts';
import { group, lineStyle, path, picture, type Markup } from '../kit/drawing.ts';
import { lettering } from './lettering.ts';

type Shapes = Omit<KeySign, 'text'>;

export interface Icon extends Shapes {
  /** A half-transparent area behind the lines. */
  background?: string;
  /** Words or single letters, each with its middle and its height. */
  words?: Record<string, readonly [x: number, y: number, height: number]>;
  /** 24 × 24 by default. */
  size?: readonly [width: number, height: number];
}

const iconLineWidth = 1.75;
const softOpacity = 0.45;

/** Draws a sign from normal, partly transparent (`soft`) and wide (`bold`) lines, and from filled (`solid`) shapes. */
export function drawSign(shapes: Shapes, colour: string, lineWidth: number): Markup {
  const { line, soft, bold, solid, turn: degrees } = shapes;
  return group(
    { ...lineStyle(colour, lineWidth), transform: degrees ? `rotate(${degrees})` : undefined },
    soft ? path(soft, { opacity: softOpacity }) : '',
    line ? path(line, {}) : '',
    bold ? path(bold, { 'stroke-width': 2 * lineWidth }) : '',
    solid ? path(solid, { fill: colour, stroke: 'none' }) : '',
  );
}

/** Draws an icon in white. Pages colour it by a mask or a filter. */
export function drawIcon({ background, words = {}, size = [24, 24], ...shapes }: Icon): string {
  const [width, height] = size;
  const colour = '#fff';
  const drawnBackground = background ? path(background, { fill: colour, opacity: softOpacity }) : '';
  const drawnShapes = drawSign(shapes, colour, iconLineWidth);
  const drawnWords = Object.entries(words).map(([word, [x, y, wordHeight]]) => {
    // In small words, lines of the usual width would run together.
    const lineWidth = Math.min(iconLineWidth, wordHeight / 5);
    const drawnWord = lettering(word, { height: wordHeight, colour, lineWidth });
    return group({ transform: `translate(${x} ${y})` }, drawnWord);
  });
  return picture({ x: 0, y: 0, width, height }, () => [drawnBackground, drawnShapes, ...drawnWords].join(''));
}
