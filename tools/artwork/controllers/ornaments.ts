import { clamp } from '#ui/core/utils/numbers.ts';
import type { Body } from '../../../ui/widgets/pictures/bodies.ts';
import { pathThrough, symmetric, type Point, parsePoints } from '../../../ui/widgets/pictures/outline.ts';
import { randomNumbers } from '../kit/random.ts';
import {
  circle,
  darker,
  element,
  withOpacity,
  group,
  lighter,
  mix,
  openPathThrough,
  path,
  plainLineStyle,
  type Markup,
  type SvgDefs,
} from '../kit/drawing.ts';

/**
 * Draws the decoration of a shell, which is about 460 wide and has its middle at x = 500. The caller cuts off what lies
 * outside the shell, and draws light and shadows over the decoration.
 */
export type Ornament = (defs: SvgDefs, body: Body) => Markup;

/** Fills an area that is larger than any shell. */
const fillShell = (fill: string): Markup =>
  element('rect', { x: 260, y: 170, width: 480, height: 340, fill });

/** Colours that blend into each other from one point of the shell to another. */
export const flow =
  (from: Point, to: Point, ...colours: string[]): Ornament =>
  (defs) =>
    fillShell(defs.gradientBetween(from, to, ...colours));

const leafColours = ['#0f5c43', '#14785a', '#0b4a3a', '#1b9068'];

/** The stems of the leaves in the ornament `jungle`. They begin at x, y. */
const leaves: readonly (readonly [x: number, y: number, degrees: number, length: number])[] = [
  [268, 392, -48, 120],
  [282, 416, -14, 130],
  [300, 210, 28, 120],
  [276, 268, 4, 105],
  [352, 196, 62, 90],
  [736, 392, -132, 120],
  [722, 416, -166, 130],
  [704, 206, 152, 120],
  [728, 268, 176, 105],
  [650, 196, 118, 90],
  [430, 420, -80, 86],
  [476, 424, -62, 96],
  [524, 424, -118, 96],
  [570, 420, -100, 86],
  [410, 196, 84, 76],
  [590, 196, 96, 76],
];

/** Returns the path data of veins that lead from a leaf's stem to both edges. The stem leads from 0, 0 to the right. */
function leafVeins(length: number, halfWidth: number): string {
  const pairs = Array.from({ length: 6 }, (_, index) => {
    const moveToStem = `M${(length * (0.12 + index * 0.13)).toFixed(1)} 0`;
    // The third pair (index 2) is the longest, as the leaf is widest there.
    const sideways = halfWidth * (0.95 - Math.abs(index - 2) * 0.16);
    const forwards = (sideways * 0.8).toFixed(1);
    const upperVein = `${moveToStem}l${forwards} ${(-sideways).toFixed(1)}`;
    const lowerVein = `${moveToStem}l${forwards} ${sideways.toFixed(1)}`;
    return upperVein + lowerVein;
  });
  return pairs.join('');
}

/** Draws a leaf whose stem leads from 0, 0 to the right. */
function leaf(defs: SvgDefs, length: number, colour: string): Markup {
  const halfWidth = length * 0.24;
  /** Returns the path data of the leaf's half above or below the stem. `edgeY` is where the half is widest. */
  const halfPath = (edgeY: number): string => {
    // The control points lie further out, as a curve doesn't reach them.
    const [firstControlY, secondControlY] = [edgeY * 1.3, edgeY * 1.25];
    return `M0 0C${length * 0.2} ${firstControlY} ${length * 0.62} ${secondControlY} ${length} 0Z`;
  };
  const upperFill = defs.gradientAcross(lighter(colour, 0.1), lighter(colour, 0.22));
  const lowerFill = defs.gradientAcross(darker(colour, 0.35), colour);
  const stemAndVeins = path(
    `M0 0H${length}${leafVeins(length, halfWidth)}`,
    plainLineStyle(withOpacity('#7dffc8', 0.3), 0.8),
  );
  return [
    path(halfPath(-halfWidth), { fill: upperFill }),
    path(halfPath(halfWidth), { fill: lowerFill }),
    stemAndVeins,
  ].join('');
}

export const jungle: Ornament = (defs) => {
  const background = fillShell(defs.gradientBetween([0, 200], [0, 410], '#0c3f33', '#06251e'));
  const drawnLeaves = leaves.map(([x, y, degrees, length], index) => {
    const colour = leafColours[index % leafColours.length]!;
    const transform = `translate(${x} ${y}) rotate(${degrees})`;
    return group({ transform }, leaf(defs, length, colour));
  });
  return background + drawnLeaves.join('');
};

interface SeaColours {
  sun: string;
  water: string;
  /** For the line on top of each wave. */
  crests: string;
}

