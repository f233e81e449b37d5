import { hexToRgb } from '../../../src/common/colours.ts';
import { clamp } from '#ui/core/utils/numbers.ts';
import { encodePng } from './png.ts';
import { smoothRise } from './relief.ts';

/** The strength of red, green and blue light. 1 is the most that a screen can show. */
export type Light = readonly [red: number, green: number, blue: number];
/** A picture as a function, which returns the light at a point. Coordinates count from the upper left corner. */
export type Scene = (x: number, y: number) => Light;

const black: Light = [0, 0, 0];

export function lightOf(colour: string, strength = 1): Light {
  const { R, G, B } = hexToRgb(colour);
  return withStrength([R / 255, G / 255, B / 255], strength);
}

/** A strength below 1 makes the light darker, and one above 1 brighter. */
export const withStrength = ([red, green, blue]: Light, strength: number): Light => [
  red * strength,
  green * strength,
  blue * strength,
];

export function addLights(...lights: Light[]): Light {
  let [red, green, blue] = black;
  for (const [addedRed, addedGreen, addedBlue] of lights) {
    red += addedRed;
    green += addedGreen;
    blue += addedBlue;
  }
  return [red, green, blue];
}

/** Mixes two lights. A share of 0 or less gives `from`, and one of 1 or more gives `to`. */
export function blend(from: Light, to: Light, share: number): Light {
  const limitedShare = clamp(share, 0, 1);
  return addLights(withStrength(from, 1 - limitedShare), withStrength(to, limitedShare));
}

/**
 * Returns a function for the colour at each place of a gradient. The stops must be in the order of their places. Beyond
 * the first and the last one, the colour doesn't change.
 */
export function gradient(...stops: (readonly [place: number, colour: string])[]): (place: number) => Light {
  const lights = stops.map(([place, colour]) => ({ place, light: lightOf(colour) }));
  return (place) => {
    const nextIndex = lights.findIndex((stop) => stop.place > place);
    if (nextIndex === 0) return lights[0]!.light;
    if (nextIndex === -1) return lights.at(-1)!.light;
    const [previous, next] = [lights[nextIndex - 1]!, lights[nextIndex]!];
    const share = (place - previous.place) / (next.place - previous.place);
    return blend(previous.light, next.light, share);
  };
}

/** Returns a random number from 0 to 1 that belongs to this point. Coordinates are cut to multiples of 1/64. */
export function randomAt(x: number, y: number): number {
  // Multiplying by large primes and mixing the bits gives neighbours numbers that are nothing alike.
  let hash = Math.imul(x * 64, 374761393) + Math.imul(y * 64, 668265263);
  hash = Math.imul(hash ^ (hash >>> 13), 1274126177);
  return ((hash ^ (hash >>> 16)) >>> 0) / 2 ** 32;
}

const between = (from: number, to: number, share: number): number => from + (to - from) * share;

/** Returns a random number that changes smoothly from point to point, 9 times as slowly for `noise(x / 9, y / 9)`. */
export function noise(x: number, y: number): number {
  const [left, top] = [Math.floor(x), Math.floor(y)];
  const [shareOfRight, shareOfBottom] = [smoothRise(0, 1, x - left), smoothRise(0, 1, y - top)];
  const upper = between(randomAt(left, top), randomAt(left + 1, top), shareOfRight);
  const lower = between(randomAt(left, top + 1), randomAt(left + 1, top + 1), shareOfRight);
  return between(upper, lower, shareOfBottom);
}

/** Like `noise`, but the pattern looks like clouds or hills: smaller shapes lie on large ones. */
export function fractalNoise(x: number, y: number): number {
  // Each layer has half the strength of the one before, and shapes of about half its size.
  const layers =
    8 * noise(x, y) + 4 * noise(2.1 * x, 2.1 * y) + 2 * noise(4.3 * x, 4.3 * y) + noise(8.7 * x, 8.7 * y);
  return layers / 15;
}

/** The positions in a pixel at which the scene is sampled, along each axis. */
const SAMPLE_OFFSETS = [0.25, 0.75];

/** Returns the average light of several points in a pixel, which makes edges smooth. It's at most 1. */
function averageLight(scene: Scene, column: number, row: number): Light {
  let sum = black;
  for (const offsetY of SAMPLE_OFFSETS)
    for (const offsetX of SAMPLE_OFFSETS) {
      const [red, green, blue] = scene(column + offsetX, row + offsetY);
      // Each sample is limited first, so that a single very bright point doesn't outshine the others.
      sum = addLights(sum, [clamp(red, 0, 1), clamp(green, 0, 1), clamp(blue, 0, 1)]);
    }
  return withStrength(sum, 1 / SAMPLE_OFFSETS.length ** 2);
}

/** Returns the PNG file of a scene. */
export function renderPng(width: number, height: number, scene: Scene): Buffer {
  const bytesPerPixel = 3; // red, green and blue
  const pixels = new Uint8Array(bytesPerPixel * width * height);
  // All bytes are even: nobody sees the difference, and the file becomes smaller.
  const toByte = (brightness: number): number => 2 * Math.floor(127.5 * brightness);
  for (let index = 0; index < width * height; index++) {
    const [column, row] = [index % width, Math.floor(index / width)];
    const colour = averageLight(scene, column, row).map(toByte);
    pixels.set(colour, bytesPerPixel * index);
  }
  return encodePng({ columns: width, rows: height, pixels, bytesPerPixel });
}
