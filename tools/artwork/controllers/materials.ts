import { circle, withOpacity, group, lightness, path, type Markup, type Paints } from '../kit/drawing.ts';
import type { Finish } from '../kit/lighting.ts';

/** How the materials of a controller reflect the light. */
const finishes = {
  matte: { shade: 0.8, shine: 0.4, blur: 0.22 },
  satin: { shade: 0.85, shine: 0.5, blur: 0.12 },
  gloss: { shade: 0.9, shine: 0.8, blur: 0.05 },
  /** For keys with letters, which must stay readable under the reflections. */
  clear: { shade: 0.9, shine: 0.42, blur: 0.1 },
  rubber: { shade: 0.85, shine: 0.25, blur: 0.25 },
  /** For the surfaces on which thumbs rest. */
  touch: { shade: 0.9, shine: 0.4, blur: 0.2 },
} satisfies Record<string, Finish>;
export type FinishName = keyof typeof finishes;

/** The finish for a part of this colour. On bright parts, shadows look stronger, so they are drawn weaker. */
export function finishOn(name: FinishName, colour: string): Finish {
  const finish = finishes[name];
  return lightness(colour) < 0.6 ? finish : { ...finish, shade: 0.74 * finish.shade };
}

/** Patterns for grips: the size of a tile, how the tiles are turned, and the mark on each. */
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

/** A fill with a pattern that looks pressed into the surface: dark marks with a bright lower edge. */
export function patternOn(paints: Paints, colour: string, texture: Texture): string {
  const [size, transform, mark] = textures[texture];
  const brightness = lightness(colour);
  const lowerEdge = group(
    { transform: 'translate(.35 .5)' },
    mark(withOpacity('#ffffff', brightness < 0.5 ? 0.1 : 0.9)),
  );
  return paints.pattern(
    [size, size],
    transform,
    lowerEdge,
    mark(withOpacity('#000000', Math.max(0.55 - 1.2 * brightness, 0.16))),
  );
}