/** Waves under a low sun. `sunAt` is the middle of the sun. */
export const sea =
  (sunAt: Point, { sun, water, crests }: SeaColours): Ornament =>
  (defs) => {
    const [, sunHeight] = sunAt;
    const halo = [96, 82].map((radius) => circle(sunAt, radius, { fill: withOpacity(sun, 0.14) }));
    const sunFill = defs.gradientDown(lighter(sun, 0.25), sun, darker(sun, 0.4));
    /** Returns the top of a wave, from the left to the right. Each wave lies 16 below the one before. */
    const crestOf = (wave: number): Point[] =>
      Array.from({ length: 11 }, (_, index): Point => {
        const swell = 12 * Math.sin(index * 1.25 + wave * 0.9);
        return [250 + index * 50, sunHeight + 12 + wave * 16 + swell];
      });
    // The waves, from the farthest to the nearest, which covers the others.
    const waves = Array.from({ length: 9 }, (_, wave) => {
      const downToEdgeOfShell = 'V520H250Z';
      return path(openPathThrough(crestOf(wave)) + downToEdgeOfShell, {
        fill: darker(water, 0.1 + wave * 0.07),
        stroke: withOpacity(crests, 0.8 - wave * 0.07),
        'stroke-width': 1.3,
      });
    });
    return [...halo, circle(sunAt, 68, { fill: sunFill }), ...waves].join('');
  };

const ribbonLine = parsePoints('250 420, 320 340, 420 322, 520 300, 620 236, 760 190');

/** Draws a ribbon along `ribbonLine`, moved down by an offset. */
function drawRibbon(offset: number, width: number, stroke: string): Markup {
  const movedLine = ribbonLine.map(([x, y]): Point => [x, y + offset]);
  return path(openPathThrough(movedLine), plainLineStyle(stroke, width));
}

/** Draws a petal at a random place near the ribbon, along a straight line from 270, 420 to 730, 210. */
function drawPetal(random: () => number, fill: string): Markup {
  const shareOfLine = random();
  const x = 270 + shareOfLine * 460;
  const distanceFromLine = (random() - 0.5) * 150;
  const y = 420 - shareOfLine * 210 + distanceFromLine;
  const scale = 0.5 + random() * 1.1;
  const degrees = random() * 360;
  const place = `translate(${x.toFixed(0)} ${y.toFixed(0)})`;
  return path('M0 0C5-7 15-7 19-1C21 2 19 4 15 5C9 8 3 5 0 0Z', {
    fill,
    transform: `${place} rotate(${degrees.toFixed(0)}) scale(${scale.toFixed(2)})`,
  });
}

/** Petals that drift along a ribbon of colour. */
export const petals =
  ({ light, deep }: { light: string; deep: string }): Ornament =>
  (defs) => {
    const fadeIn = (colour: string, opacityAtLeft: number, opacityAtRight: number): string => {
      const [left, right] = [withOpacity(colour, opacityAtLeft), withOpacity(colour, opacityAtRight)];
      return defs.gradientBetween([280, 0], [720, 0], left, right);
    };
    const ribbons = [
      drawRibbon(14, 92, fadeIn(deep, 0.1, 0.75)),
      drawRibbon(2, 44, fadeIn(light, 0.08, 0.6)),
      drawRibbon(-26, 1.2, withOpacity(light, 0.5)),
    ];
    const random = randomNumbers({ seed: 77 });
    const petalFill = defs.gradientAcross(deep, light);
    const drawnPetals = Array.from({ length: 36 }, () => drawPetal(random, petalFill));
    return [...ribbons, ...drawnPetals].join('');
  };

/** Squares that become denser towards the lower right. Their colours also follow one another in this direction. */
export const pixels =
  (colours: readonly string[]): Ornament =>
  () => {
    const random = randomNumbers({ seed: 5 });
    const distance = 11;
    const pathDataByColour = colours.map(() => '');
    for (let column = 0; column < 42; column++)
      for (let row = 0; row < 20; row++) {
        // Grows from below 0 at the upper left to about 1 at the lower right.
        const progress = (column / 42) * 1.15 + (row / 20) * 0.35 - 0.42;
        const isEmpty = random() > progress * progress * 1.7 || progress < 0;
        if (isEmpty) continue;
        const variedProgress = progress + (random() - 0.5) * 0.5;
        const colour = clamp(Math.floor(variedProgress * colours.length), 0, colours.length - 1);
        pathDataByColour[colour] += `M${272 + column * distance} ${196 + row * distance}h10v10h-10z`;
      }
    return pathDataByColour.map((pathData, colour) => path(pathData, { fill: colours[colour] })).join('');
  };

type Corners = readonly [Point, Point, Point];

