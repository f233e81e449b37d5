import type { KeySign } from '../../../ui/widgets/keys/key-signs.ts';
import { group, line, path, picture, type Markup } from '../kit/drawing.ts';
import { lettering } from './lettering.ts';

type Shapes = Omit<KeySign, 'text'>;

export interface Icon extends Shapes {
  /** A surface that stands back behind the rest. */
  shade?: string;
  /** Words with their middle and height. */
  text?: Record<string, readonly [x: number, y: number, height: number]>;
  size?: readonly [width: number, height: number];
}

/** Of the lines, on a ground that is 24 high. */
const weight = 1.75;
const behind = 0.45;

export function sign(shapes: Shapes, ink: string, width: number): Markup {
  const { soft, bold, solid, turn } = shapes;
  return group(
    { ...line(ink, width), transform: turn ? `rotate(${turn})` : undefined },
    soft ? path(soft, { opacity: behind }) : '',
    shapes.line ? path(shapes.line, {}) : '',
    bold ? path(bold, { 'stroke-width': 2 * width }) : '',
    solid ? path(solid, { fill: ink, stroke: 'none' }) : '',
  );
}

/** White, for a mask or a theme's filter. */
export function icon({ shade, text = {}, size: [width, height] = [24, 24], ...shapes }: Icon): string {
  const ink = '#fff';
  const words = Object.entries(text).map(([word, [x, y, high]]) =>
    group({ transform: `translate(${x} ${y})` }, lettering(word, high, ink, Math.min(weight, high / 5))),
  );
  return picture({ x: 0, y: 0, width, height }, () =>
    [shade ? path(shade, { fill: ink, opacity: behind }) : '', sign(shapes, ink, weight), ...words].join(''),
  );
}
