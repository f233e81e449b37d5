import { hexToRgb, rgbToHex } from '../../../src/common/colours.ts';
import { intToHexStr } from '../../../src/common/bytes.ts';
import type { Box, Point } from '../../../ui/widgets/pictures/outline.ts';

export type Attributes = Record<string, string | number | undefined>;
export type Markup = string;

/** More decimals are not seen. */
export const short = (value: number): number => Math.round(value * 100) / 100;

export function el(name: string, attributes: Attributes, ...content: Markup[]): Markup {
  const list = Object.entries(attributes)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => ` ${key}="${typeof value === 'number' ? short(value) : value}"`);
  const start = `<${name}${list.join('')}`;
  return content.length ? `${start}>${content.join('')}</${name}>` : `${start}/>`;
}

export const group = (attributes: Attributes, ...content: Markup[]): Markup =>
  el('g', attributes, ...content);
export const path = (d: string, attributes: Attributes): Markup =>
  el('path', { d: d.replace(/\d*\.\d{3,}/g, (value) => `${short(Number(value))}`), ...attributes });
export const circle = ([cx, cy]: Point, r: number, attributes: Attributes): Markup =>
  el('circle', { cx, cy, r, ...attributes });
export const ellipse = ([cx, cy]: Point, [rx, ry]: Point, attributes: Attributes): Markup =>
  el('ellipse', { cx, cy, rx, ry, ...attributes });
/** Attributes of a line with round ends and nothing inside. */
export const line = (stroke: string, width = 1): Attributes => ({
  fill: 'none',
  stroke,
  'stroke-width': width,
  'stroke-linecap': 'round',
  'stroke-linejoin': 'round',
});

/** A colour on the way from one to another. */
export function mix(from: string, to: string, share: number): string {
  const [a, b] = [hexToRgb(from), hexToRgb(to)];
  const part = (channel: 'R' | 'G' | 'B'): number =>
    Math.round(a[channel] + (b[channel] - a[channel]) * share);
  return rgbToHex({ R: part('R'), G: part('G'), B: part('B') });
}
export const lighter = (colour: string, share: number): string => mix(colour, '#ffffff', share);
export const darker = (colour: string, share: number): string => mix(colour, '#000000', share);
/** From 0 for black to 1 for white, as the eye weighs the colours. */
export function lightness(colour: string): number {
  const { R, G, B } = hexToRgb(colour);
  return (0.3 * R + 0.59 * G + 0.11 * B) / 255;
}
/** The colour, partly transparent. */
export const faint = (colour: string, opacity: number): string =>
  colour + intToHexStr(Math.round(opacity * 255));

/** A colour, or a colour with its place between 0 and 1; the others spread evenly. */
export type Stop = string | readonly [place: number, colour: string];

/** Collects gradients and the like for one picture; equal ones are kept once. */
export class Paints {
  readonly #ids = new Map<string, string>();

  #idOf(markup: Markup): string {
    const id = this.#ids.get(markup) ?? this.#ids.size.toString(36).replace(/^\d/, '_$&');
    this.#ids.set(markup, id);
    return id;
  }

  #add(name: string, attributes: Attributes, content: Markup): string {
    return `url(#${this.#idOf(el(name, attributes, content))})`;
  }

  /** Something that the picture shows more than once. */
  stamp(markup: Markup, attributes: Attributes = {}): Markup {
    return el('use', { href: `#${this.#idOf(markup)}`, ...attributes });
  }

  /** Something on the right of a controller, and its mirror image on the left. */
  onBothSides(markup: Markup): Markup {
    return this.stamp(markup) + this.stamp(markup, { transform: 'matrix(-1 0 0 1 1000 0)' });
  }

  #stops(stops: readonly Stop[]): Markup {
    return stops
      .map((stop, index) => {
        const [offset, colour] = typeof stop === 'string' ? [index / (stops.length - 1), stop] : stop;
        return el('stop', { offset: offset || undefined, 'stop-color': colour });
      })
      .join('');
  }

  /** From top to bottom of what it fills. */
  down(...stops: Stop[]): string {
    return this.#add('linearGradient', { x2: 0, y2: 1 }, this.#stops(stops));
  }

  /** From left to right of what it fills. */
  across(...stops: Stop[]): string {
    return this.#add('linearGradient', {}, this.#stops(stops));
  }

  /** Between two points of the picture. */
  between([x1, y1]: Point, [x2, y2]: Point, ...stops: Stop[]): string {
    return this.#add(
      'linearGradient',
      { x1, y1, x2, y2, gradientUnits: 'userSpaceOnUse' },
      this.#stops(stops),
    );
  }

  /** From a centre outwards; centre and radius as shares of what it fills. */
  round([cx, cy]: Point, r: number, ...stops: Stop[]): string {
    return this.#add('radialGradient', { cx, cy, r }, this.#stops(stops));
  }

  /** From a point of the picture outwards. */
  around([cx, cy]: Point, r: number, ...stops: Stop[]): string {
    return this.#add('radialGradient', { cx, cy, r, gradientUnits: 'userSpaceOnUse' }, this.#stops(stops));
  }

  clip(...shapes: Markup[]): string {
    return this.#add('clipPath', {}, shapes.join(''));
  }

  /** A tile that repeats. */
  tile([width, height]: Point, patternTransform: string | undefined, ...content: Markup[]): string {
    return this.#add(
      'pattern',
      { width, height, patternTransform, patternUnits: 'userSpaceOnUse' },
      content.join(''),
    );
  }

  get markup(): Markup {
    const list = [...this.#ids].map(([key, id]) => key.replace(/^<\w+/, `$& id="${id}"`));
    return list.length ? el('defs', {}, ...list) : '';
  }
}

/** A whole picture file. */
export function picture({ x, y, width, height }: Box, draw: (paints: Paints) => Markup): string {
  const paints = new Paints();
  const content = draw(paints);
  const attributes = {
    xmlns: 'http://www.w3.org/2000/svg',
    width,
    height,
    viewBox: [x, y, width, height].join(' '),
  };
  return el('svg', attributes, paints.markup, content);
}
