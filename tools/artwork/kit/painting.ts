import { hexToRgb } from '../../../src/common/colours.ts';
import { png } from './png.ts';

/** The red, green and blue light of a point. 1 is the most that a screen can show. */
export type Light = readonly [number, number, number];
/** A picture as a function: it returns the light at each point. */
export type Scene = (x: number, y: number) => Light;

/** The light of a colour such as `#ff0000`. */
export function light(colour: string): Light {
  const { R, G, B } = hexToRgb(colour);
  return [R / 255, G / 255, B / 255];
}
export const black: Light = [0, 0, 0];

/** Adds lights that shine on the same point. */
export function addLights(...lights: Light[]): Light {
  let [red, green, blue] = black;
  for (const added of lights) {
    red += added[0];
    green += added[1];
    blue += added[2];
  }
  return [red, green, blue];
}
/** A share of a light. */
export const dimmed = ([red, green, blue]: Light, share: number): Light => [
  red * share,
  green * share,
  blue * share,
];
/** Mixes two lights. A share of 0 or less gives the first one, 1 or more the second one. */
export function blend(from: Light, to: Light, share: number): Light {
  const limitedShare = Math.min(Math.max(share, 0), 1);
  return addLights(dimmed(from, 1 - limitedShare), dimmed(to, limitedShare));
}

/** Returns a function that gives the light at a place in a row of colours, as in a gradient. */
export function ramp(...stops: (readonly [place: number, colour: string])[]): (place: number) => Light {
  const lights = stops.map(([place, colour]) => [place, light(colour)] as const);
  return (place) => {
    let next = 0;
    while (next < lights.length && lights[next]![0] <= place) next++;
    if (!next || next === lights.length) return lights[Math.max(next - 1, 0)]![1];
    const [[from, lightBefore], [to, lightAfter]] = [lights[next - 1]!, lights[next]!];
    return blend(lightBefore, lightAfter, (place - from) / (to - from));
  };
}

/** A random number from 0 to 1 for a point of a grid. The same point always has the same number. */
export function randomAt(x: number, y: number): number {
  let value = Math.imul(x * 64, 374761393) + Math.imul(y * 64, 668265263);
  value = Math.imul(value ^ (value >>> 13), 1274126177);
  return ((value ^ (value >>> 16)) >>> 0) / 2 ** 32;
}

/** Turns an even movement from 0 to 1 into one that starts and ends slowly. */
const eased = (progress: number): number => progress * progress * (3 - 2 * progress);
const rowNoise = (column: number, row: number, across: number): number => {
  const start = randomAt(column, row);
  return start + (randomAt(column + 1, row) - start) * across;
};

/** Random numbers from 0 to 1 that change smoothly from one point of the grid to the next. */
export function noise(x: number, y: number): number {
  const [column, row] = [Math.floor(x), Math.floor(y)];
  const across = eased(x - column);
  const upper = rowNoise(column, row, across);
  return upper + (rowNoise(column, row + 1, across) - upper) * eased(y - row);
}

/** Random numbers from 0 to 1 that look like clouds: large shapes with smaller ones on them. */
export const clouds = (x: number, y: number): number =>
  (8 * noise(x, y) + 4 * noise(2.1 * x, 2.1 * y) + 2 * noise(4.3 * x, 4.3 * y) + noise(8.7 * x, 8.7 * y)) /
  15;

/** How many samples each pixel has horizontally and vertically. */
const SAMPLES = 2;

/** Makes a PNG file of a scene. Each pixel is the average of its samples, which makes edges smooth. */
export function renderPicture(width: number, height: number, scene: Scene): Buffer {
  const pixels = new Uint8Array(3 * width * height);
  for (let index = 0; index < width * height; index++) {
    const [column, row] = [index % width, Math.floor(index / width)];
    const total = [0, 0, 0];
    for (let sample = 0; sample < SAMPLES ** 2; sample++) {
      const x = column + ((sample % SAMPLES) + 0.5) / SAMPLES;
      const y = row + (Math.floor(sample / SAMPLES) + 0.5) / SAMPLES;
      scene(x, y).forEach((part, channel) => (total[channel]! += Math.min(Math.max(part, 0), 1)));
    }
    // Only even values: nobody sees the difference, and the file becomes smaller.
    total.forEach(
      (part, channel) => (pixels[3 * index + channel] = 2 * Math.floor((127.5 * part) / SAMPLES ** 2)),
    );
  }
  return png(width, height, pixels, 3);
}
