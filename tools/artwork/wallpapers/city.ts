import { smoothStep } from '../kit/forms.ts';
import { blend, chance, dimmed, light, noise, ramp, sum, type Light, type Scene } from '../kit/painting.ts';
import { glow } from './sky.ts';

const street = 122;
const skyAt = ramp([0, '#070418'], [60, '#24104e'], [street, '#c2327f']);
const [pink, cyan, warm] = [light('#ff4fb0'), light('#3fe0ff'), light('#ffd089')];

/** From the farthest row of houses to the nearest. */
const rows = [
  { width: 15, lowest: 34, highest: 78, wall: light('#3b1a63'), share: 0.25, seed: 2 },
  { width: 21, lowest: 18, highest: 66, wall: light('#1b0d3b'), share: 0.4, seed: 5 },
  { width: 29, lowest: 8, highest: 50, wall: light('#0a0519'), share: 0.5, seed: 11 },
];

/** What of a row of houses is seen there; nothing above the roofs. */
function house(row: (typeof rows)[number], x: number, y: number): Light | undefined {
  const { width, lowest, highest, wall, share, seed } = row;
  const number = Math.floor(x / width + seed * 0.37);
  const inside = x + width * (seed * 0.37 - number);
  const down = y - street + lowest + (highest - lowest) * chance(number, seed);
  const hasMast = chance(number, seed + 1) > 0.6 && Math.abs(inside - width / 2) < 0.5;
  if (down < (hasMast ? -10 : 0)) return undefined;

  const colour = [warm, warm, cyan, pink][Math.floor(4 * chance(number, seed + 4))]!;
  const hasSign = chance(number, seed + 8) > 0.72 && Math.abs(inside - 3) < 1.2;
  if (hasSign && down > 8 && down < 34) return colour === warm ? cyan : colour;

  const isPane = inside > 2 && inside < width - 2 && inside % 3 > 0.9 && down > 3 && down % 4 > 1.6;
  const isLit = isPane && chance(number * 7 + Math.floor(inside / 3), Math.floor(down / 4) + seed) < share;
  return sum(blend(wall, pink, 0.22 * smoothStep(90, street, y)), dimmed(colour, isLit ? 0.8 : 0));
}

function skyline(x: number, y: number): Light {
  for (const row of rows.toReversed()) {
    const seen = house(row, x, y);
    if (seen) return seen;
  }
  const distance = Math.hypot(x - 226, y - 40);
  const haze = dimmed(light('#ff7ab8'), 0.5 * glow(Math.max(distance - 20, 0), 18));
  const moon = blend(light('#ffe3cf'), light('#ff8fb0'), (y - 20) / 42);
  return blend(sum(skyAt(y), haze), moon, smoothStep(20.5, 19.5, distance));
}

/** A city at night, mirrored in the wet street. */
export const city: Scene = (x, y) => {
  const depth = y - street;
  if (depth < 0) return skyline(x, y);
  const smear = (noise(x / 3, y / 2) - 0.5) * (1 + depth / 8);
  const mirrored = skyline(x + smear, street - 1.9 * depth - 3 * noise(x / 2, y));
  return sum(dimmed(mirrored, 0.72 - depth / 90), dimmed(pink, 0.5 * glow(depth, 1.4)));
};
