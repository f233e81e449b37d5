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
  const [across, down] = [width - 2 * r, height - 2 * r];
  const end = (dx: number, dy: number): string => `a${r} ${r} 0 0 1 ${dx} ${dy}`;
  return down > 0
    ? `M${x - r} ${y - down / 2}${end(width, 0)}v${down}${end(-width, 0)}Z`
    : `M${x - across / 2} ${y - r}h${across}${end(0, height)}h${-across}${end(0, -height)}Z`;
};

/** Reads a list like "500 200, 580 202!"; an exclamation mark makes a corner. */
export const points = (list: string): Point[] =>
  list.split(', ').flatMap((place) => {
    const [x = 0, y = 0] = place.replace('!', '').split(' ').map(Number);
    return place.endsWith('!') ? [[x, y] as const, [x, y] as const] : [[x, y] as const];
  });

/** Two handles and the end of a cubic curve that starts where the last one ended. */
type Bend = readonly [Point, Point, Point];

const rounds = 24;

/** How fast a line with an even bend passes each of its points, along one axis. */
function speeds(points: readonly Point[], gaps: readonly number[], axis: 0 | 1): number[] {
  const count = points.length;
  const speed = new Array<number>(count).fill(0);
  const step = (from: number): number => points[(from + 1) % count]![axis] - points[from]![axis];
  // Each point depends on its neighbours; a few rounds settle it.
  for (let round = 0; round < rounds; round++)
    for (let index = 0; index < count; index++) {
      const [last, next] = [(index + count - 1) % count, (index + 1) % count];
      const [back, ahead] = [gaps[last]!, gaps[index]!];
      if (back && ahead) {
        const pull = (3 * back * step(index)) / ahead + (3 * ahead * step(last)) / back;
        speed[index] = (pull - ahead * speed[last]! - back * speed[next]!) / (2 * (back + ahead));
      } else if (ahead) speed[index] = (1.5 * step(index)) / ahead - speed[next]! / 2;
      else if (back) speed[index] = (1.5 * step(last)) / back - speed[last]! / 2;
    }
  return speed;
}

/** A smooth line through points. A closed one returns to the first; a point given twice is a corner. */
function bendsThrough(points: readonly Point[], isClosed: boolean): Bend[] {
  const gaps = points.map(([x, y], index) => {
    const [toX, toY] = points[(index + 1) % points.length]!;
    return index < points.length - 1 || isClosed ? Math.hypot(toX - x, toY - y) : 0;
  });
  const [speedX, speedY] = [speeds(points, gaps, 0), speeds(points, gaps, 1)];
  const handle = (index: number, reach: number): Point => [
    points[index]![0] + (speedX[index]! * reach) / 3,
    points[index]![1] + (speedY[index]! * reach) / 3,
  ];
  return gaps.flatMap((gap, index) => {
    const next = (index + 1) % points.length;
    return gap ? [[handle(index, gap), handle(next, -gap), points[next]!] as const] : [];
  });
}

const text = (point: Point): string => point.map((value) => Math.round(value * 10) / 10).join(' ');

/** The line as path data. */
export const pathThrough = (points: readonly Point[], isClosed = true): string =>
  `M${text(points[0]!)}` +
  bendsThrough(points, isClosed)
    .map((bend) => `C${bend.map(text).join(' ')}`)
    .join('') +
  (isClosed ? 'Z' : '');

/** Points close together on the closed line. */
export function pointsAlong(points: readonly Point[], parts: number): Point[] {
  let from = points[0]!;
  return bendsThrough(points, true).flatMap(([a, b, to]) => {
    const start = from;
    from = to;
    return Array.from({ length: parts }, (_, part): Point => {
      const [t, u] = [part / parts, 1 - part / parts];
      const at = (axis: 0 | 1): number =>
        u ** 3 * start[axis] + 3 * u * u * t * a[axis] + 3 * u * t * t * b[axis] + t ** 3 * to[axis];
      return [at(0), at(1)];
    });
  });
}

const middle = 500;

export const mirrored = (points: readonly Point[]): Point[] =>
  points.map(([x, y]): Point => [2 * middle - x, y]).reverse();

/** A whole outline from its right half, whose ends lie on the middle line. */
export const symmetric = (half: readonly Point[]): Point[] => [...half, ...mirrored(half).slice(1, -1)];
