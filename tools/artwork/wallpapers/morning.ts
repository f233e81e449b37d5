import { smoothStep } from '../kit/forms.ts';
import { blend, chance, dimmed, light, noise, ramp, sum, type Scene } from '../kit/painting.ts';
import { glow } from './sky.ts';

const skyAt = ramp([0, '#3f7fd8'], [45, '#8fc3f2'], [85, '#ffe2c4'], [120, '#ffb59c']);
const [lit, shaded, haze] = [light('#fff6ea'), light('#8f8fd0'), light('#ffc7b4')];

/** From the farthest row of clouds to the nearest. */
const rows = [0, 1, 2, 3, 4].map((row) => ({
  size: 11 + 7 * row,
  base: 88 + 18 * row,
  seed: 3 + 5 * row,
  distance: 0.55 - 0.13 * row,
}));

/** How deep a point lies in a row of round clouds. */
function depthIn({ size, base, seed }: (typeof rows)[number], x: number, y: number): number {
  const first = Math.floor(x / size) - 2;
  const depths = [0, 1, 2, 3, 4].map((next) => {
    const r = size * (0.5 + 0.9 * chance(first + next, seed) ** 2);
    const middle = (first + next + 0.2 + 0.6 * chance(first + next, seed + 1)) * size;
    return r - Math.hypot(x - middle, y - base - 0.25 * r);
  });
  return Math.max(y - base, ...depths);
}

/** The sun above the clouds. */
export const morning: Scene = (x, y) => {
  const distance = Math.hypot(x - 92, y - 58);
  const sun = 0.9 * smoothStep(15, 13.5, distance) + 0.4 * glow(Math.max(distance - 14, 0), 20);
  return rows.reduce(
    (behind, row) => {
      const depth = depthIn(row, x, y);
      if (depth <= 0) return behind;
      const cloud = blend(lit, shaded, (depth - 1) / (1.1 * row.size) + 0.12 * noise(x / 6, y / 6));
      return blend(behind, blend(cloud, haze, row.distance), smoothStep(0, 1.6, depth));
    },
    sum(skyAt(y), dimmed(light('#ffd9a0'), sun)),
  );
};
