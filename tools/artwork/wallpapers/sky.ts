import { smoothFall } from '../kit/relief.ts';
import { randomAt } from '../kit/painting.ts';

/** Returns the strength of a glow: 1 at its source, and about a third at a distance of `reach`. */
export const glow = (distance: number, reach: number): number => Math.exp(-Math.abs(distance) / reach);

/** Returns the brightness of the stars at a point. `density` is the share of the sky's cells that have a star. */
export function stars(x: number, y: number, density: number): number {
  const cellSize = 9;
  const [column, row] = [Math.floor(x / cellSize), Math.floor(y / cellSize)];
  const hasStar = randomAt(column, row) <= density;
  if (!hasStar) return 0;
  // The added numbers only choose further random numbers for the same cell.
  const [fromLeft, fromTop] = [randomAt(row, column + 5), randomAt(column + 9, row + 2)];
  const strength = 0.3 + randomAt(column + 3, row + 7);
  // The star isn't near the edges of its cell, where more of its glow would be cut off.
  const starX = (column + 0.2 + 0.6 * fromLeft) * cellSize;
  const starY = (row + 0.2 + 0.6 * fromTop) * cellSize;
  const distance = Math.hypot(x - starX, y - starY);
  const core = smoothFall(0.3, 0.9, distance);
  return strength * (1.2 * core + 0.25 * glow(distance, 1.2));
}
