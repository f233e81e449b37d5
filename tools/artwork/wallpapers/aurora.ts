import { smoothFall, smoothRise } from '../kit/relief.ts';
import {
  blend,
  fractalNoise,
  withStrength,
  lightOf,
  noise,
  gradient,
  addLights,
  type Light,
  type Scene,
} from '../kit/painting.ts';
import { glow, stars } from './sky.ts';

/** Where the lake begins. All heights count from the top of the picture. */
const shore = 116;
const skyColourAt = gradient([0, '#030a20'], [70, '#08264a'], [shore, '#1a5a74']);
const violet = lightOf('#8a4bff');

/** A band of northern light: rays that rise from a winding line. */
interface Band {
  colour: string;
  base: number;
  seed: number;
}

const greenBand: Band = { colour: '#3dffae', base: 92, seed: 1 };
const blueBand: Band = { colour: '#38c6ff', base: 62, seed: 2.6 };

/** Returns the light of a band at a point. */
function bandAt(x: number, y: number, { colour, base, seed }: Band): Light {
  // The line winds in two waves of different length.
  const lineY = base + 17 * Math.sin(x / 43 + seed) + 9 * Math.sin(x / 17 + 2 * seed);
  const aboveLine = lineY - y;
  const rayLength = 26 + 16 * noise(x / 20, seed);
  const isBelowLine = aboveLine < 0;
  const reach = isBelowLine ? 2.2 : rayLength; // below the line, the light soon ends
  const brightness = glow(aboveLine, reach);
  const rays = 0.45 + 0.75 * noise(x / 3.2 + 9 * seed, seed) * (0.5 + noise(x / 15, seed + 3));
  const fadeAtSides = 0.35 + 0.65 * smoothRise(0, 50, x) * smoothFall(260, 330, x);
  // The rays turn violet towards their upper ends.
  const colourAtHeight = blend(lightOf(colour), violet, Math.max(aboveLine, 0) / 62);
  return withStrength(colourAtHeight, brightness * rays * fadeAtSides);
}

/** Returns the y of the treetops at this x. */
function treetopsAt(x: number): number {
  const hillHeight = 30 * Math.max(0, fractalNoise(x / 38, 7) - 0.36);
  const fromMiddle = Math.abs(x - 160);
  const groundY = shore - hillHeight * (1 + fromMiddle / 100);
  // Each tree is 5 wide. `fromGap` is 0 between two trees, and 0.5 at the pointed top of one.
  const fromGap = Math.abs(((x / 5) % 1) - 0.5);
  const treeHeight = 5 * fromGap * (0.6 + noise(x / 5, 2));
  return groundY - treeHeight;
}

function landAndSky(x: number, y: number): Light {
  const isTree = y > treetopsAt(x);
  if (isTree) return lightOf('#020812');
  const hilltopY = shore - 1 - 26 * fractalNoise(x / 52, 1);
  const isHill = y > hilltopY;
  if (isHill) return blend(lightOf('#0b2c44'), lightOf('#123f55'), (y - hilltopY) / 20);
  const starlight = lightOf('#ffffff', stars(x, y, 0.25) * smoothFall(30, 70, y));
  const greenLight = bandAt(x, y, greenBand);
  const weakBlueLight = withStrength(bandAt(x, y, blueBand), 0.7);
  return addLights(skyColourAt(y), greenLight, weakBlueLight, starlight);
}

/** Northern lights over a lake that mirrors them. */
export const aurora: Scene = (x, y) => {
  const belowShore = y - shore;
  if (belowShore < 0) return landAndSky(x, y);
  // Waves move the mirror image sideways, more so where they are nearer to the viewer.
  const ripple = 3.2 * (noise(x / 22, y / 1.5) - 0.5) * (1 + belowShore / 9);
  const mirrorImage = landAndSky(x + ripple, shore - 1.7 * belowShore);
  const brightShore = lightOf('#2a86a0', 0.3 * glow(belowShore, 2));
  return addLights(withStrength(mirrorImage, 0.62), brightShore);
};
