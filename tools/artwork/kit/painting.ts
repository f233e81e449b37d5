import { hexToRgb } from '../../../src/common/colours.ts';
import { png } from './png.ts';

/** How much red, green and blue light comes from a point; 1 is all that a screen has. */
export type Light = readonly [number, number, number];
/** What can be seen at a point. */
export type Scene = (x: number, y: number) => Light;

export function light(colour: string): Light {
  const { R, G, B } = hexToRgb(colour);
  return [R / 255, G / 255, B / 255];
}
export const black: Light = [0, 0, 0];

export function sum(...lights: Light[]): Light {
  let [red, green, blue] = black;
  for (const one of lights) {
    red += one[0];
    green += one[1];
    blue += one[2];
  }
  return [red, green, blue];
}
export const dimmed = ([red, green, blue]: Light, share: number): Light => [
  red * share,
  green * share,
  blue * share,
];
export function blend(from: Light, to: Light, share: number): Light {
  const part = Math.min(Math.max(share, 0), 1);
  return sum(dimmed(from, 1 - part), dimmed(to, part));
}

/** Colours one after the other, each with its place. */
export function ramp(...stops: (readonly [place: number, colour: string])[]): (place: number) => Light {
  const lights = stops.map(([place, colour]) => [place, light(colour)] as const);
  return (place) => {
    let next = 0;
    while (next < lights.length && lights[next]![0] <= place) next++;
    if (!next || next === lights.length) return lights[Math.max(next - 1, 0)]![1];
    const [[from, one], [to, other]] = [lights[next - 1]!, lights[next]!];
    return blend(one, other, (place - from) / (to - from));
  };
}

/** A number from 0 to 1 for each point of a grid, always the same. */
export function chance(x: number, y: number): number {
  let value = Math.imul(x * 64, 374761393) + Math.imul(y * 64, 668265263);
  value = Math.imul(value ^ (value >>> 13), 1274126177);
  return ((value ^ (value >>> 16)) >>> 0) / 2 ** 32;
}

const eased = (way: number): number => way * way * (3 - 2 * way);
const rowNoise = (column: number, row: number, across: number): number => {
  const start = chance(column, row);
  return start + (chance(column + 1, row) - start) * across;
};

/** The same without jumps between the points. */
export function noise(x: number, y: number): number {
  const [column, row] = [Math.floor(x), Math.floor(y)];
  const across = eased(x - column);
  const upper = rowNoise(column, row, across);
  return upper + (rowNoise(column, row + 1, across) - upper) * eased(y - row);
}

/** Large shapes with smaller ones on them, from 0 to 1. */
export const clouds = (x: number, y: number): number =>
  (8 * noise(x, y) + 4 * noise(2.1 * x, 2.1 * y) + 2 * noise(4.3 * x, 4.3 * y) + noise(8.7 * x, 8.7 * y)) /
  15;

const SAMPLES = 2;

/** With smooth edges: each point is the middle of what is seen in it. */
export function painted(width: number, height: number, scene: Scene): Buffer {
  const points = new Uint8Array(3 * width * height);
  for (let index = 0; index < width * height; index++) {
    const [column, row] = [index % width, Math.floor(index / width)];
    const total = [0, 0, 0];
    for (let sample = 0; sample < SAMPLES ** 2; sample++) {
      const x = column + ((sample % SAMPLES) + 0.5) / SAMPLES;
      const y = row + (Math.floor(sample / SAMPLES) + 0.5) / SAMPLES;
      scene(x, y).forEach((part, channel) => (total[channel]! += Math.min(Math.max(part, 0), 1)));
    }
    // In steps that nobody sees, which packs better.
    total.forEach(
      (part, channel) => (points[3 * index + channel] = 2 * Math.floor((127.5 * part) / SAMPLES ** 2)),
    );
  }
  return png(width, height, points, 3);
}
