import { smoothFall, smoothRise } from '../kit/relief.ts';
import { blend, randomAt, lightOf, noise, gradient, addLights, type Scene } from '../kit/painting.ts';
import { glow } from './sky.ts';

const skyColourAt = gradient([0, '#3f7fd8'], [45, '#8fc3f2'], [85, '#ffe2c4'], [120, '#ffb59c']);
const [lit, shaded, haze] = [lightOf('#fff6ea'), lightOf('#8f8fd0'), lightOf('#ffc7b4')];

interface Row {
  /** The distance from one cloud to the next. */
  spacing: number;
  /** Below this y, there are no gaps between the clouds. */
  baseY: number;
  seed: number;
  haziness: number;
}

/** Nearer rows lie lower in the picture, and have larger clouds and less haze. */
const rowsFromFarthest = [0, 1, 2, 3, 4].map((index): Row => ({
  spacing: 11 + 7 * index,
  baseY: 88 + 18 * index,
  seed: 3 + 5 * index,
  haziness: 0.55 - 0.13 * index,
}));

/** Returns how deep a point lies inside a row of clouds. Above the clouds, the depth is negative. */
function depthInClouds({ spacing, baseY, seed }: Row, x: number, y: number): number {
  /** Returns how deep the point lies inside a cloud, which is a circle with a random radius and place. */
  const depthInCloud = (cloudNumber: number): number => {
    const radius = spacing * (0.5 + 0.9 * randomAt(cloudNumber, seed) ** 2);
    const middleX = (cloudNumber + 0.2 + 0.6 * randomAt(cloudNumber, seed + 1)) * spacing;
    const middleY = baseY + 0.25 * radius;
    return radius - Math.hypot(x - middleX, y - middleY);
  };
  const cloudNumberAtPoint = Math.floor(x / spacing);
  // Clouds overlap, so up to two neighbours on each side can also reach the point.
  const depths = [-2, -1, 0, 1, 2].map((offset) => depthInCloud(cloudNumberAtPoint + offset));
  const depthBelowBase = y - baseY;
  return Math.max(depthBelowBase, ...depths);
}

/** The morning sun above the clouds. */
export const morning: Scene = (x, y) => {
  const fromSun = Math.hypot(x - 92, y - 58);
  const sun = 0.9 * smoothFall(13.5, 15, fromSun) + 0.4 * glow(Math.max(fromSun - 14, 0), 20);
  let result = addLights(skyColourAt(y), lightOf('#ffd9a0', sun));
  // Each row covers the ones behind it.
  for (const row of rowsFromFarthest) {
    const depth = depthInClouds(row, x, y);
    if (depth <= 0) continue;
    const shadow = (depth - 1) / (1.1 * row.spacing) + 0.12 * noise(x / 6, y / 6);
    const cloud = blend(blend(lit, shaded, shadow), haze, row.haziness);
    const softEdge = smoothRise(0, 1.6, depth);
    result = blend(result, cloud, softEdge);
  }
  return result;
};
