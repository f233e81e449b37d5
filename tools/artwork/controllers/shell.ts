import type { Body } from '../../../ui/widgets/pictures/bodies.ts';
import { mirrored, pathThrough, symmetric, type Point } from '../../../ui/widgets/pictures/outline.ts';
import {
  circle,
  darker,
  faint,
  group,
  lighter,
  lightness,
  path,
  type Attributes,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import { tonesOf, type Finish, type Tone } from '../kit/relief.ts';
import type { Edition } from './editions.ts';
import { panel } from './panels.ts';

/** A right-hand shape and its mirror. */
export const both = (points: readonly Point[], attributes: Attributes, isClosed = true): Markup =>
  [points, mirrored(points)].map((side) => path(pathThrough(side, isClosed), attributes)).join('');

export const finishes = {
  matte: { shade: 0.8, shine: 0.4, blur: 0.28 },
  satin: { shade: 0.85, shine: 0.45, blur: 0.16 },
  gloss: { shade: 0.9, shine: 0.55, blur: 0.07 },
} satisfies Record<string, Finish>;

const known = new Map<string, Tone[]>();

/** Worked out once for all editions that share a body and a finish. */
function lightOn({ shell, faceKeys }: Body, finish: Edition['finish']): Tone[] {
  const key = `${finish} ${shell.join()}`;
  const grip = { at: [692, 425], size: [42, 78], height: 13 } as const;
  const hollow = { at: faceKeys, size: [70, 55], height: -4 } as const;
  const tones =
    known.get(key) ??
    tonesOf({ half: shell, edge: 42, depth: 26, swellings: [grip, hollow] }, finishes[finish]);
  known.set(key, tones);
  return tones;
}

function light(paints: Paints, body: Body, { finish, shell }: Edition): Markup {
  // Black on white looks stronger than it is.
  const shade = lightness(shell) < 0.7 ? 1 : 0.74;
  return group(
    { filter: paints.blur(6), transform: 'scale(.5)' },
    ...lightOn(body, finish).map(({ isLit, opacity, path: d }) =>
      path(d, {
        fill: isLit ? '#fff' : undefined,
        'fill-opacity': (opacity * (isLit ? 1 : shade)).toFixed(3),
      }),
    ),
  );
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
function textured(paints: Paints, colour: string, texture: Texture): string {
  const [size, turn, mark] = textures[texture];
  const isDark = lightness(colour) < 0.5;
  const lower = group({ transform: 'translate(.35 .5)' }, mark(faint('#ffffff', isDark ? 0.1 : 0.9)));
  return paints.tile([size, size], turn, lower, mark(faint('#000000', isDark ? 0.5 : 0.16)));
}

/** A line of light along the upper edges. */
const gleam = (paints: Paints, strength: number, from: number, to: number): Attributes => ({
  stroke: paints.between([0, from], [0, to], faint('#ffffff', strength), '#ffffff00'),
  'stroke-width': 0.8,
});

/** Triggers and shoulder keys, which the shell partly hides. */
export function shoulders(
  paints: Paints,
  body: Body,
  { triggers, bumpers }: Edition,
  isStill: boolean,
): Markup {
  const { trigger, bumper, shell, looseTrigger } = body;
  const depth = lightness(bumpers) < 0.7 ? 1 : 0.6;
  const upper = [lighter(triggers, 0.34), [0.45, triggers], darker(triggers, 0.7)] as const;
  const lower = [
    lighter(bumpers, 0.4),
    [0.07, bumpers],
    [0.2, darker(bumpers, 0.24 * depth)],
    darker(bumpers, 0.5 * depth),
  ] as const;
  /** The shadow where one part goes behind the next; it must not draw a line round what stands free. */
  const gap = (from: number, to: number): Attributes => ({
    fill: 'none',
    stroke: paints.between([0, from], [0, to], faint('#000000', 0.6), '#00000000'),
    'stroke-width': 2.8,
  });
  return [
    looseTrigger && !isStill
      ? ''
      : both(trigger, {
          fill: paints.between([0, 180], [0, 214], ...upper),
          ...gleam(paints, 0.55, 180, 204),
        }),
    both(bumper, gap(208, 226)),
    both(bumper, { fill: paints.between([0, 190], [0, 300], ...lower), ...gleam(paints, 0.75, 190, 250) }),
    path(pathThrough(symmetric(shell)), gap(230, 300)),
  ].join('');
}

export function shell(paints: Paints, folder: string, body: Body, edition: Edition): Markup {
  const { shell: colour, grips = colour, texture = 'dots', ornament } = edition;
  const outline = pathThrough(symmetric(body.shell));
  const isDark = lightness(colour) < 0.5;
  const end = body.seam.at(-1)!;
  const corners: Point[] = [end, [end[0], 510], [750, 510], [750, body.seam[0]![1]]];
  const isClear = grips === 'none';
  const grip = [...body.seam, ...corners.flatMap((corner) => [corner, corner]), body.seam[0]!];
  return (
    path(outline, { fill: colour }) +
    group(
      { 'clip-path': paints.clip(path(outline, {})) },
      ornament?.(paints, body) ?? '',
      isClear ? '' : both(grip, { fill: grips }) + both(grip, { fill: textured(paints, grips, texture) }),
      light(paints, body, edition),
      panel(paints, folder, edition.panel),
      both(
        body.seam,
        { fill: 'none', stroke: faint('#ffffff', isDark ? 0.14 : 0.8), transform: 'translate(0 1)' },
        false,
      ),
      both(body.seam, { fill: 'none', stroke: faint('#000000', isDark ? 0.85 : 0.4) }, false),
    ) +
    path(outline, {
      fill: 'none',
      stroke: paints.between(
        [0, 198],
        [0, 500],
        faint('#ffffff', 0.8),
        faint('#ffffff', 0.22),
        faint('#ffffff', 0.5),
      ),
    })
  );
}
