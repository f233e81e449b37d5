import type { Point } from '../../../ui/widgets/pictures/outline.ts';
import {
  circle,
  darker,
  ellipse,
  faint,
  group,
  lighter,
  lightness,
  line,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';
import { centre, movedTo, roundLight, socket } from './sockets.ts';

/** The radius of the ring, in radii of the cap. */
export const stickSocket = 1.235;

/** Turned metal, which mirrors the lamps several times. */
function metalRing(paints: Paints, r: number, colour: string): Markup {
  const bright = lighter(colour, 0.5);
  const dark = darker(colour, 0.5);
  const turned = paints.across(
    dark,
    [0.14, bright],
    [0.32, colour],
    [0.5, lighter(colour, 0.75)],
    [0.68, colour],
    [0.86, bright],
    dark,
  );
  const shaded = paints.down(
    faint('#ffffff', 0.35),
    [0.4, '#ffffff00'],
    [0.7, '#00000000'],
    faint('#000000', 0.5),
  );
  return [turned, shaded].map((paint) => circle(centre, r, line(paint, 2.4))).join('');
}

/** A rubber cap with a milled rim, in a socket with a metal ring. */
export function stick(
  paints: Paints,
  at: Point,
  r: number,
  { shell, sticks: colour, rings }: Edition,
): Markup {
  const outer = r * stickSocket;
  const isDark = lightness(colour) < 0.5;
  const milled = (stroke: string, dash: string): Markup =>
    circle(centre, r * 0.92, { fill: 'none', stroke, 'stroke-width': r * 0.1, 'stroke-dasharray': dash });
  return group(
    movedTo(at),
    socket(paints, outer + 1.4, shell),
    metalRing(paints, outer, rings),
    ellipse([0, r * 0.17], [r * 1.12, r * 1.1], {
      fill: paints.round([0.5, 0.5], 0.5, [0.8, '#000000'], [1, '#00000000']),
    }),
    circle(centre, r, { fill: colour }),
    roundLight(paints, r, 'stick', 'touch', colour),
    milled(faint('#000000', isDark ? 0.6 : 0.3), '1.3 1.5'),
    milled(paints.down(faint('#ffffff', 0.3), [0.45, '#ffffff00']), '.5 2.3'),
  );
}