interface Triangle {
  corners: Corners;
  /** A random number from 0 to 1, which decides how the triangle looks. */
  random: number;
}

interface NetOptions {
  /** The length of the triangles' sides. */
  size: number;
  /** How far corners are moved at random, as a share of `size`. */
  irregularity: number;
  seed: number;
}

/** Returns triangles that share their corners, and together cover the shell. */
function triangleNet({ size, irregularity, seed }: NetOptions): Triangle[] {
  const nextRandom = randomNumbers({ seed });
  const randomOffset = (): number => (nextRandom() - 0.5) * irregularity * size;
  const rowHeight = size * 0.87; // about that of a triangle with equal sides
  const [columns, rows] = [Math.ceil(500 / size) + 1, Math.ceil(260 / rowHeight) + 1];
  // All corners, row by row. Every second row is moved by half a triangle.
  const corners = Array.from({ length: rows }, (_, row) =>
    Array.from({ length: columns }, (_, column): Point => [
      Math.round(250 + (column + (row % 2) / 2) * size + randomOffset()),
      Math.round(185 + row * rowHeight + randomOffset()),
    ]),
  );
  const triangles: Triangle[] = [];
  for (let row = 0; row < rows - 1; row++)
    for (let column = 0; column < columns - 1; column++) {
      const [upperLeft, upperRight] = [corners[row]![column]!, corners[row]![column + 1]!];
      const [lowerLeft, lowerRight] = [corners[row + 1]![column]!, corners[row + 1]![column + 1]!];
      // Four neighbouring corners make two triangles. The shorter diagonal separates them.
      const isUpperRowMoved = row % 2 === 1;
      const pair: Corners[] = isUpperRowMoved
        ? [
            [upperLeft, upperRight, lowerRight],
            [upperLeft, lowerRight, lowerLeft],
          ]
        : [
            [upperLeft, upperRight, lowerLeft],
            [upperRight, lowerRight, lowerLeft],
          ];
      triangles.push(...pair.map((triangle) => ({ corners: triangle, random: nextRandom() })));
    }
  return triangles;
}

const trianglePath = (corners: Corners): string => `M${corners.map(([x, y]) => `${x} ${y}`).join('L')}Z`;

/** A cut crystal. The colours follow one another from the left to the right. */
export const crystal =
  ({ colours, edges }: { colours: readonly string[]; edges: string }): Ornament =>
  () => {
    const drawFace = ({ corners, random }: Triangle): Markup => {
      const [[x]] = corners;
      const fromLeft = clamp((x - 270) / 470 + (random - 0.5) * 0.3, 0, 0.999);
      // The face's place in `colours`: 1.25 stands for the second colour with a quarter of the third.
      const place = fromLeft * (colours.length - 1);
      const [previous, next] = [colours[Math.floor(place)]!, colours[Math.floor(place) + 1]!];
      const colour = mix(previous, next, place % 1);
      const fill =
        random > 0.5 ? lighter(colour, (random - 0.5) * 0.5) : darker(colour, (0.5 - random) * 0.9);
      return path(trianglePath(corners), { fill, stroke: edges, 'stroke-width': 0.7 });
    };
    return triangleNet({ size: 58, irregularity: 0.7, seed: 21 }).map(drawFace).join('');
  };

/** Regular triangles whose colours become stronger towards the sides. */
export const mosaic =
  (colours: readonly string[]): Ornament =>
  () => {
    const pathDataByFill = new Map<string, string>();
    for (const { corners, random } of triangleNet({ size: 27, irregularity: 0, seed: 9 })) {
      const [[x]] = corners;
      const fromMiddle = Math.abs(x - 500);
      const opacity = Math.min(fromMiddle / 240 + (random - 0.75) * 0.9, 0.95);
      if (opacity <= 0.08) continue;
      // The factor 37 keeps the colour independent of the opacity, which depends on the same random number.
      const randomColour = colours[Math.floor(random * 37) % colours.length]!;
      // The opacity is rounded, so that many triangles are drawn as one path.
      const fill = withOpacity(randomColour, Math.round(opacity * 10) / 10);
      pathDataByFill.set(fill, (pathDataByFill.get(fill) ?? '') + trianglePath(corners));
    }
    return Array.from(pathDataByFill, ([fill, pathData]) => path(pathData, { fill })).join('');
  };

const courtLines = [
  'M500 180V420M454 312a46 46 0 1 0 92 0a46 46 0 1 0-92 0', // the line and the circle in the middle
  'M260 236H330A76 76 0 0 1 330 388H260M740 236H670A76 76 0 0 0 670 388H740', // the large areas at both ends
  'M260 274H352V350H260M740 274H648V350H740', // the small areas in them
  'M352 274a38 38 0 0 1 0 76M648 274a38 38 0 0 0 0 76', // the half circles in front of these
].join('');

