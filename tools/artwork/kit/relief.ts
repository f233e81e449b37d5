import { pointsAlong, symmetric, type Point } from '../../../ui/widgets/pictures/outline.ts';
import { contours, simplify } from './contours.ts';

/** A rise of the surface, or with a negative height a dip. It is there on both sides of the middle line. */
interface Swelling {
  at: Point;
  size: Point;
  height: number;
}

/** A solid body, seen from the front. */
export interface Form {
  /** The right half of its outline, whose ends lie on the middle line. */
  half: readonly Point[];
  /** How far in from the outline the surface still bends, and by how much it rises there. */
  edge: number;
  depth: number;
  swellings: readonly Swelling[];
}

/** How a surface answers the light. */
export interface Finish {
  /** Strength of the shadows, and of the lamp's reflection. */
  shade: number;
  shine: number;
  /** Width of the reflection's border: small on polished surfaces. */
  blur: number;
}

/** An area that is a step brighter or darker than what lies around it, as path data in half units. */
export interface Tone {
  isLit: boolean;
  opacity: number;
  path: string;
}

/** The grid over the right half of the plane, from the middle line outwards. */
const step = 4;
const middle = 500;
const top = 172;
const [columns, rows] = [64, 86];

const tones = 14;
const strongest = 0.85;

/** How deep a point lies inside the outline. */
function depthIn(line: readonly Point[], x: number, y: number): number {
  let nearest = Infinity;
  let isInside = false;
  for (let index = 1; index < line.length; index++) {
    const [ax, ay] = line[index - 1]!;
    const [bx, by] = line[index]!;
    const [dx, dy] = [bx - ax, by - ay];
    const along = Math.min(Math.max(((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy || 1), 0), 1);
    nearest = Math.min(nearest, (x - ax - along * dx) ** 2 + (y - ay - along * dy) ** 2);
    if (ay > y !== by > y && x < ax + (dx * (y - ay)) / dy) isInside = !isInside;
  }
  return Math.sqrt(nearest) * (isInside ? 1 : -1);
}

const smoothStep = (from: number, to: number, value: number): number => {
  const t = Math.min(Math.max((value - from) / (to - from), 0), 1);
  return t * t * (3 - 2 * t);
};

/** A wide lamp hangs above and a little in front; what faces away still gets some light from around. */
function brightness(x: number, y: number, z: number, { shade, shine, blur }: Finish): number {
  const turn = 0.88 * z - 0.47 * y - 0.88;
  const [mirrorX, mirrorY] = [2 * z * x, 2 * z * y];
  const lamp =
    smoothStep(-0.3 + blur, -0.3 - blur, mirrorY) *
    smoothStep(-0.86 - blur, -0.86 + blur, mirrorY) *
    smoothStep(0.75 + blur, 0.75 - blur, Math.abs(mirrorX));
  return turn * (turn < 0 ? shade : 0.5) + shine * lamp + 0.5 * (1 - z) ** 3;
}

/** How the surface leans at each point of the grid. */
function slopesOf({ half, edge, depth, swellings }: Form): (readonly [x: number, y: number])[][] {
  const line = pointsAlong(symmetric(half), 5).filter(([x]) => x >= middle);
  const rise = (inside: number): number =>
    inside < 0
      ? (2.4 * depth * inside) / edge
      : depth * (1 - (1 - Math.min(inside / edge, 1)) ** 2.4) ** 0.75;
  const heights = Array.from({ length: rows }, (_, row) =>
    Float64Array.from({ length: columns }, (_, column) => {
      const [x, y] = [middle + column * step, top + row * step];
      return swellings.reduce(
        (sum, { at, size, height }) =>
          sum + height * Math.exp(-(((x - at[0]) / size[0]) ** 2) - ((y - at[1]) / size[1]) ** 2),
        rise(depthIn(line, x, y)),
      );
    }),
  );
  const at = (row: number, column: number): number =>
    heights[Math.min(Math.max(row, 0), rows - 1)]![Math.min(Math.abs(column), columns - 1)]!;
  return heights.map((line, row) =>
    Array.from(line, (_, column) => [
      (at(row, column - 1) - at(row, column + 1)) / (2 * step),
      (at(row - 1, column) - at(row + 1, column)) / (2 * step),
    ]),
  );
}

/** Light and shadow on a form, to lay over its colour. */
export function tonesOf(form: Form, finish: Finish): Tone[] {
  const field = slopesOf(form).map((line) =>
    line.map(([x, y]) => {
      const length = Math.hypot(x, y, 1);
      return brightness(x / length, y / length, 1 / length, finish);
    }),
  );
  const border = new Float64Array(2 * columns + 1).fill(-9);
  // Closer together where it is faint, since that is where a step would show.
  const level = (tone: number): number => strongest * (tone / tones) ** 1.5;
  return [true, false].flatMap((isLit) => {
    const whole = field.map((line) =>
      border.map((low, column) => {
        const value = line[Math.abs(column - columns)];
        return value === undefined ? low : isLit ? value : -value;
      }),
    );
    return Array.from({ length: tones }, (_, tone): Tone => ({
      isLit,
      opacity: level(tone + 1) - level(tone),
      path: contours([border, ...whole, border], level(tone + 0.5))
        .map(pathOf)
        .join(''),
    })).filter(({ path }) => path);
  });
}

/** Relative and in whole numbers, which is short. */
function pathOf(loop: readonly Point[]): string {
  const points = simplify([...loop, loop[0]!], 0.1).map(([column, row]): Point => [
    Math.round(2 * (middle + (column - columns) * step)),
    Math.round(2 * (top + (row - 1) * step)),
  ]);
  const moves = points.slice(0, -1).map(([x, y], index) => {
    const [fromX, fromY] = points[index - 1] ?? [0, 0];
    return `${index ? 'l' : 'M'}${x - fromX} ${y - fromY}`;
  });
  return `${moves.join('')}z`.replaceAll(' -', '-');
}
