import { smoothStep } from '../kit/relief.ts';
import {
  blend,
  clouds,
  dimmed,
  light,
  noise,
  ramp,
  addLights,
  type Light,
  type Scene,
} from '../kit/painting.ts';
import { glow, stars } from './sky.ts';

/** The height at which the lake begins. All heights count from the top of the picture. */
const shore = 116;
const skyAt = ramp([0, '#030a20'], [70, '#08264a'], [shore, '#1a5a74']);
const violet = light('#8a4bff');

/** A band of northern light: rays that rise from a winding line. `base` is the average height of that line. */
function curtain(x: number, y: number, colour: string, base: number, seed: number): Light {
  const heightAboveLine = base + 17 * Math.sin(x / 43 + seed) + 9 * Math.sin(x / 17 + 2 * seed) - y;
  const rays = 0.45 + 0.75 * noise(x / 3.2 + 9 * seed, seed) * (0.5 + noise(x / 15, seed + 3));
  const fadeAtEnds = 0.35 + 0.65 * smoothStep(0, 50, x) * smoothStep(330, 260, x);
  const strength = glow(heightAboveLine, heightAboveLine < 0 ? 2.2 : 26 + 16 * noise(x / 20, seed));
  return dimmed(blend(light(colour), violet, heightAboveLine / 62), strength * rays * fadeAtEnds);
}

/** Everything above the lake: trees, hills and the sky. */
function landAndSky(x: number, y: number): Light {
  const hills = shore - 1 - 26 * clouds(x / 52, 1);
  const forest = shore - 30 * Math.max(0, clouds(x / 38, 7) - 0.36) * (1 + Math.abs(x - 160) / 100);
  const treetops = forest - 5 * Math.abs(((x / 5) % 1) - 0.5) * (0.6 + noise(x / 5, 2));
  if (y > treetops) return light('#020812');
  if (y > hills) return blend(light('#0b2c44'), light('#123f55'), (y - hills) / 20);
  return addLights(
    skyAt(y),
    curtain(x, y, '#3dffae', 92, 1),
    dimmed(curtain(x, y, '#38c6ff', 62, 2.6), 0.7),
    dimmed(light('#ffffff'), stars(x, y, 0.25) * smoothStep(70, 30, y)),
  );
}

/** Northern lights over a lake. */
export const aurora: Scene = (x, y) => {
  const depth = y - shore;
  if (depth < 0) return landAndSky(x, y);
  const ripple = 3.2 * (noise(x / 22, y / 1.5) - 0.5) * (1 + depth / 9);
  const mirrored = dimmed(landAndSky(x + ripple, shore - 1.7 * depth), 0.62);
  return addLights(mirrored, dimmed(light('#2a86a0'), 0.3 * glow(depth, 2)));
};
