import { withRowsOfRelatives } from '#common/models.ts';
import { bodyOf, modelOf, roundShell } from './bodies.ts';
import {
  boxAround,
  circlePath,
  mirrored,
  pathThrough,
  parsePoints,
  type Box,
  type Point,
} from './outline.ts';

/**
 * A light as a line with round ends. Several light zones are evenly spaced on the line, and its colour blends from zone
 * to zone.
 */
export interface LightLine {
  /** The names of the light zones on the line, as in `light-zones.ts`. */
  zones: readonly string[];
  path: string;
  /** The box around the line, without the line's thickness. */
  box: Box;
  thickness: number;
  /** The points at which the line has the pure colours of its first and last zone. Only needed for several zones. */
  ends?: readonly [Point, Point];
}

/** Dark glass on the front of a controller, with lamps or a screen behind it. */
interface GlassWindow extends Box {
  cornerRadius: number;
  screen?: Box;
}

const lineThrough = (points: readonly Point[], zones: readonly string[], thickness = 3.2): LightLine => ({
  zones,
  path: pathThrough(points, { isClosed: false }),
  box: boxAround(points),
  thickness,
  ends: [points[0]!, points.at(-1)!],
});

/** Two lines of lights, one on each side of the controller. The zones of both lines are in the same order. */
function pairOfLines(
  rightPoints: readonly Point[],
  zones: { left: readonly string[]; right: readonly string[] },
): LightLine[] {
  // `mirrored` also reverses the order of the points, but the first zone must be at the same end of both lines.
  const leftPoints = mirrored(rightPoints).reverse();
  return [lineThrough(leftPoints, zones.left), lineThrough(rightPoints, zones.right)];
}

interface Ring {
  middle: Point;
  /** The distance from the middle of the ring to its centre line. */
  radius: number;
  thickness: number;
}

const ringLine = ({ middle, radius, thickness }: Ring, zone: string): LightLine => ({
  zones: [zone],
  path: circlePath(middle, radius),
  box: boxAround([middle], radius),
  thickness,
});

/** The ring of light around the home key. `gap` is the distance from the key to the ring's centre line. */
function homeKeyRing(assetsFolder: string, zone: string, { gap = 3.6, thickness = 2.6 } = {}): LightLine {
  const { home, homeKeyRadius } = bodyOf(assetsFolder);
  return ringLine({ middle: home, radius: homeKeyRadius + gap, thickness }, zone);
}

function wideRing(assetsFolder: string): Ring {
  const { home, ringWidth = 0 } = bodyOf(assetsFolder);
  // The lengths 15.45 and 3.7 belong to a ring that is 70 units wide.
  const scale = (length: number): number => (length / 70) * ringWidth;
  return { middle: home, radius: scale(15.45), thickness: scale(3.7) };
}

/**
 * The ring of light around the home key, in quarters. The four zones are given clockwise from the upper left, and each
 * quarter blends from one zone to the next.
 */
function quarteredRing(assetsFolder: string, zones: readonly string[]): LightLine[] {
  const { middle, radius, thickness } = wideRing(assetsFolder);
  const [x, y] = middle;
  /** The distance along each axis between the middle and the ring's points at 45°. */
  const offset = radius * Math.SQRT1_2;
  /** The points at which the ring has the pure colour of each zone. */
  const zonePoints: Point[] = [
    [x - offset, y - offset],
    [x + offset, y - offset],
    [x + offset, y + offset],
    [x - offset, y + offset],
  ];
  return zonePoints.map((start, index) => {
    // The last quarter leads back to the first zone.
    const nextIndex = (index + 1) % zonePoints.length;
    const end = zonePoints[nextIndex]!;
    return {
      zones: [zones[index]!, zones[nextIndex]!],
      path: `M${start.join(' ')}A${radius} ${radius} 0 0 1 ${end.join(' ')}`,
      box: boxAround([middle], radius),
      thickness,
      ends: [start, end],
    };
  });
}

/** The light strip on the front of some models, before `stripLine` moves and enlarges it. */
const panelStrip = parsePoints('2.4 3.2, 30 14.6, 59.2 18.8, 88.4 14.6, 116 3.2');

function stripLine(
  { left, top, scale }: { left: number; top: number; scale: number },
  zones: readonly string[],
): LightLine {
  const placedStrip = panelStrip.map(([x, y]): Point => [left + x * scale, top + y * scale]);
  return lineThrough(placedStrip, zones, 4.6 * scale);
}

