/** A point of a drawing. As in every SVG, `y` goes down. */
export type Point = readonly [x: number, y: number];

/** A rectangle. `x` and `y` are its upper left corner. */
export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export function boxAround(points: readonly Point[], margin = 0): Box {
  const xs = points.map(([x]) => x);
  const ys = points.map(([, y]) => y);
  const [left, top] = [Math.min(...xs) - margin, Math.min(...ys) - margin];
  const [right, bottom] = [Math.max(...xs) + margin, Math.max(...ys) + margin];
  return { x: left, y: top, width: right - left, height: bottom - top };
}

export const circlePath = ([x, y]: Point, r: number): string =>
  `M${x} ${y}m${-r} 0a${r} ${r} 0 1 1 ${2 * r} 0a${r} ${r} 0 1 1 ${-2 * r} 0Z`;

/** A bar with round ends, as SVG path data. `x` and `y` are the middle of the bar. */
export function pillPath([x, y]: Point, width: number, height: number): string {
  const radius = Math.min(width, height) / 2;
  /** A half circle, clockwise to the point that is `dx` to the right and `dy` further down. */
  const halfCircle = (dx: number, dy: number): string => `a${radius} ${radius} 0 0 1 ${dx} ${dy}`;
  const isUpright = height > width;
  if (isUpright) {
    const straightLength = height - 2 * radius;
    const start = `M${x - radius} ${y - straightLength / 2}`;
    return `${start}${halfCircle(width, 0)}v${straightLength}${halfCircle(-width, 0)}Z`;
  }
  const straightLength = width - 2 * radius;
  const start = `M${x - straightLength / 2} ${y - radius}`;
  return `${start}h${straightLength}${halfCircle(0, height)}h${-straightLength}${halfCircle(0, -height)}Z`;
}

/** Reads a list like "500 200, 580 202!". The exclamation mark stands for a corner, which is twice in the result. */
export const parsePoints = (list: string): Point[] =>
  list.split(', ').flatMap((item) => {
    const [x = 0, y = 0] = item.replace('!', '').split(' ').map(Number);
    const point: Point = [x, y];
    const isCorner = item.endsWith('!');
    return isCorner ? [point, point] : [point];
  });

/** The piece of a line between two points, as a cubic Bézier curve. */
type CurvePiece = readonly [start: Point, startHandle: Point, endHandle: Point, end: Point];

/** The index of x or y in a `Point`. */
type Axis = 0 | 1;

/** The line between a point and one of its neighbours, in one coordinate: x or y. */
interface LineToNeighbour {
  /** The distance between the two points. It's 0 if there is no line: beside a corner or an end. */
  length: number;
  /** How much the coordinate grows from the earlier to the later of the two points. */
  rise: number;
  /** How fast the coordinate grows at the neighbour. */
  neighbourSlope: number;
}

/** The slope at a point where a line begins or ends. The line isn't curved there. */
const slopeAtEnd = ({ length, rise, neighbourSlope }: LineToNeighbour): number =>
  (1.5 * rise) / length - neighbourSlope / 2;

/** The slope at which a line is equally curved right before and right after a point, as in a cubic spline. */
function smoothSlope(before: LineToNeighbour, after: LineToNeighbour): number {
  if (!before.length && !after.length) return 0;
  if (!before.length) return slopeAtEnd(after);
  if (!after.length) return slopeAtEnd(before);
  // The nearer neighbour has more influence.
  const influenceOfBefore = after.length / (before.length + after.length);
  return influenceOfBefore * slopeAtEnd(before) + (1 - influenceOfBefore) * slopeAtEnd(after);
}

/** How often `slopesAt` repeats its calculation. More repetitions would make no visible difference. */
const ITERATIONS = 24;

/**
 * How fast a coordinate grows at each point of a smooth line. `distances` are those from each point to the next one,
 * where the first point follows the last one. The line is interrupted where a distance is 0.
 */
