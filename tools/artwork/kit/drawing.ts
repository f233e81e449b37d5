import { hexToRgb, rgbToHex } from '../../../src/common/colours.ts';
import { intToHexStr } from '../../../src/common/bytes.ts';
import type { Box, Point } from '../../../ui/widgets/pictures/outline.ts';

export type Attributes = Record<string, string | number | undefined>;
/** A piece of SVG. */
export type Markup = string;

/** Rounds to two decimals. Smaller differences can't be seen. */
export const twoDecimals = (value: number): number => Math.round(value * 100) / 100;

/** Writes an SVG element. Attributes that are undefined are left out. */
export function element(name: string, attributes: Attributes, ...content: Markup[]): Markup {
  const list = Object.entries(attributes)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => ` ${key}="${typeof value === 'number' ? twoDecimals(value) : value}"`);
  const start = `<${name}${list.join('')}`;
  return content.length ? `${start}>${content.join('')}</${name}>` : `${start}/>`;
}

export const group = (attributes: Attributes, ...content: Markup[]): Markup =>
  element('g', attributes, ...content);
export const path = (d: string, attributes: Attributes): Markup =>
  element('path', {
    d: d.replace(/\d*\.\d{3,}/g, (value) => `${twoDecimals(Number(value))}`),
    ...attributes,
  });
export const circle = ([cx, cy]: Point, r: number, attributes: Attributes): Markup =>
  element('circle', { cx, cy, r, ...attributes });
export const ellipse = ([cx, cy]: Point, [rx, ry]: Point, attributes: Attributes): Markup =>
  element('ellipse', { cx, cy, rx, ry, ...attributes });
/** The attributes of a line with round ends, without a filled area. */
export const line = (stroke: string, width = 1): Attributes => ({
  fill: 'none',
  stroke,
  'stroke-width': width,
  'stroke-linecap': 'round',
  'stroke-linejoin': 'round',
});

/** Mixes two colours. A share of 0 gives the first one, 1 the second one. */
export function mix(from: string, to: string, share: number): string {
  const [a, b] = [hexToRgb(from), hexToRgb(to)];
  const mixChannel = (channel: 'R' | 'G' | 'B'): number =>
    Math.round(a[channel] + (b[channel] - a[channel]) * share);
  return rgbToHex({ R: mixChannel('R'), G: mixChannel('G'), B: mixChannel('B') });
}
export const lighter = (colour: string, share: number): string => mix(colour, '#ffffff', share);
export const darker = (colour: string, share: number): string => mix(colour, '#000000', share);
/** How bright a colour looks to the eye, from 0 for black to 1 for white. */
export function lightness(colour: string): number {
  const { R, G, B } = hexToRgb(colour);
  return (0.3 * R + 0.59 * G + 0.11 * B) / 255;
}
/** The colour, partly transparent. */
export const withOpacity = (colour: string, opacity: number): string =>
  colour + intToHexStr(Math.round(opacity * 255));

/** A colour in a gradient, with its place from 0 to 1. Without a place, it gets the one of an even distribution. */
export type Stop = string | readonly [place: number, colour: string];

/**
 * Collects the definitions of a picture: gradients, patterns, clipping paths, and markup that appears several times.
 * Equal ones are stored once. Most methods return a reference that an attribute such as `fill` takes.
 */
export class Paints {
  readonly #ids = new Map<string, string>();

  #idOf(markup: Markup): string {
    const id = this.#ids.get(markup) ?? this.#ids.size.toString(36).replace(/^\d/, '_$&');
    this.#ids.set(markup, id);
    return id;
  }

  #define(name: string, attributes: Attributes, content: Markup): string {
    return `url(#${this.#idOf(element(name, attributes, content))})`;
  }

  /** Draws markup that the picture contains more than once. */
  reuse(markup: Markup, attributes: Attributes = {}): Markup {
    return element('use', { href: `#${this.#idOf(markup)}`, ...attributes });
  }

  /** Draws markup on the right half of a controller, and its mirror image on the left half. */
  onBothSides(markup: Markup): Markup {
    return this.reuse(markup) + this.reuse(markup, { transform: 'matrix(-1 0 0 1 1000 0)' });
  }

  #stops(stops: readonly Stop[]): Markup {
    return stops
      .map((stop, index) => {
        const [offset, colour] = typeof stop === 'string' ? [index / (stops.length - 1), stop] : stop;
        return element('stop', { offset: offset || undefined, 'stop-color': colour });
      })
      .join('');
  }

  /** A gradient from the top to the bottom of the filled shape. */
  gradientDown(...stops: Stop[]): string {
    return this.#define('linearGradient', { x2: 0, y2: 1 }, this.#stops(stops));
  }

  /** A gradient from the left to the right of the filled shape. */
  gradientAcross(...stops: Stop[]): string {
    return this.#define('linearGradient', {}, this.#stops(stops));
  }

  /** A gradient between two points of the picture. */
  gradientBetween([x1, y1]: Point, [x2, y2]: Point, ...stops: Stop[]): string {
    return this.#define(
      'linearGradient',
      { x1, y1, x2, y2, gradientUnits: 'userSpaceOnUse' },
      this.#stops(stops),
    );
  }

  /** A gradient from a centre outwards. The centre and the radius are shares of the filled shape's size. */
  radialGradient([cx, cy]: Point, r: number, ...stops: Stop[]): string {
    return this.#define('radialGradient', { cx, cy, r }, this.#stops(stops));
  }

  /** A gradient from a point of the picture outwards. */
  radialGradientAt([cx, cy]: Point, r: number, ...stops: Stop[]): string {
    return this.#define('radialGradient', { cx, cy, r, gradientUnits: 'userSpaceOnUse' }, this.#stops(stops));
  }

  /** A clipping path: only what lies inside these shapes is shown. */
  clip(...shapes: Markup[]): string {
    return this.#define('clipPath', {}, shapes.join(''));
  }

  /** A fill with a tile that repeats. */
  pattern([width, height]: Point, patternTransform: string | undefined, ...content: Markup[]): string {
    return this.#define(
      'pattern',
      { width, height, patternTransform, patternUnits: 'userSpaceOnUse' },
      content.join(''),
    );
  }

  /** All definitions as an SVG element. */
  get markup(): Markup {
    const list = [...this.#ids].map(([key, id]) => key.replace(/^<\w+/, `$& id="${id}"`));
    return list.length ? element('defs', {}, ...list) : '';
  }
}

/** Makes a whole SVG file. */
export function picture({ x, y, width, height }: Box, draw: (paints: Paints) => Markup): string {
  const paints = new Paints();
  const content = draw(paints);
  const attributes = {
    xmlns: 'http://www.w3.org/2000/svg',
    width,
    height,
    viewBox: [x, y, width, height].join(' '),
  };
  return element('svg', attributes, paints.markup, content);
}
