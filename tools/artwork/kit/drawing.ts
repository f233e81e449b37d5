import { hexToRgb, rgbToHex } from '../../../src/common/colours.ts';
import { intToHexStr } from '../../../src/common/bytes.ts';
import { pathThrough, type Box, type Point } from '../../../ui/widgets/pictures/outline.ts';

/** The attributes of an SVG element. Undefined ones are left out. */
export type Attributes = Record<string, string | number | undefined>;
/** The source code of any number of SVG elements. */
export type Markup = string;

/** Rounds a coordinate or a size. Smaller differences can't be seen. */
export const twoDecimals = (value: number): number => Math.round(value * 100) / 100;

/** Returns an SVG element. Numbers in its attributes are rounded to two decimals. */
export function element(name: string, attributes: Attributes, ...content: Markup[]): Markup {
  const definedAttributes = Object.entries(attributes).filter(([, value]) => value !== undefined);
  const attributeTexts = definedAttributes.map(
    ([key, value]) => ` ${key}="${typeof value === 'number' ? twoDecimals(value) : value}"`,
  );
  const start = `<${name}${attributeTexts.join('')}`;
  return content.length ? `${start}>${content.join('')}</${name}>` : `${start}/>`;
}

export const group = (attributes: Attributes, ...content: Markup[]): Markup =>
  element('g', attributes, ...content);
/** Draws path data, such as `M0 0H180V90Z`. Its numbers are rounded to two decimals. */
export function path(pathData: string, attributes: Attributes): Markup {
  const d = pathData.replace(/\d*\.\d{3,}/g, (value) => `${twoDecimals(Number(value))}`);
  return element('path', { d, ...attributes });
}
export const circle = ([cx, cy]: Point, radius: number, attributes: Attributes): Markup =>
  element('circle', { cx, cy, r: radius, ...attributes });
export const ellipse = (
  [cx, cy]: Point,
  [rx, ry]: readonly [horizontalRadius: number, verticalRadius: number],
  attributes: Attributes,
): Markup => element('ellipse', { cx, cy, rx, ry, ...attributes });

/** Returns the path data of a smooth line from the first point to the last. `pathThrough` returns to the first. */
export const openPathThrough = (points: readonly Point[]): string => pathThrough(points, { isClosed: false });

/** Returns the style of a line with flat ends and sharp corners. */
export const plainLineStyle = (stroke: string, lineWidth: number): Attributes => ({
  fill: 'none',
  stroke,
  'stroke-width': lineWidth,
});

/** Returns the style of a line with round ends and corners. */
export const lineStyle = (stroke: string, lineWidth = 1): Attributes => ({
  ...plainLineStyle(stroke, lineWidth),
  'stroke-linecap': 'round',
  'stroke-linejoin': 'round',
});

/** Mixes two colours. A share of 0 gives the first one, 1 the second one. */
export function mix(from: string, to: string, share: number): string {
  const [first, second] = [hexToRgb(from), hexToRgb(to)];
  const mixChannel = (channel: 'R' | 'G' | 'B'): number =>
    Math.round(first[channel] + (second[channel] - first[channel]) * share);
  return rgbToHex({ R: mixChannel('R'), G: mixChannel('G'), B: mixChannel('B') });
}
export const lighter = (colour: string, share: number): string => mix(colour, '#ffffff', share);
export const darker = (colour: string, share: number): string => mix(colour, '#000000', share);
/** Returns how bright a colour looks to the eye, from 0 for black to 1 for white. */
export function lightness(colour: string): number {
  const { R, G, B } = hexToRgb(colour);
  return (0.3 * R + 0.59 * G + 0.11 * B) / 255;
}
export const withOpacity = (colour: string, opacity: number): string =>
  colour + intToHexStr(Math.round(opacity * 255));

/**
 * A colour in a gradient. Its place goes from 0 (start) to 1 (end). A colour without a place lies where it would if all
 * colours were evenly spaced.
 */
export type Stop = string | readonly [place: number, colour: string];

/** Mirrors a drawing at x = 500, where all controllers have their middle. */
const mirrorAtMiddle = 'matrix(-1 0 0 1 1000 0)';

/**
 * The gradients, patterns, clipping paths and repeated elements of an SVG picture. Equal ones are stored once. The
 * methods for gradients and patterns return a value for `fill` or `stroke`.
 */