/** The line of light on the right side of controllers with a `roundShell`, from its upper end to its lower end. */
const sideLine = parsePoints('686 254, 696 290, 701 322, 704 340');

/** Names with numbers: `numbered('rgb', 0, 4)` returns "rgb0" to "rgb4". */
const numbered = (name: string, first: number, last: number): string[] =>
  Array.from({ length: last - first + 1 }, (_, index) => `${name}${first + index}`);

/** Optical fibres in the shell of a controller, from its middle outwards. */
export const fibres = {
  left: parsePoints('470 221, 446 229, 431 252, 427 285, 411 315, 394 336, 390 362, 398 388'),
  right: parsePoints(
    '530 221, 553 229, 565 252, 561 276, 568 297, 587 304, 602 321, 612 346, 613 368, 606 389',
  ),
} satisfies Record<string, Point[]>;

const lineFactories = withRowsOfRelatives<(assetsFolder: string) => LightLine[]>({
  V6: (assetsFolder) => [
    ...pairOfLines(sideLine, { left: ['rgbLowerLeft'], right: ['rgbLowerRight'] }),
    homeKeyRing(assetsFolder, 'rgbHome'),
    lineThrough(parsePoints('491 372, 500 378, 509 372'), ['rgbUpperRight'], 2.6),
  ],
  V7: (assetsFolder) => [
    ...pairOfLines(sideLine, { left: ['rgbUpperLeft'], right: ['rgbUpperRight'] }),
    ...pairOfLines(roundShell.seam.slice(1, -1), { left: ['rgbLowerLeft'], right: ['rgbLowerRight'] }),
    homeKeyRing(assetsFolder, 'rgbHome'),
  ],
  Solvanta: (assetsFolder) => [
    ...pairOfLines(sideLine, { left: ['rgbUpperLeft'], right: ['rgbUpperRight'] }),
    ...pairOfLines(roundShell.seam.slice(1, -1), { left: ['rgbLowerLeft'], right: ['rgbLowerRight'] }),
    homeKeyRing(assetsFolder, 'rgbHome'),
  ],
  H5ProCE: (assetsFolder) =>
    quarteredRing(assetsFolder, ['rgbUpperLeft', 'rgbUpperRight', 'rgbLowerRight', 'rgbLowerLeft']),
  W4_8K: (assetsFolder) => [
    lineThrough(fibres.left, ['rgbUpperLeft', 'rgbLowerLeft']),
    lineThrough(fibres.right, ['rgbUpperRight', 'rgbLowerRight']),
    ringLine(wideRing(assetsFolder), 'rgbHome'),
  ],
  Z8MPro: () =>
    pairOfLines(parsePoints('709 410, 699 340, 688 282, 654 226, 600 213, 540 212'), {
      left: numbered('rgb', 0, 4),
      right: numbered('rgb', 5, 9).reverse(),
    }),
  Z8M2: (assetsFolder) => [homeKeyRing(assetsFolder, 'home')],
  Z9XS: (assetsFolder) => [homeKeyRing(assetsFolder, 'home')],
  Z9Pro: () => [stripLine({ left: 436, top: 224.7, scale: 1.0895 }, numbered('rgb', 0, 4))],
  Z9CE: (assetsFolder) => [
    stripLine({ left: 451.8, top: 222.3, scale: 0.829 }, numbered('Panel', 1, 5)),
    homeKeyRing(assetsFolder, 'Home', { gap: 2.5, thickness: 2 }),
  ],
  Z9Lite: (assetsFolder) => [homeKeyRing(assetsFolder, 'rgb')],
});

/** The lights on the shell, each as a line to draw. The lamps behind the dark glass are in `lamps.ts`. */
export const lightLines = (assetsFolder: string): LightLine[] =>
  lineFactories[modelOf(assetsFolder)]?.(assetsFolder) ?? [];

/**
 * The dark glass in front of the lamps or the screen, in units of the drawing plane. Models that aren't listed have the
 * glass of a similar model, or none.
 */
export const glassWindows = withRowsOfRelatives<GlassWindow>({
  V7: { x: 473, y: 246, width: 54, height: 8, cornerRadius: 4 },
  W4_8K: { x: 461, y: 275.5, width: 78, height: 9, cornerRadius: 4.5 },
  Z9CE: { x: 471, y: 270.6, width: 60, height: 8, cornerRadius: 4 },
  P6S: {
    x: 454,
    y: 207,
    width: 90,
    height: 46,
    cornerRadius: 5,
    screen: { x: 455, y: 208, width: 88, height: 44 },
  },
});
