import { smoothFall, smoothRise } from '../kit/relief.ts';
import {
  blend,
  randomAt,
  withStrength,
  lightOf,
  noise,
  gradient,
  addLights,
  type Light,
  type Scene,
} from '../kit/painting.ts';
import { glow } from './sky.ts';

/** Where the street begins, counted from the top of the picture. */
const streetTop = 122;
const skyColourAt = gradient([0, '#070418'], [60, '#24104e'], [streetTop, '#c2327f']);
const [pink, cyan, warm] = [lightOf('#ff4fb0'), lightOf('#3fe0ff'), lightOf('#ffd089')];

interface Row {
  width: number;
  lowest: number;
  highest: number;
  wall: Light;
  /** The share of windows with light. */
  litShare: number;
  /** Selects the random numbers for the row's houses, and moves the row sideways. */
  seed: number;
}

const rowsFromNearest: Row[] = [
  { width: 29, lowest: 8, highest: 50, wall: lightOf('#0a0519'), litShare: 0.5, seed: 11 },
  { width: 21, lowest: 18, highest: 66, wall: lightOf('#1b0d3b'), litShare: 0.4, seed: 5 },
  { width: 15, lowest: 34, highest: 78, wall: lightOf('#3b1a63'), litShare: 0.25, seed: 2 },
];

/** A point of a house, counted from its left side and its roof. */
interface Place {
  /** The number of the house in its row. */
  houseNumber: number;
  fromLeft: number;
  belowRoof: number;
}

function isLitWindow({ width, litShare, seed }: Row, { houseNumber, fromLeft, belowRoof }: Place): boolean {
  const isInsideFront = fromLeft > 2 && fromLeft < width - 2 && belowRoof > 3;
  // There is a window every 3 units to the right, and every 4 units downwards.
  const isWindow = isInsideFront && fromLeft % 3 > 0.9 && belowRoof % 4 > 1.6;
  const [column, floor] = [Math.floor(fromLeft / 3), Math.floor(belowRoof / 4)];
  return isWindow && randomAt(houseNumber * 7 + column, floor + seed) < litShare;
}

interface House {
  height: number;
  hasMast: boolean;
  hasNeonSign: boolean;
  lampColour: Light;
}

/** Returns the random properties of a house. Each property needs a number of its own, or it would depend on another. */
function houseAt({ lowest, highest, seed }: Row, houseNumber: number): House {
  const random = (propertyNumber: number): number => randomAt(houseNumber, seed + propertyNumber);
  return {
    height: lowest + (highest - lowest) * random(0),
    hasMast: random(1) > 0.6,
    lampColour: [warm, warm, cyan, pink][Math.floor(4 * random(4))]!,
    hasNeonSign: random(8) > 0.72,
  };
}

/** Returns the light of a row of houses at a point, or undefined above the roofs. */
function houseLight(row: Row, x: number, y: number): Light | undefined {
  const { width, wall, seed } = row;
  // The row is moved to the left by a part of a house, so that not all rows begin with a house at x = 0.
  const shift = seed * 0.37;
  const houseNumber = Math.floor(x / width + shift);
  const fromLeft = x + width * (shift - houseNumber);
  const { height, hasMast, hasNeonSign, lampColour } = houseAt(row, houseNumber);

  const belowRoof = y - streetTop + height;
  const isMast = hasMast && Math.abs(fromLeft - width / 2) < 0.5 && belowRoof >= -10;
  if (belowRoof < 0 && !isMast) return undefined;
  const isNeonSign = hasNeonSign && Math.abs(fromLeft - 3) < 1.2 && belowRoof > 8 && belowRoof < 34;
  if (isNeonSign) return lampColour === warm ? cyan : lampColour; // Neon signs are never warm.

  const wallInHaze = blend(wall, pink, 0.22 * smoothRise(90, streetTop, y));
  const isLit = isLitWindow(row, { houseNumber, fromLeft, belowRoof });
  return isLit ? addLights(wallInHaze, withStrength(lampColour, 0.8)) : wallInHaze;
}

/** Returns the light of the houses, or that of the sky and the moon above them. */
function cityAndSky(x: number, y: number): Light {
  for (const row of rowsFromNearest) {
    const visibleHouse = houseLight(row, x, y);
    if (visibleHouse) return visibleHouse;
  }
  const [moonX, moonY, moonRadius] = [226, 40, 20];
  const fromMoon = Math.hypot(x - moonX, y - moonY);
  const haze = lightOf('#ff7ab8', 0.5 * glow(Math.max(fromMoon - moonRadius, 0), 18));
  const sky = addLights(skyColourAt(y), haze);
  const belowTopOfMoon = y - (moonY - moonRadius);
  const moon = blend(lightOf('#ffe3cf'), lightOf('#ff8fb0'), belowTopOfMoon / 42); // redder towards its lower end
  const shareOfMoon = smoothFall(moonRadius - 0.5, moonRadius + 0.5, fromMoon); // between 0 and 1 on its edge
  return blend(sky, moon, shareOfMoon);
}

/** A city at night, mirrored in the wet street. */
export const city: Scene = (x, y) => {
  const belowHouses = y - streetTop;
  if (belowHouses < 0) return cityAndSky(x, y);
  // The uneven street moves the mirror image sideways and down, more so where it's nearer to the viewer.
  const mirrorX = x + (noise(x / 3, y / 2) - 0.5) * (1 + belowHouses / 8);
  const mirrorY = streetTop - 1.9 * belowHouses - 3 * noise(x / 2, y);
  const mirrorImage = withStrength(cityAndSky(mirrorX, mirrorY), 0.72 - belowHouses / 90);
  const brightEdge = withStrength(pink, 0.5 * glow(belowHouses, 1.4));
  return addLights(mirrorImage, brightEdge);
};