export class SvgDefs {
  readonly #ids = new Map<string, string>();

  /** Returns the id of a definition, which is stored if it's new. */
  #idOf(definition: Markup): string {
    // Short ids keep the file small. An id can't start with a digit, so an underscore precedes it.
    const id = this.#ids.get(definition) ?? this.#ids.size.toString(36).replace(/^\d/, '_$&');
    this.#ids.set(definition, id);
    return id;
  }

  #define(name: string, attributes: Attributes, content: Markup): string {
    return `url(#${this.#idOf(element(name, attributes, content))})`;
  }

  reuse(singleElement: Markup, attributes: Attributes = {}): Markup {
    return element('use', { href: `#${this.#idOf(singleElement)}`, ...attributes });
  }

  /** Draws a single element on the right half of a controller, and its mirror image on the left half. */
  onBothSides(singleElement: Markup): Markup {
    return this.reuse(singleElement) + this.reuse(singleElement, { transform: mirrorAtMiddle });
  }

  #drawStops(stops: readonly Stop[]): Markup {
    const evenPlace = (index: number): number => index / (stops.length - 1);
    return stops
      .map((stop, index) => {
        const [place, colour] = typeof stop === 'string' ? [evenPlace(index), stop] : stop;
        // A stop at 0 needs no offset.
        return element('stop', { offset: place || undefined, 'stop-color': colour });
      })
      .join('');
  }

  /** A gradient from the top to the bottom of the filled shape. */
  gradientDown(...stops: Stop[]): string {
    return this.#define('linearGradient', { x2: 0, y2: 1 }, this.#drawStops(stops));
  }

  /** A gradient from the left to the right of the filled shape, as SVG draws it without attributes. */
  gradientAcross(...stops: Stop[]): string {
    return this.#define('linearGradient', {}, this.#drawStops(stops));
  }

  /** A gradient between two points of the picture. */
  gradientBetween([x1, y1]: Point, [x2, y2]: Point, ...stops: Stop[]): string {
    return this.#define(
      'linearGradient',
      { x1, y1, x2, y2, gradientUnits: 'userSpaceOnUse' },
      this.#drawStops(stops),
    );
  }

  /** A gradient from the centre of the filled shape outwards, as far as this share of its width: 0.5 is its edge. */
  gradientFromCentre({ shareOfWidth }: { shareOfWidth: number }, ...stops: Stop[]): string {
    return this.#define('radialGradient', { cx: 0.5, cy: 0.5, r: shareOfWidth }, this.#drawStops(stops));
  }

  /** A gradient from a point of the picture outwards. */
  gradientAround([cx, cy]: Point, { radius }: { radius: number }, ...stops: Stop[]): string {
    const attributes = { cx, cy, r: radius, gradientUnits: 'userSpaceOnUse' };
    return this.#define('radialGradient', attributes, this.#drawStops(stops));
  }

  /** Returns the attributes of a group of which only the part inside an outline is shown. */
  clippedTo(outline: string): Attributes {
    return { 'clip-path': this.#define('clipPath', {}, path(outline, {})) };
  }

  /** A pattern that repeats a square tile over the filled shape. */
  pattern({ tileSize, transform }: { tileSize: number; transform?: string }, ...tile: Markup[]): string {
    const attributes = {
      width: tileSize,
      height: tileSize,
      patternTransform: transform,
      patternUnits: 'userSpaceOnUse',
    };
    return this.#define('pattern', attributes, tile.join(''));
  }

  get markup(): Markup {
    // The ids are only inserted here: `#ids` recognises equal definitions by their equal markup.
    const definitions = [...this.#ids].map(([definition, id]) =>
      definition.replace(/^<\w+/, (start) => `${start} id="${id}"`),
    );
    return definitions.length ? element('defs', {}, ...definitions) : '';
  }
}

/** Makes an SVG file that shows the given part of the drawing plane. `draw` returns the content. */
export function picture({ x, y, width, height }: Box, draw: (defs: SvgDefs) => Markup): string {
  const defs = new SvgDefs();
  // The content is drawn before `defs.markup` is read, since drawing adds the definitions.
  const content = draw(defs);
  const attributes = {
    xmlns: 'http://www.w3.org/2000/svg',
    width,
    height,
    viewBox: [x, y, width, height].join(' '),
  };
  return element('svg', attributes, defs.markup, content);
}
