import { smoothStep } from '../kit/relief.ts';
import { blend, randomAt, dimmed, light, noise, ramp, addLights, type Scene } from '../kit/painting.ts';
import { glow } from './sky.ts';

const skyAt = ramp([0, '#3f7fd8'], [45, '#8fc3f2'], [85, '#ffe2c4'], [120, '#ffb59c']);
const [lit, shaded, haze] = [light('#fff6ea'), light('#8f8fd0'), light('#ffc7b4')];

/** The rows of clouds, from the farthest to the nearest. */
const rows = [0, 1, 2, 3, 4].map((row) => ({
  size: 11 + 7 * row,
  base: 88 + 18 * row,
  seed: 3 + 5 * row,
  haziness: 0.55 - 0.13 * row,
}));

/** How deep a point lies inside a row of round clouds. Above the clouds, it is negative. */
function depthIn({ size, base, seed }: (typeof rows)[number], x: number, y: number): number {
  const firstCloud = Math.floor(x / size) - 2;
  const depths = [0, 1, 2, 3, 4].map((index) => {
    const cloud = firstCloud + index;
    const r = size * (0.5 + 0.9 * randomAt(cloud, seed) ** 2);
    const middle = (cloud + 0.2 + 0.6 * randomAt(cloud, seed + 1)) * size;
    return r - Math.hypot(x - middle, y - base - 0.25 * r);
  });
  return Math.max(y - base, ...depths);
}

/** The morning sun above the clouds. */
export const morning: Scene = (x, y) => {
  const haziness = Math.hypot(x - 92, y - 58);
  const sun = 0.9 * smoothStep(15, 13.5, haziness) + 0.4 * glow(Math.max(haziness - 14, 0), 20);
  return rows.reduce(
    (behind, row) => {
      const depth = depthIn(row, x, y);
      if (depth <= 0) return behind;
      const cloud = blend(lit, shaded, (depth - 1) / (1.1 * row.size) + 0.12 * noise(x / 6, y / 6));
      return blend(behind, blend(cloud, haze, row.haziness), smoothStep(0, 1.6, depth));
    },
    addLights(skyAt(y), dimmed(light('#ffd9a0'), sun)),
  );
};
