import { smoothStep } from '../kit/forms.ts';
import { chance } from '../kit/painting.ts';

/** Brightest on its line or point, and weaker with the distance. */
export const glow = (distance: number, reach: number): number => Math.exp(-Math.abs(distance) / reach);

/** How bright a star is there; one in each cell that has one. */
export function stars(x: number, y: number, density: number): number {
  const size = 9;
  const [column, row] = [Math.floor(x / size), Math.floor(y / size)];
  if (chance(column, row) > density) return 0;
  const at = [chance(row, column + 5), chance(column + 9, row + 2)].map(
    (share) => (0.2 + 0.6 * share) * size,
  );
  const distance = Math.hypot(x - column * size - at[0]!, y - row * size - at[1]!);
  const strength = 0.3 + chance(column + 3, row + 7);
  return strength * (1.2 * smoothStep(0.9, 0.3, distance) + 0.25 * glow(distance, 1.2));
}
