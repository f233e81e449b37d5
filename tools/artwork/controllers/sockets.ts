import type { Point } from '../../../ui/widgets/pictures/outline.ts';
import {
  circle,
  darker,
  withOpacity,
  lightness,
  line,
  mix,
  type Attributes,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import { smoothStep } from '../kit/relief.ts';
import { drawLight, sampleSurface } from '../kit/lighting.ts';
import { cached } from '../kit/cached.ts';
import { finishOn, type FinishName } from './materials.ts';

/** Keys, sticks and the D-pad are drawn around this point, and then moved to their place. */
export const centre: Point = [0, 0];
/** The attribute that moves a part to its place. */
export const moveTo = ([x, y]: Point): Attributes => ({ transform: `translate(${x} ${y})` });

/** Draws the shadow of a round part. It is soft, larger than the part, and lies further down. */
export const castShadow = (paints: Paints, [x, y]: Point, r: number, background: string): Markup => {
  const strength = lightness(background) < 0.5 ? 0.55 : 0.34;
  const shadow = paints.radialGradient(
    [0.5, 0.5],
    0.5,
    [0.55, withOpacity('#000000', strength)],
    [0.8, withOpacity('#000000', strength * 0.3)],
    '#00000000',
  );
  return circle([x, y + 0.4 * r], 1.2 * r, { fill: shadow });
};

/** The fill for the edge of a hole: the upper side is in shadow, the lower one reflects the light. */
export const edgeOfHole = (paints: Paints, background: string): string =>
  paints.gradientDown(
    darker(background, 0.5),
    [0.5, darker(background, 0.2)],
    mix(background, '#ffffff', 0.5),
  );

/** Draws the round hole in which a key or stick sits. */
export const socket = (paints: Paints, r: number, background: string): Markup =>
  circle(centre, r + 1.4, { fill: edgeOfHole(paints, background) }) +
  circle(centre, r, { fill: paints.gradientDown('#010102', '#0c0d10', '#1d1e23') });

/** The height of round parts at a distance from their middle. Both are multiples of the radius. */
const profiles = {
  dome: (distance: number) => 0.42 * Math.sqrt(1.2 - distance * distance),
  /** A stick has a hollow for the thumb and a round rim. */
  stick: (distance: number) =>
    0.1 * Math.exp(-(((distance - 0.84) / 0.08) ** 2)) +
    0.16 * Math.min(distance, 0.8) ** 2 -
    0.2 * smoothStep(0.88, 1.04, distance),
  button: (distance: number) => 0.05 * distance ** 2 - 0.4 * smoothStep(0.72, 1.1, distance),
};

/** Draws the light on a round part, and its edge. */
export function roundLight(
  paints: Paints,
  r: number,
  profile: keyof typeof profiles,
  finish: FinishName,
  colour: string,
): Markup {
  const surface = finishOn(finish, colour);
  const light = cached([profile, r, surface], () => {
    const relief = (x: number, y: number): number => {
      const distance = Math.hypot(x, y) / r;
      return distance < 1.04 ? profiles[profile](distance) * r : NaN;
    };
    const box = { x: -r, y: -r, width: 2 * r, height: 2 * r };
    return drawLight(sampleSurface(relief, box, r > 20 ? 1 : 0.5), () => surface);
  });
  const edge = paints.gradientDown(
    withOpacity('#ffffff', 0.4),
    [0.35, '#ffffff00'],
    [0.6, withOpacity('#000000', 0.45)],
    withOpacity('#000000', 0.75),
  );
  return paints.reuse(light) + circle(centre, r, line(edge));
}
