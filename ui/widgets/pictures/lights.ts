import { someRows } from '#common/models.ts';
import { bodyOf, modelOf, round } from './bodies.ts';
import { boxAround, circlePath, mirrored, pathThrough, points, type Box, type Point } from './outline.ts';

/** A lit line with round ends. If it has several zones, they follow one another along the line, evenly spaced. */
export interface LightLine {
  /** Fields of the light report. */
  zones: readonly string[];
  path: string;
  /** The box around the path. */
  box: Box;
  width: number;
  /** Where the line has the pure colours of its first and its last zone. The colours in between are blended. */
  ends?: readonly [Point, Point];
}

/** A dark glass with lamps or a screen behind it. */
interface GlassWindow extends Box {
  /** The radius of its corners. */
  round: number;
  screen?: Box;
}

const line = (points: readonly Point[], zones: readonly string[], width = 3.2): LightLine => ({
  zones,
  path: pathThrough(points, false),
  box: boxAround(points),
  width,
  ends: [points[0]!, points.at(-1)!],
});

/** A line on the right side and its mirror on the left. */
const pair = (points: readonly Point[], left: readonly string[], right: readonly string[]): LightLine[] => [
  line(mirrored(points).reverse(), left),
  line(points, right),
];

const ringLine = (at: Point, r: number, zone: string, width: number): LightLine => ({
  zones: [zone],
  path: circlePath(at, r),
  box: boxAround([at], r),
  width,
});

/** A thin ring right around the home key. */
const homeKeyRing = (folder: string, zone: string, gap = 3.6, width = 2.6): LightLine => {
  const { home, homeKey } = bodyOf(folder);
  return ringLine(home, homeKey + gap, zone, width);
};

/** The light ring that some models have around the home key. It was measured on a drawing of 70 × 70 units. */
function wideRing(folder: string): { at: Point; r: number; width: number } {
  const { home: at, ring = 0 } = bodyOf(folder);
  return { at, r: (15.45 / 70) * ring, width: (3.7 / 70) * ring };
}

function wholeRing(folder: string, zone: string): LightLine {
  const { at, r, width } = wideRing(folder);
  return ringLine(at, r, zone, width);
}

/** A wide ring with four zones. Each quarter blends from one zone to the next, clockwise from the upper left. */
function quarteredRing(folder: string, zones: readonly string[]): LightLine[] {
  const { at, r, width } = wideRing(folder);
  const [x, y] = at;
  const offset = r * Math.SQRT1_2;
  const corners: Point[] = [
    [x - offset, y - offset],
    [x + offset, y - offset],
    [x + offset, y + offset],
    [x - offset, y + offset],
  ];
  return corners.map((from, index) => {
    const next = (index + 1) % corners.length;
    return {
      zones: [zones[index]!, zones[next]!],
      path: `M${from.join(' ')}A${r} ${r} 0 0 1 ${corners[next]!.join(' ')}`,
      box: boxAround([at], r),
      width,
      ends: [from, corners[next]!],
    };
  });
}

/** The light strip on the panel of models whose sticks lie side by side, in a box of 118.4 × 22.6. */
const panelStrip = points('2.4 3.2, 30 14.6, 59.2 18.8, 88.4 14.6, 116 3.2');
const stripAt = (x: number, y: number, scale: number, zones: readonly string[]): LightLine =>
  line(
    panelStrip.map(([px, py]): Point => [x + px * scale, y + py * scale]),
    zones,
    4.6 * scale,
  );

const sideLine = points('686 254, 696 290, 701 322, 704 340');
const numbered = (name: string, first: number, last: number): string[] =>
  Array.from({ length: last - first + 1 }, (_, index) => `${name}${first + index}`);

/** Optical fibres in the shell, from the middle of the picture outwards. */
export const fibres = {
  left: points('470 221, 446 229, 431 252, 427 285, 411 315, 394 336, 390 362, 398 388'),
  right: points('530 221, 553 229, 565 252, 561 276, 568 297, 587 304, 602 321, 612 346, 613 368, 606 389'),
} satisfies Record<string, Point[]>;

const lineFactories = someRows<(folder: string) => LightLine[]>({
  V6: (folder) => [
    ...pair(sideLine, ['rgbLowerLeft'], ['rgbLowerRight']),
    homeKeyRing(folder, 'rgbHome'),
    line(points('491 372, 500 378, 509 372'), ['rgbUpperRight'], 2.6),
  ],
  V7: (folder) => [
    ...pair(sideLine, ['rgbUpperLeft'], ['rgbUpperRight']),
    ...pair(round.seam.slice(1, -1), ['rgbLowerLeft'], ['rgbLowerRight']),
    homeKeyRing(folder, 'rgbHome'),
  ],
  Solvanta: (folder) => [
    ...pair(sideLine, ['rgbUpperLeft'], ['rgbUpperRight']),
    ...pair(round.seam.slice(1, -1), ['rgbLowerLeft'], ['rgbLowerRight']),
    homeKeyRing(folder, 'rgbHome'),
  ],
  H5ProCE: (folder) =>
    quarteredRing(folder, ['rgbUpperLeft', 'rgbUpperRight', 'rgbLowerRight', 'rgbLowerLeft']),
  W4_8K: (folder) => [
    line(fibres.left, ['rgbUpperLeft', 'rgbLowerLeft']),
    line(fibres.right, ['rgbUpperRight', 'rgbLowerRight']),
    wholeRing(folder, 'rgbHome'),
  ],
  Z8MPro: () =>
    pair(
      points('709 410, 699 340, 688 282, 654 226, 600 213, 540 212'),
      numbered('rgb', 0, 4),
      numbered('rgb', 5, 9).reverse(),
    ),
  Z8M2: (folder) => [homeKeyRing(folder, 'home')],
  Z9XS: (folder) => [homeKeyRing(folder, 'home')],
  Z9Pro: () => [stripAt(436, 224.7, 1.0895, numbered('rgb', 0, 4))],
  Z9CE: (folder) => [
    stripAt(451.8, 222.3, 0.829, numbered('Panel', 1, 5)),
    homeKeyRing(folder, 'Home', 2.5, 2),
  ],
  Z9Lite: (folder) => [homeKeyRing(folder, 'rgb')],
});

export const lightLines = (assetsFolder: string): LightLine[] =>
  lineFactories[modelOf(assetsFolder)]?.(assetsFolder) ?? [];

export const glassWindows = someRows<GlassWindow>({
  V7: { x: 473, y: 246, width: 54, height: 8, round: 4 },
  W4_8K: { x: 461, y: 275.5, width: 78, height: 9, round: 4.5 },
  Z9CE: { x: 471, y: 270.6, width: 60, height: 8, round: 4 },
  P6S: {
    x: 454,
    y: 207,
    width: 90,
    height: 46,
    round: 5,
    screen: { x: 455, y: 208, width: 88, height: 44 },
  },
});