/** A playing field. Only the left half of its floor is coloured. */
export const court =
  ({ floor, lines }: { floor: string; lines: string }): Ornament =>
  (defs) => {
    const floorFill = defs.gradientBetween([260, 0], [500, 0], floor, darker(floor, 0.3));
    return path('M260 180H500V420H260Z', { fill: floorFill }) + path(courtLines, plainLineStyle(lines, 2.4));
  };

export const rays =
  (colour: string): Ornament =>
  (defs, { home }) => {
    const count = 40;
    const [x, y] = home;
    const rayPath = (index: number): string => {
      const angle = (index / count) * Math.PI * 2;
      const pointAt = (distance: number): string =>
        `${(x + Math.cos(angle) * distance).toFixed(1)} ${(y + Math.sin(angle) * distance).toFixed(1)}`;
      const [start, end] = [index % 2 ? 34 : 26, 250];
      return `M${pointAt(start)}L${pointAt(end)}`;
    };
    const allRays = Array.from({ length: count }, (_, index) => rayPath(index)).join('');
    const stroke = defs.gradientAround(
      home,
      { radius: 230 },
      withOpacity(colour, 0.75),
      [0.5, withOpacity(colour, 0.28)],
      [1, withOpacity(colour, 0)],
    );
    return path(allRays, plainLineStyle(stroke, 1.1));
  };

/** Draws conductors at random places of a circuit board, each with a bend, and a round contact at its end. */
function drawConductors(colour: string): Markup {
  const random = randomNumbers({ seed: 11 });
  const grid = 8;
  const randomDistance = (maxSteps: number): number => Math.round(random() * maxSteps) * grid;
  const conductors = Array.from({ length: 36 }, () => {
    const [startX, startY] = [300 + randomDistance(50), 212 + randomDistance(22)];
    const length = 16 + randomDistance(6);
    const stepUpOrDown = random() > 0.5 ? grid : -grid;
    // The conductor leads to the right, one step up or down, and half as far to the right again.
    const pathData = `M${startX} ${startY}h${length}l${grid} ${stepUpOrDown}h${length / 2}`;
    const end: Point = [startX + length * 1.5 + grid, startY + stepUpOrDown];
    return { pathData, end };
  });
  const allPathData = conductors.map(({ pathData }) => pathData).join('');
  const lines = path(allPathData, plainLineStyle(withOpacity(colour, 0.75), 1.3));
  const contacts = conductors.map(({ end }) => circle(end, 2, { fill: colour }));
  return lines + contacts.join('');
}

/** Draws a chip with three pins on each side. `x` and `y` are its upper left corner. */
function drawChip(x: number, y: number, width: number): Markup {
  // Two opposite pins are a single line, whose middle the chip covers.
  const pinLength = 4;
  const lineLength = width + 2 * pinLength;
  const pins = path(`M${x - pinLength} ${y + 5}h${lineLength}m0 7h-${lineLength}m0 7h${lineLength}`, {
    stroke: '#b9bcc6',
    'stroke-width': 2,
  });
  return pins + element('rect', { x, y, width, height: 24, rx: 2, fill: '#0b0b0e' });
}

/** Draws a vibration motor in one of the grips, seen from its end. */
function drawMotor(defs: SvgDefs, middleX: number, shaftColour: string): Markup {
  const middle: Point = [middleX, 440];
  const housing = circle(middle, 33, { fill: defs.gradientDown('#6f7178', '#2b2c31', '#101114') });
  const rim = circle(middle, 26, plainLineStyle(withOpacity('#ffffff', 0.22), 1.4));
  const shaft = circle(middle, 8, { fill: shaftColour });
  return housing + rim + shaft;
}

/** The inside of a controller, as seen through a clear shell. */
export const machinery =
  ({ board, conductors }: { board: string; conductors: string }): Ornament =>
  (defs, { shell }) => {
    const boardFill = defs.gradientDown(lighter(board, 0.1), board);
    const shellOutline = pathThrough(symmetric(shell));
    return [
      path('M296 222Q500 196 704 222L716 330L640 392H360L284 330Z', { fill: boardFill }),
      drawConductors(conductors),
      drawChip(486, 334, 30),
      drawChip(316, 318, 24),
      drawChip(652, 322, 26),
      drawMotor(defs, 318, conductors),
      drawMotor(defs, 682, conductors),
      // The clear shell, whose edge is brighter.
      path(shellOutline, { fill: withOpacity('#c9d2e6', 0.1) }),
      path(shellOutline, plainLineStyle(withOpacity('#ffffff', 0.16), 15)),
    ].join('');
  };
