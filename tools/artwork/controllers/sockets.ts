import type { Point } from '../../../ui/widgets/pictures/outline.ts';
import {
  circle,
  darker,
  faint,
  lightness,
  line,
  mix,
  type Attributes,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import { smoothStep } from '../kit/forms.ts';
import { lightOn, surfaceOf } from '../kit/relief.ts';
import { remembered } from '../kit/remembered.ts';
import { finishOn, type FinishName } from './materials.ts';

/** What stands out of the shell is drawn round this point and then moved to its place. */
export const centre: Point = [0, 0];
export const movedTo = ([x, y]: Point): Attributes => ({ transform: `translate(${x} ${y})` });

/** Softer than the part itself, and further down. */
export const castShadow = (paints: Paints, [x, y]: Point, r: number, ground: string): Markup => {
  const strength = lightness(ground) < 0.5 ? 0.55 : 0.34;
  const shadow = paints.round(
    [0.5, 0.5],
    0.5,
    [0.55, faint('#000000', strength)],
    [0.8, faint('#000000', strength * 0.3)],
    '#00000000',
  );
  return circle([x, y + 0.4 * r], 1.2 * r, { fill: shadow });
};

/** The edge of a hole: its upper side lies in shadow, its lower one catches the light. */
export const lip = (paints: Paints, ground: string): string =>
  paints.down(darker(ground, 0.5), [0.5, darker(ground, 0.2)], mix(ground, '#ffffff', 0.5));

export const socket = (paints: Paints, r: number, ground: string): Markup =>
  circle(centre, r + 1.4, { fill: lip(paints, ground) }) +
  circle(centre, r, { fill: paints.down('#010102', '#0c0d10', '#1d1e23') });

/** Heights of round parts from their middle to their edge, both counted in radii. */
const profiles = {
  dome: (way: number) => 0.42 * Math.sqrt(1.2 - way * way),
  /** With a hollow for the thumb and a rounded rim. */
  stick: (way: number) =>
    0.1 * Math.exp(-(((way - 0.84) / 0.08) ** 2)) +
    0.16 * Math.min(way, 0.8) ** 2 -
    0.2 * smoothStep(0.88, 1.04, way),
  button: (way: number) => 0.05 * way ** 2 - 0.4 * smoothStep(0.72, 1.1, way),
};

/** Light on a round part, and its edge. */
export function roundLight(
  paints: Paints,
  r: number,
  profile: keyof typeof profiles,
  finish: FinishName,
  colour: string,
): Markup {
  const surface = finishOn(finish, colour);
  const light = remembered([profile, r, surface], () => {
    const relief = (x: number, y: number): number => {
      const way = Math.hypot(x, y) / r;
      return way < 1.04 ? profiles[profile](way) * r : NaN;
    };
    const box = { x: -r, y: -r, width: 2 * r, height: 2 * r };
    return lightOn(surfaceOf(relief, box, r > 20 ? 1 : 0.5), () => surface);
  });
  const edge = paints.down(
    faint('#ffffff', 0.4),
    [0.35, '#ffffff00'],
    [0.6, faint('#000000', 0.45)],
    faint('#000000', 0.75),
  );
  return paints.stamp(light) + circle(centre, r, line(edge));
}
