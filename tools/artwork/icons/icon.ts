import type { KeySign } from '../../../ui/widgets/keys/key-signs.ts';
import { group, line, path, picture, type Markup } from '../kit/drawing.ts';
import { lettering } from './lettering.ts';

type Shapes = Omit<KeySign, 'text'>;

/** The shapes of an icon, as path data. */
export interface Icon extends Shapes {
  /** A filled area in the background, drawn partly transparent. */
  shade?: string;
  /** Words, each with its centre and height. */
  text?: Record<string, readonly [x: number, y: number, height: number]>;
  size?: readonly [width: number, height: number];
}

/** The width of lines, in an icon that is 24 high. */
const lineWidth = 1.75;
/** The opacity of shapes in the background. */
const backgroundOpacity = 0.45;

/**
 * Draws the shapes of a sign: `soft` lines are partly transparent, `bold` ones twice as wide, and `solid` ones filled.
 */
export function drawSign(shapes: Shapes, ink: string, width: number): Markup {
  const { soft, bold, solid, turn } = shapes;
  return group(
    { ...line(ink, width), transform: turn ? `rotate(${turn})` : undefined },
    soft ? path(soft, { opacity: backgroundOpacity }) : '',
    shapes.line ? path(shapes.line, {}) : '',
    bold ? path(bold, { 'stroke-width': 2 * width }) : '',
    solid ? path(solid, { fill: ink, stroke: 'none' }) : '',
  );
}

/** Draws an icon in white. Pages give it its colour by a mask or a filter. */
export function icon({ shade, text = {}, size: [width, height] = [24, 24], ...shapes }: Icon): string {
  const ink = '#fff';
  const words = Object.entries(text).map(([word, [x, y, wordHeight]]) =>
    group(
      { transform: `translate(${x} ${y})` },
      lettering(word, wordHeight, ink, Math.min(lineWidth, wordHeight / 5)),
    ),
  );
  return picture({ x: 0, y: 0, width, height }, () =>
    [
      shade ? path(shade, { fill: ink, opacity: backgroundOpacity }) : '',
      drawSign(shapes, ink, lineWidth),
      ...words,
    ].join(''),
  );
}
