import { circle, faint, group, lightness, path, type Markup, type Paints } from '../kit/drawing.ts';
import type { Finish } from '../kit/relief.ts';

const finishes = {
  matte: { shade: 0.8, shine: 0.4, blur: 0.22 },
  satin: { shade: 0.85, shine: 0.5, blur: 0.12 },
  gloss: { shade: 0.9, shine: 0.8, blur: 0.05 },
  /** Over letters, which have to stay readable. */
  clear: { shade: 0.9, shine: 0.42, blur: 0.1 },
  rubber: { shade: 0.85, shine: 0.25, blur: 0.25 },
  /** For thumbs. */
  touch: { shade: 0.9, shine: 0.4, blur: 0.2 },
} satisfies Record<string, Finish>;
export type FinishName = keyof typeof finishes;

/** Black on white looks stronger than it is. */
export function finishOn(name: FinishName, colour: string): Finish {
  const finish = finishes[name];
  return lightness(colour) < 0.6 ? finish : { ...finish, shade: 0.74 * finish.shade };
}

const textures = {
  dots: [5, 'rotate(45)', (fill: string) => circle([2.5, 2.5], 1.05, { fill })],
  weave: [
    6,
    'rotate(45)',
    (fill: string) => path('M0 1.2H4M3 3V6M1.2 4.2H2', { stroke: fill, 'stroke-width': 1.1 }),
  ],
  ribs: [4.4, 'rotate(-28)', (fill: string) => path('M0 2H4.4', { stroke: fill, 'stroke-width': 1.5 })],
  scales: [
    7,
    undefined,
    (fill: string) =>
      path('M0 0A3.5 3.5 0 0 0 7 0M-3.5 3.5A3.5 3.5 0 0 0 3.5 3.5A3.5 3.5 0 0 0 10.5 3.5', {
        stroke: fill,
        fill: 'none',
      }),
  ],
} satisfies Record<string, [number, string | undefined, (fill: string) => Markup]>;
export type Texture = keyof typeof textures;

/** Pressed into the surface: dark, with light on the lower edge. */
export function textured(paints: Paints, colour: string, texture: Texture): string {
  const [size, turn, mark] = textures[texture];
  const bright = lightness(colour);
  const lower = group({ transform: 'translate(.35 .5)' }, mark(faint('#ffffff', bright < 0.5 ? 0.1 : 0.9)));
  return paints.tile([size, size], turn, lower, mark(faint('#000000', Math.max(0.55 - 1.2 * bright, 0.16))));
}
