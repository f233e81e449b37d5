import { smoothStep } from '../kit/relief.ts';
import { randomAt } from '../kit/painting.ts';

/** The strength of a glow at a distance from its source. It's 1 there, and fades within about `reach`. */
export const glow = (distance: number, reach: number): number => Math.exp(-Math.abs(distance) / reach);

/**
 * The brightness of stars at a point. The sky is divided into cells; `density` is the share of them that have a star.
 */
export function stars(x: number, y: number, density: number): number {
  const size = 9;
  const [column, row] = [Math.floor(x / size), Math.floor(y / size)];
  if (randomAt(column, row) > density) return 0;
  const starPosition = [randomAt(row, column + 5), randomAt(column + 9, row + 2)].map(
    (share) => (0.2 + 0.6 * share) * size,
  );
  const distance = Math.hypot(x - column * size - starPosition[0]!, y - row * size - starPosition[1]!);
  const strength = 0.3 + randomAt(column + 3, row + 7);
  return strength * (1.2 * smoothStep(0.9, 0.3, distance) + 0.25 * glow(distance, 1.2));
}
