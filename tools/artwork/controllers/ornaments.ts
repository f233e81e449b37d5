import type { Body } from '../../../ui/widgets/pictures/bodies.ts';
import { pathThrough, symmetric, type Point, points } from '../../../ui/widgets/pictures/outline.ts';
import { randomNumbers } from '../kit/random.ts';
import {
  circle,
  darker,
  element,
  withOpacity,
  group,
  lighter,
  mix,
  path,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';

/** Draws the decoration of a shell. Light and shadows are laid over it later. */
export type Ornament = (paints: Paints, body: Body) => Markup;

/** Fills an area that is larger than any shell. What lies outside the shell is cut off. */
const fillShell = (fill: string): Markup =>
  element('rect', { x: 260, y: 170, width: 480, height: 340, fill });

/** Colours that blend into each other between two points. */
export const flow =
  (from: Point, to: Point, ...colours: string[]): Ornament =>
  (paints) =>
    fillShell(paints.gradientBetween(from, to, ...colours));

/** Leaves that grow in from the edges. */
export const jungle: Ornament = (paints) => {
  const leaf = ([x, y, rotation, length]: readonly number[], index: number): Markup => {
    const halfWidth = length! * 0.24;
    const colour = ['#0f5c43', '#14785a', '#0b4a3a', '#1b9068'][index % 4]!;
    const blade = (side: number): string =>
      `M0 0C${length! * 0.2} ${side * halfWidth * 1.3} ${length! * 0.62} ${side * halfWidth * 1.25} ${length!} 0Z`;
    const veins = Array.from({ length: 6 }, (_, vein) => {
      const at = length! * (0.12 + vein * 0.13);
      const reach = halfWidth * (0.95 - Math.abs(vein - 2) * 0.16);
      return `M${at.toFixed(1)} 0l${(reach * 0.8).toFixed(1)} ${(-reach).toFixed(1)}M${at.toFixed(1)} 0l${(reach * 0.8).toFixed(1)} ${reach.toFixed(1)}`;
    }).join('');
    return group(
      { transform: `translate(${x} ${y}) rotate(${rotation})` },
      path(blade(-1), { fill: paints.gradientAcross(lighter(colour, 0.1), lighter(colour, 0.22)) }),
      path(blade(1), { fill: paints.gradientAcross(darker(colour, 0.35), colour) }),
      path(`M0 0H${length}${veins}`, {
        fill: 'none',
        stroke: withOpacity('#7dffc8', 0.3),
        'stroke-width': 0.8,
      }),
    );
  };
  /** Each leaf as [x, y, rotation in degrees, length]. */
  const leaves = [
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
  return (
    fillShell(paints.gradientBetween([0, 200], [0, 410], '#0c3f33', '#06251e')) + leaves.map(leaf).join('')
  );
};

/** Waves under a low sun. */
export const swell =
  (sun: string, at: Point, water: string, line: string): Ornament =>
  (paints) => {
    const [, height] = at;
    const crest = (row: number): Point[] =>
      Array.from({ length: 11 }, (_, column): Point => [
        250 + column * 50,
        height + 12 + row * 16 + 12 * Math.sin(column * 1.25 + row * 0.9),
      ]);
    const waves = Array.from({ length: 9 }, (_, row) =>
      path(`${pathThrough(crest(row), false)}V520H250Z`, {
        fill: darker(water, 0.1 + row * 0.07),
        stroke: withOpacity(line, 0.8 - row * 0.07),
        'stroke-width': 1.3,
      }),
    );
    const halo = [96, 82].map((r) => circle(at, r, { fill: withOpacity(sun, 0.14) }));
    return [
      ...halo,
      circle(at, 68, { fill: paints.gradientDown(lighter(sun, 0.25), sun, darker(sun, 0.4)) }),
      ...waves,
    ].join('');
  };

/** Petals that drift along a ribbon of colour. */
export const petals =
  (colours: readonly [string, string]): Ornament =>
  (paints) => {
    const random = randomNumbers(77);
    const [light, deep] = colours;
    const ribbon = points('250 420, 320 340, 420 322, 520 300, 620 236, 760 190');
    const band = (offset: number, width: number, stroke: string): Markup =>
      path(
        pathThrough(
          ribbon.map(([x, y]): Point => [x, y + offset]),
          false,
        ),
        { fill: 'none', stroke, 'stroke-width': width },
      );
    const petal = (): Markup => {
      const along = random();
      const [x, y] = [270 + along * 460, 420 - along * 210 + (random() - 0.5) * 150];
      const size = 0.5 + random() * 1.1;
      return path('M0 0C5-7 15-7 19-1C21 2 19 4 15 5C9 8 3 5 0 0Z', {
        fill: paints.gradientAcross(deep, light),
        transform: `translate(${x.toFixed(0)} ${y.toFixed(0)}) rotate(${(random() * 360).toFixed(0)}) scale(${size.toFixed(2)})`,
      });
    };
    return (
      band(
        14,
        92,
        paints.gradientBetween([280, 0], [720, 0], withOpacity(deep, 0.1), withOpacity(deep, 0.75)),
      ) +
      band(
        2,
        44,
        paints.gradientBetween([280, 0], [720, 0], withOpacity(light, 0.08), withOpacity(light, 0.6)),
      ) +
      band(-26, 1.2, withOpacity(light, 0.5)) +
      Array.from({ length: 36 }, petal).join('')
    );
  };

/** Coloured squares that become denser towards the right. */
export const pixels =
  (colours: readonly string[]): Ornament =>
  () => {
    const random = randomNumbers(5);
    const size = 11;
    const rows = colours.map(() => '');
    for (let column = 0; column < 42; column++)
      for (let row = 0; row < 20; row++) {
        const near = (column / 42) * 1.15 + (row / 20) * 0.35 - 0.42;
        if (random() > near * near * 1.7 || near < 0) continue;
        const colour = Math.min(
          Math.floor((near + (random() - 0.5) * 0.5) * colours.length),
          colours.length - 1,
        );
        rows[Math.max(colour, 0)] += `M${272 + column * size} ${196 + row * size}h10v10h-10z`;
      }
    return rows.map((d, index) => path(d, { fill: colours[index] })).join('');
  };

/**
 * Covers the shell with triangles of this size. `irregularity` says how far their corners are moved at random, as a
 * share of the size. Each triangle also gets a random height from 0 to 1.
 */
function triangleNet(
  size: number,
  irregularity: number,
  seed: number,
): { corners: [Point, Point, Point]; height: number }[] {
  const random = randomNumbers(seed);
  const [columns, rows] = [Math.ceil(500 / size) + 1, Math.ceil(260 / (size * 0.87)) + 1];
  const points = Array.from({ length: rows }, (_, row) =>
    Array.from({ length: columns }, (_, column): Point => [
      Math.round(250 + (column + (row % 2) / 2) * size + (random() - 0.5) * irregularity * size),
      Math.round(185 + row * size * 0.87 + (random() - 0.5) * irregularity * size),
    ]),
  );
  return points.slice(1).flatMap((line, row) =>
    line.slice(1).flatMap((_, column) => {
      const [a, b] = [points[row]![column]!, points[row]![column + 1]!];
      const [c, d] = [line[column]!, line[column + 1]!];
      const pair: [Point, Point, Point][] =
        row % 2
          ? [
              [a, b, d],
              [a, d, c],
            ]
          : [
              [a, b, c],
              [b, d, c],
            ];
      return pair.map((corners) => ({ corners, height: random() }));
    }),
  );
}

const triangle = (corners: readonly Point[]): string => `M${corners.map(([x, y]) => `${x} ${y}`).join('L')}Z`;

/** A cut crystal: each of its faces reflects the light differently. */
export const crystal =
  (colours: readonly string[], vein?: string): Ornament =>
  () =>
    triangleNet(58, 0.7, 21)
      .map(({ corners, height }) => {
        const place =
          Math.min(Math.max((corners[0][0] - 270) / 470 + (height - 0.5) * 0.3, 0), 0.999) *
          (colours.length - 1);
        const colour = mix(colours[Math.floor(place)]!, colours[Math.floor(place) + 1]!, place % 1);
        const fill =
          height > 0.5 ? lighter(colour, (height - 0.5) * 0.5) : darker(colour, (0.5 - height) * 0.9);
        return path(triangle(corners), { fill, stroke: vein ?? fill, 'stroke-width': vein ? 0.7 : 0.5 });
      })
      .join('');

/** Regular triangles whose colours become stronger towards the sides. */
export const mosaic =
  (colours: readonly string[]): Ornament =>
  () => {
    const areas = new Map<string, string>();
    for (const { corners, height } of triangleNet(27, 0, 9)) {
      const strength = Math.min(Math.abs(corners[0][0] - 500) / 240 + (height - 0.75) * 0.9, 0.95);
      if (strength <= 0.08) continue;
      const colour = colours[Math.floor(height * 37) % colours.length]!;
      const fill = withOpacity(colour, Math.round(strength * 10) / 10);
      areas.set(fill, (areas.get(fill) ?? '') + triangle(corners));
    }
    return Array.from(areas, ([fill, d]) => path(d, { fill })).join('');
  };

/** The lines of a playing field. */
export const court =
  (floor: string, line: string): Ornament =>
  (paints) =>
    path('M260 180H500V420H260Z', {
      fill: paints.gradientBetween([260, 0], [500, 0], floor, darker(floor, 0.3)),
    }) +
    path(
      'M500 180V420M454 312a46 46 0 1 0 92 0a46 46 0 1 0-92 0M260 236H330A76 76 0 0 1 330 388H260M740 236H670A76 76 0 0 0 670 388H740M260 274H352V350H260M740 274H648V350H740M352 274a38 38 0 0 1 0 76M648 274a38 38 0 0 0 0 76',
      { fill: 'none', stroke: line, 'stroke-width': 2.4 },
    );

/** Thin rays around the home key. */
export const rays =
  (colour: string): Ornament =>
  (paints, { home: [x, y] }) => {
    const ray = (index: number): string => {
      const angle = (index / 40) * Math.PI * 2;
      const [dx, dy] = [Math.cos(angle), Math.sin(angle)];
      const from = index % 2 ? 34 : 26;
      return `M${(x + dx * from).toFixed(1)} ${(y + dy * from).toFixed(1)}L${(x + dx * 250).toFixed(1)} ${(y + dy * 250).toFixed(1)}`;
    };
    return path(Array.from({ length: 40 }, (_, index) => ray(index)).join(''), {
      fill: 'none',
      stroke: paints.radialGradientAt(
        [x, y],
        230,
        withOpacity(colour, 0.75),
        [0.5, withOpacity(colour, 0.28)],
        [1, withOpacity(colour, 0)],
      ),
      'stroke-width': 1.1,
    });
  };

/** The inside of a controller with a clear shell: the circuit board with its tracks and chips, and the motors. */
export const machinery =
  (board: string, track: string): Ornament =>
  (paints, { shell }) => {
    const random = randomNumbers(11);
    const tracks = Array.from({ length: 36 }, () => {
      const [x, y] = [300 + Math.round(random() * 50) * 8, 212 + Math.round(random() * 22) * 8];
      const [length, turn] = [16 + Math.round(random() * 6) * 8, random() > 0.5 ? 8 : -8];
      return {
        d: `M${x} ${y}h${length}l${Math.abs(turn)} ${turn}h${length / 2}`,
        end: [x + length * 1.5 + 8, y + turn] as Point,
      };
    });
    const motor = (x: number): Markup =>
      circle([x, 440], 33, { fill: paints.gradientDown('#6f7178', '#2b2c31', '#101114') }) +
      circle([x, 440], 26, { fill: 'none', stroke: withOpacity('#ffffff', 0.22), 'stroke-width': 1.4 }) +
      circle([x, 440], 8, { fill: track });
    const chip = (x: number, y: number, width: number): Markup =>
      path(`M${x - 4} ${y + 5}h${width + 8}m0 7h-${width + 8}m0 7h${width + 8}`, {
        stroke: '#b9bcc6',
        'stroke-width': 2,
      }) + element('rect', { x, y, width, height: 24, rx: 2, fill: '#0b0b0e' });
    const wall = pathThrough(symmetric(shell));
    return (
      path('M296 222Q500 196 704 222L716 330L640 392H360L284 330Z', {
        fill: paints.gradientDown(lighter(board, 0.1), board),
      }) +
      path(tracks.map(({ d }) => d).join(''), {
        fill: 'none',
        stroke: withOpacity(track, 0.75),
        'stroke-width': 1.3,
      }) +
      tracks.map(({ end }) => circle(end, 2, { fill: track })).join('') +
      [chip(486, 334, 30), chip(316, 318, 24), chip(652, 322, 26), motor(318), motor(682)].join('') +
      path(wall, { fill: withOpacity('#c9d2e6', 0.1) }) +
      path(wall, { fill: 'none', stroke: withOpacity('#ffffff', 0.16), 'stroke-width': 15 })
    );
  };
