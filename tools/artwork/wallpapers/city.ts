import { smoothStep } from '../kit/relief.ts';
import {
  blend,
  randomAt,
  dimmed,
  light,
  noise,
  ramp,
  addLights,
  type Light,
  type Scene,
} from '../kit/painting.ts';
import { glow } from './sky.ts';

/** The height at which the street begins, from the top of the picture. */
const streetTop = 122;
const skyAt = ramp([0, '#070418'], [60, '#24104e'], [streetTop, '#c2327f']);
const [pink, cyan, warm] = [light('#ff4fb0'), light('#3fe0ff'), light('#ffd089')];

/** The rows of houses, from the farthest to the nearest. `litShare` is the share of windows with light. */
const rows = [
  { width: 15, lowest: 34, highest: 78, wall: light('#3b1a63'), litShare: 0.25, seed: 2 },
  { width: 21, lowest: 18, highest: 66, wall: light('#1b0d3b'), litShare: 0.4, seed: 5 },
  { width: 29, lowest: 8, highest: 50, wall: light('#0a0519'), litShare: 0.5, seed: 11 },
];

/** The light of a row of houses at a point, or undefined above the roofs. */
function houseAt(row: (typeof rows)[number], x: number, y: number): Light | undefined {
  const { width, lowest, highest, wall, litShare, seed } = row;
  const houseNumber = Math.floor(x / width + seed * 0.37);
  const fromLeft = x + width * (seed * 0.37 - houseNumber);
  const belowRoof = y - streetTop + lowest + (highest - lowest) * randomAt(houseNumber, seed);
  const hasMast = randomAt(houseNumber, seed + 1) > 0.6 && Math.abs(fromLeft - width / 2) < 0.5;
  if (belowRoof < (hasMast ? -10 : 0)) return undefined;

  const colour = [warm, warm, cyan, pink][Math.floor(4 * randomAt(houseNumber, seed + 4))]!;
  const hasSign = randomAt(houseNumber, seed + 8) > 0.72 && Math.abs(fromLeft - 3) < 1.2;
  if (hasSign && belowRoof > 8 && belowRoof < 34) return colour === warm ? cyan : colour;

  const isWindow =
    fromLeft > 2 && fromLeft < width - 2 && fromLeft % 3 > 0.9 && belowRoof > 3 && belowRoof % 4 > 1.6;
  const isLit =
    isWindow &&
    randomAt(houseNumber * 7 + Math.floor(fromLeft / 3), Math.floor(belowRoof / 4) + seed) < litShare;
  return addLights(blend(wall, pink, 0.22 * smoothStep(90, streetTop, y)), dimmed(colour, isLit ? 0.8 : 0));
}

/** Everything above the street: the houses, and behind them the sky with the moon. */
function skyline(x: number, y: number): Light {
  for (const row of rows.toReversed()) {
    const visibleHouse = houseAt(row, x, y);
    if (visibleHouse) return visibleHouse;
  }
  const distance = Math.hypot(x - 226, y - 40);
  const haze = dimmed(light('#ff7ab8'), 0.5 * glow(Math.max(distance - 20, 0), 18));
  const moon = blend(light('#ffe3cf'), light('#ff8fb0'), (y - 20) / 42);
  return blend(addLights(skyAt(y), haze), moon, smoothStep(20.5, 19.5, distance));
}

/** A city at night, mirrored in the wet street. */
export const city: Scene = (x, y) => {
  const depth = y - streetTop;
  if (depth < 0) return skyline(x, y);
  const smear = (noise(x / 3, y / 2) - 0.5) * (1 + depth / 8);
  const mirrored = skyline(x + smear, streetTop - 1.9 * depth - 3 * noise(x / 2, y));
  return addLights(dimmed(mirrored, 0.72 - depth / 90), dimmed(pink, 0.5 * glow(depth, 1.4)));
};
