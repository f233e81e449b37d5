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

/** The radius of the planet. */
const radius = 50;
/** The tilt of the ring and of the stripes. */
const [cos, sin] = [Math.cos(-0.3), Math.sin(-0.3)];
const stripeAt = ramp([0, '#ffe0b0'], [0.3, '#e98a52'], [0.5, '#ffc38a'], [0.7, '#b94b4a'], [1, '#5e2352']);

/** How much sunlight falls on a ball at a point. Its coordinates go from -1 to 1. */
const sunOn = (x: number, y: number): number =>
  Math.max(0.02, 0.6 * Math.sqrt(Math.max(0, 1 - x * x - y * y)) - 0.62 * x - 0.5 * y);

/** The background: stars and coloured dust. */
function space(x: number, y: number): Light {
  const dust = clouds(x / 60 + 3, y / 48 + 1) * clouds(x / 90, y / 40 + 8);
  return addLights(
    light('#05040f'),
    dimmed(light('#5a2bd0'), 1.5 * dust ** 2 * smoothStep(330, 40, x)),
    dimmed(light('#e0407c'), 1.6 * (dust * clouds(x / 33, y / 30)) ** 1.6),
    dimmed(light('#e6f2ff'), stars(x, y, 0.28)),
  );
}

/** The surface of the planet. `across` and `down` count along its tilted axes. */
function planetSurface(x: number, y: number, across: number, down: number): Light {
  const height = Math.sqrt(Math.max(0, radius ** 2 - x * x - y * y)) / radius;
  const wave = 0.07 * clouds(across / 17, down / 6) + 0.03 * Math.sin(across / 9);
  const ringShadow = 1 - 0.6 * smoothStep(4, 0, Math.abs(down + 9 - 8 * height));
  return addLights(
    dimmed(stripeAt(0.47 + down / (2.1 * radius) + wave), 1.25 * sunOn(x / radius, y / radius) * ringShadow),
    dimmed(light('#7c5cff'), 0.3 * (1 - height) ** 3),
  );
}

/** How dense the ring is at a distance from its middle. */
function ringAt(distance: number): number {
  const gap = smoothStep(0.8, 1.6, Math.abs(distance - 84));
  return (
    smoothStep(62, 65, distance) *
    smoothStep(100, 97, distance) *
    gap *
    (0.32 + 0.6 * noise(distance / 2.1, 4))
  );
}

/** A planet with a ring and a moon, lit from one side. */
export const planet: Scene = (x, y) => {
  const [dx, dy] = [x - 206, y - 78];
  const [across, down] = [dx * cos + dy * sin, dy * cos - dx * sin];
  const distance = Math.hypot(dx, dy);
  const [moonX, moonY] = [(x - 62) / 10, (y - 44) / 10];
  if (Math.hypot(moonX, moonY) < 1)
    return dimmed(light('#b9c8f0'), sunOn(moonX, moonY) * (0.7 + 0.5 * noise(x / 2.4, y / 2.4)));

  const haze = 0.28 * glow(Math.max(distance - radius, 0), 7) * smoothStep(40, -50, dx + dy);
  const behind = addLights(space(x, y), dimmed(light('#ff9d6b'), haze));
  const body = blend(
    behind,
    planetSurface(dx, dy, across, down),
    smoothStep(radius + 1, radius - 0.5, distance),
  );
  const hidesRing = down < 0 && distance < radius;
  const inShadow = down < 0 && dx > 0 ? smoothStep(60, 30, dx) : 0;
  const ring = dimmed(light('#ffdcae'), 1 - 0.75 * inShadow);
  return hidesRing ? body : blend(body, ring, ringAt(Math.hypot(across, down / 0.2)));
};