function slopesAt(points: readonly Point[], distances: readonly number[], axis: Axis): number[] {
  const nextOf = (index: number): number => (index + 1) % points.length;
  /** The lines from each point to the next one. */
  const lines = points.map((point, index) => ({
    length: distances[index]!,
    rise: points[nextOf(index)]![axis] - point[axis],
  }));
  const slopes = points.map(() => 0);
  // Each slope depends on those of both neighbours. Repeating the calculation brings all of them close to the solution.
  for (let iteration = 0; iteration < ITERATIONS; iteration++)
    for (const index of points.keys()) {
      const before = { ...lines.at(index - 1)!, neighbourSlope: slopes.at(index - 1)! };
      const after = { ...lines[index]!, neighbourSlope: slopes[nextOf(index)]! };
      slopes[index] = smoothSlope(before, after);
    }
  return slopes;
}

/** A smooth line, as a Bézier curve from each point to the next one. Points that are listed twice are corners. */
function smoothLine(points: readonly Point[], isClosed: boolean): CurvePiece[] {
  const nextOf = (index: number): number => (index + 1) % points.length;
  /** The distance from each point to the next one. 0 at the end of the line, and at corners, which are double. */
  const distances = points.map(([x, y], index) => {
    const isEndOfLine = !isClosed && index === points.length - 1;
    if (isEndOfLine) return 0;
    const [nextX, nextY] = points[nextOf(index)]!;
    return Math.hypot(nextX - x, nextY - y);
  });
  const slopesX = slopesAt(points, distances, 0);
  const slopesY = slopesAt(points, distances, 1);
  /** The point that is reached by going straight on from a point of the line, or back if `distance` is negative. */
  const straightOn = (index: number, distance: number): Point => {
    const [x, y] = points[index]!;
    return [x + slopesX[index]! * distance, y + slopesY[index]! * distance];
  };
  return distances.flatMap((distance, index): CurvePiece[] => {
    if (!distance) return [];
    const next = nextOf(index);
    // A Bézier curve keeps the slopes at its ends if its handles are a third of the distance away from them.
    const handleDistance = distance / 3;
    const startHandle = straightOn(index, handleDistance);
    const endHandle = straightOn(next, -handleDistance);
    return [[points[index]!, startHandle, endHandle, points[next]!]];
  });
}

const pointText = (point: Point): string => point.map((value) => Math.round(value * 10) / 10).join(' ');

/** The path data of a smooth line through the points. Points that are listed twice are corners. */
export function pathThrough(points: readonly Point[], { isClosed = true } = {}): string {
  const start = `M${pointText(points[0]!)}`;
  const curves = smoothLine(points, isClosed).map(
    ([, ...handlesAndEnd]) => `C${handlesAndEnd.map(pointText).join(' ')}`,
  );
  return [start, ...curves, isClosed ? 'Z' : ''].join('');
}

/** A point on a curve. `t` goes from 0 at the start of the curve to 1 at its end. */
function pointOnCurve([start, startHandle, endHandle, end]: CurvePiece, t: number): Point {
  const u = 1 - t;
  const valueOn = (axis: Axis): number =>
    u ** 3 * start[axis] +
    3 * u * u * t * startHandle[axis] +
    3 * u * t * t * endHandle[axis] +
    t ** 3 * end[axis];
  return [valueOn(0), valueOn(1)];
}

/** Points along the smooth closed line through the given ones: `countPerPiece` for each piece between two of these. */
export function pointsAlong(points: readonly Point[], countPerPiece: number): Point[] {
  const shares = Array.from({ length: countPerPiece }, (_, index) => index / countPerPiece);
  return smoothLine(points, true).flatMap((piece) => shares.map((share) => pointOnCurve(piece, share)));
}

/** The x coordinate of the middle of all drawings. */
export const MIDDLE = 500;

/** The mirror image of the points, in reverse order: appended to the given points, it continues the outline. */
export const mirrored = (points: readonly Point[]): Point[] =>
  points.map(([x, y]): Point => [2 * MIDDLE - x, y]).reverse();

/** The whole outline of a symmetric shape. `half` is its right half, which begins and ends in the middle. */
export const symmetric = (half: readonly Point[]): Point[] => [...half, ...mirrored(half).slice(1, -1)];
