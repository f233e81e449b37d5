import type { Point } from '../../../ui/widgets/pictures/outline.ts';
import {
  circle,
  darker,
  ellipse,
  withOpacity,
  group,
  lighter,
  lightness,
  line,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';
import { centre, moveTo, roundLight, socket } from './sockets.ts';

/** The radius of the ring around a stick, as a multiple of the cap's radius. */
export const stickSocket = 1.235;

/** Draws a ring of turned metal, which reflects the lamps in several places. */
function metalRing(paints: Paints, r: number, colour: string): Markup {
  const bright = lighter(colour, 0.5);
  const dark = darker(colour, 0.5);
  const turned = paints.gradientAcross(
    dark,
    [0.14, bright],
    [0.32, colour],
    [0.5, lighter(colour, 0.75)],
    [0.68, colour],
    [0.86, bright],
    dark,
  );
  const shaded = paints.gradientDown(
    withOpacity('#ffffff', 0.35),
    [0.4, '#ffffff00'],
    [0.7, '#00000000'],
    withOpacity('#000000', 0.5),
  );
  return [turned, shaded].map((paint) => circle(centre, r, line(paint, 2.4))).join('');
}

/** Draws a stick: a rubber cap with a milled rim, in a socket with a metal ring. */
export function stick(
  paints: Paints,
  at: Point,
  r: number,
  { shell, sticks: colour, rings }: Edition,
): Markup {
  const outer = r * stickSocket;
  const isDark = lightness(colour) < 0.5;
  const milledRim = (stroke: string, dash: string): Markup =>
    circle(centre, r * 0.92, { fill: 'none', stroke, 'stroke-width': r * 0.1, 'stroke-dasharray': dash });
  return group(
    moveTo(at),
    socket(paints, outer + 1.4, shell),
    metalRing(paints, outer, rings),
    ellipse([0, r * 0.17], [r * 1.12, r * 1.1], {
      fill: paints.radialGradient([0.5, 0.5], 0.5, [0.8, '#000000'], [1, '#00000000']),
    }),
    circle(centre, r, { fill: colour }),
    roundLight(paints, r, 'stick', 'touch', colour),
    milledRim(withOpacity('#000000', isDark ? 0.6 : 0.3), '1.3 1.5'),
    milledRim(paints.gradientDown(withOpacity('#ffffff', 0.3), [0.45, '#ffffff00']), '.5 2.3'),
  );
}
