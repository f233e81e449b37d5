export type Point = readonly [x: number, y: number];

export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export const boxAround = (points: readonly Point[], margin = 0): Box => {
  const [xs, ys] = [points.map(([x]) => x), points.map(([, y]) => y)];
  const [x, y] = [Math.min(...xs) - margin, Math.min(...ys) - margin];
  return { x, y, width: Math.max(...xs) + margin - x, height: Math.max(...ys) + margin - y };
};

export const circlePath = ([x, y]: Point, r: number): string =>
  `M${x} ${y}m${-r} 0a${r} ${r} 0 1 1 ${2 * r} 0a${r} ${r} 0 1 1 ${-2 * r} 0Z`;

/** A bar with round ends, placed by its middle. */
export const pillPath = ([x, y]: Point, width: number, height: number): string => {
  const r = Math.min(width, height) / 2;
  const [straightWidth, straightHeight] = [width - 2 * r, height - 2 * r];
  const roundEnd = (dx: number, dy: number): string => `a${r} ${r} 0 0 1 ${dx} ${dy}`;
  const isUpright = straightHeight > 0;
  return isUpright
    ? `M${x - r} ${y - straightHeight / 2}${roundEnd(width, 0)}v${straightHeight}${roundEnd(-width, 0)}Z`
    : `M${x - straightWidth / 2} ${y - r}h${straightWidth}${roundEnd(0, height)}h${-straightWidth}${roundEnd(0, -height)}Z`;
};

/** Reads a list like "500 200, 580 202!". A point with an exclamation mark becomes a corner: it is listed twice. */
export const points = (list: string): Point[] =>
  list.split(', ').flatMap((item) => {
    const [x = 0, y = 0] = item.replace('!', '').split(' ').map(Number);
    return item.endsWith('!') ? [[x, y] as const, [x, y] as const] : [[x, y] as const];
  });

/** A piece of a cubic Bézier curve: two handles and its end. It starts at the end of the piece before. */
type CurvePiece = readonly [Point, Point, Point];

const ITERATIONS = 24;

/**
 * The slopes of a smooth line at its points, along one axis. They are those of a cubic spline, whose curvature doesn't
 * jump at any point. `gaps` are the distances from each point to the next, or 0 where the line is interrupted by a
 * corner or an end.
 */
function slopesAt(points: readonly Point[], gaps: readonly number[], axis: 0 | 1): number[] {
  const count = points.length;
  const slopes = new Array<number>(count).fill(0);
  const stepFrom = (index: number): number => points[(index + 1) % count]![axis] - points[index]![axis];
  // Each slope depends on those of the neighbours. Repeating the calculation brings all of them close to the solution.
  for (let iteration = 0; iteration < ITERATIONS; iteration++)
    for (let index = 0; index < count; index++) {
      const [last, next] = [(index + count - 1) % count, (index + 1) % count];
      const [gapBefore, gapAfter] = [gaps[last]!, gaps[index]!];
      if (gapBefore && gapAfter) {
        const pull =
          (3 * gapBefore * stepFrom(index)) / gapAfter + (3 * gapAfter * stepFrom(last)) / gapBefore;
        slopes[index] =
          (pull - gapAfter * slopes[last]! - gapBefore * slopes[next]!) / (2 * (gapBefore + gapAfter));
      } else if (gapAfter) slopes[index] = (1.5 * stepFrom(index)) / gapAfter - slopes[next]! / 2;
      else if (gapBefore) slopes[index] = (1.5 * stepFrom(last)) / gapBefore - slopes[last]! / 2;
    }
  return slopes;
}

/** The pieces of a smooth line through points. A closed line returns to the first. Points listed twice are corners. */
function smoothLine(points: readonly Point[], isClosed: boolean): CurvePiece[] {
  const gaps = points.map(([x, y], index) => {
    const [toX, toY] = points[(index + 1) % points.length]!;
    return index < points.length - 1 || isClosed ? Math.hypot(toX - x, toY - y) : 0;
  });
  const [slopesX, slopesY] = [slopesAt(points, gaps, 0), slopesAt(points, gaps, 1)];
  const handle = (index: number, reach: number): Point => [
    points[index]![0] + (slopesX[index]! * reach) / 3,
    points[index]![1] + (slopesY[index]! * reach) / 3,
  ];
  return gaps.flatMap((gap, index) => {
    const next = (index + 1) % points.length;
    return gap ? [[handle(index, gap), handle(next, -gap), points[next]!] as const] : [];
  });
}

const pointText = (point: Point): string => point.map((value) => Math.round(value * 10) / 10).join(' ');

/** Path data of a smooth line through points. */
export const pathThrough = (points: readonly Point[], isClosed = true): string =>
  `M${pointText(points[0]!)}` +
  smoothLine(points, isClosed)
    .map((piece) => `C${piece.map(pointText).join(' ')}`)
    .join('') +
  (isClosed ? 'Z' : '');

/** Many points on the closed smooth line through these points: so many for each of its pieces. */
export function pointsAlong(points: readonly Point[], countPerPiece: number): Point[] {
  let lastEnd = points[0]!;
  return smoothLine(points, true).flatMap(([firstHandle, secondHandle, end]) => {
    const start = lastEnd;
    lastEnd = end;
    return Array.from({ length: countPerPiece }, (_, index): Point => {
      const [t, u] = [index / countPerPiece, 1 - index / countPerPiece];
      const valueOn = (axis: 0 | 1): number =>
        u ** 3 * start[axis] +
        3 * u * u * t * firstHandle[axis] +
        3 * u * t * t * secondHandle[axis] +
        t ** 3 * end[axis];
      return [valueOn(0), valueOn(1)];
    });
  });
}

/** The x of the middle line of all drawings. */
const MIDDLE = 500;

/** The points on the other side of the middle line. They are reversed, so that both halves join to one outline. */
export const mirrored = (points: readonly Point[]): Point[] =>
  points.map(([x, y]): Point => [2 * MIDDLE - x, y]).reverse();

/** A whole outline, given its right half. The ends of that half lie on the middle line. */
export const symmetric = (half: readonly Point[]): Point[] => [...half, ...mirrored(half).slice(1, -1)];
