import type { Point } from '../../../ui/widgets/pictures/outline.ts';

/** Leaves out the points that hardly bend a line. */
export function simplify(line: readonly Point[], tolerance: number): Point[] {
  const [first, last] = [line[0] as Point, line.at(-1) as Point];
  const [dx, dy] = [last[0] - first[0], last[1] - first[1]];
  const length = Math.hypot(dx, dy);
  let [furthest, split] = [0, 0];
  line.forEach(([x, y], index) => {
    const [awayX, awayY] = [x - first[0], y - first[1]];
    const away = length ? Math.abs(awayX * dy - awayY * dx) / length : Math.hypot(awayX, awayY);
    if (away > furthest) [furthest, split] = [away, index];
  });
  if (furthest <= tolerance) return [first, last];
  const [before, after] = [line.slice(0, split + 1), line.slice(split)];
  return [...simplify(before, tolerance).slice(0, -1), ...simplify(after, tolerance)];
}

/** The four sides of a cell: the corner where each starts, and the way from there to the next corner. */
const sides = [
  [0, 0, 1, 0],
  [1, 0, 0, 1],
  [1, 1, -1, 0],
  [0, 1, 0, -1],
] as const;

/**
 * The closed lines round everything above a level. The field is a list of rows and must be low all along its
 * border; points are counted in columns and rows.
 */
export function contours(field: readonly Float64Array[], level: number): Point[][] {
  const columns = field[0]!.length;
  /** By the edge of the grid where a piece of line starts: that point, and the edge where the piece ends. */
  const pieces = new Map<number, { from: Point; to: number }>();
  for (let row = 0; row < field.length - 1; row++) {
    const [upper, lower] = [field[row]!, field[row + 1]!];
    for (let column = 0; column < columns - 1; column++) {
      const corners = [upper[column]!, upper[column + 1]!, lower[column + 1]!, lower[column]!];
      const isHigh = corners[0]! > level;
      if (corners.every((value) => value > level === isHigh)) continue;
      const edge = 2 * (row * columns + column);
      const edges = [edge, edge + 3, edge + 2 * columns, edge + 1];
      const crossed = [0, 1, 2, 3].filter(
        (side) => corners[side]! > level !== corners[(side + 1) % 4]! > level,
      );
      for (let index = 0; index < crossed.length; index += 2) {
        const [one, other] = [crossed[index]!, crossed[index + 1]!];
        const [start, end] = corners[one]! > level ? [one, other] : [other, one];
        const [high, low] = [corners[start]!, corners[(start + 1) % 4]!];
        const along = (high - level) / (high - low);
        const [x, y, dx, dy] = sides[start]!;
        pieces.set(edges[start]!, { from: [column + x + dx * along, row + y + dy * along], to: edges[end]! });
      }
    }
  }
  const loops: Point[][] = [];
  for (const first of pieces.keys()) {
    const loop: Point[] = [];
    let edge = first;
    for (let piece = pieces.get(edge); piece; piece = pieces.get(edge)) {
      loop.push(piece.from);
      pieces.delete(edge);
      edge = piece.to;
    }
    loops.push(loop);
  }
  return loops;
}
