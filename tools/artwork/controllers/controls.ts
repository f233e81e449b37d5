import { armWidth } from '../../../ui/widgets/pictures/key-shapes.ts';
import { pillPath, type Point } from '../../../ui/widgets/pictures/outline.ts';
import {
  circle,
  darker,
  ellipse,
  faint,
  group,
  lighter,
  lightness,
  line,
  mix,
  path,
  type Attributes,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import { letters, signs } from '../kit/signs.ts';
import type { Edition } from './editions.ts';

const centre: Point = [0, 0];
const moved = ([x, y]: Point): Attributes => ({ transform: `translate(${x} ${y})` });

/** The edge of a hole: its upper side lies in shadow, its lower one catches the light. */
const lip = (paints: Paints, ground: string): string =>
  paints.down(darker(ground, 0.42), [0.5, darker(ground, 0.12)], mix(ground, '#ffffff', 0.6));

const socket = (paints: Paints, r: number, ground: string): Markup =>
  circle(centre, r + 1.8, { fill: lip(paints, ground) }) +
  circle(centre, r, { fill: paints.down('#030305', '#15161a', '#26272d') });

/** A rubber cap with a milled rim and a hollow for the thumb, in a socket with a metal ring. */
export function stick(
  paints: Paints,
  at: Point,
  r: number,
  { shell, sticks: cap, rings: ring }: Edition,
): Markup {
  const margin = r * 0.235;
  const milled = (stroke: string, dash: string): Markup =>
    circle(centre, r * 0.9, { fill: 'none', stroke, 'stroke-width': r * 0.15, 'stroke-dasharray': dash });
  const metal = paints.down(lighter(ring, 0.6), ring, darker(ring, 0.5), ring, lighter(ring, 0.4));
  const depth = lightness(cap) < 0.5 ? 1 : 0.5;
  return group(
    moved(at),
    socket(paints, r + margin + 1.2, shell),
    circle(centre, r + margin, line(metal, 2.2)),
    ellipse([0, r * 0.2], [r * 1.14, r * 1.08], {
      fill: paints.round([0.5, 0.5], 0.5, [0.72, '#000000'], [1, '#00000000']),
    }),
    circle(centre, r, { fill: paints.down(lighter(cap, 0.36), [0.3, cap], [1, darker(cap, 0.6 * depth)]) }),
    milled(faint('#000000', 0.55 * depth), '1.3 1.5'),
    milled(paints.down(faint('#ffffff', 0.22), [0.5, '#ffffff00']), '.7 2.1'),
    circle(centre, r * 0.81, { fill: paints.down(darker(cap, 0.35 * depth), lighter(cap, 0.34)) }),
    circle(centre, r * 0.77, {
      fill: paints.down(darker(cap, 0.5 * depth), [0.6, darker(cap, 0.08)], lighter(cap, 0.16)),
    }),
    ellipse([0, r * 0.28], [r * 0.52, r * 0.36], {
      fill: paints.round([0.5, 0.5], 0.5, faint('#ffffff', 0.1), '#ffffff00'),
    }),
    path(`M${-r * 0.78} ${-r * 0.6}A${r * 0.985} ${r * 0.985} 0 0 1 ${r * 0.78} ${-r * 0.6}`, {
      ...line(paints.across('#ffffff00', faint('#ffffff', 0.6), '#ffffff00')),
    }),
  );
}

/** A plus with round corners: `a` to its ends, `b` half as wide as an arm. */
const cross = (a: number, b: number, c = 3): string =>
  `M${-b} ${c - a}q0 ${-c} ${c} ${-c}H${b - c}q${c} 0 ${c} ${c}V${-b}H${a - c}q${c} 0 ${c} ${c}V${b - c}` +
  `q0 ${c} ${-c} ${c}H${b}V${a - c}q0 ${c} ${-c} ${c}H${c - b}q${-c} 0 ${-c} ${-c}V${b}H${c - a}` +
  `q${-c} 0 ${-c} ${-c}V${c - b}q0 ${-c} ${c} ${-c}H${-b}Z`;

export function dPad(paints: Paints, at: Point, r: number, { shell, keys: key }: Edition): Markup {
  const half = r * armWidth;
  const slope = (transform: string, fill: string): Markup =>
    path(`M${-half} ${1 - r}H${half}L${half * 0.5} ${-half}H${-half * 0.5}Z`, { fill, transform });
  return group(
    moved(at),
    socket(paints, r + 5, shell),
    path(cross(r, half), { fill: faint('#000000', 0.55), transform: 'translate(0 4)' }),
    path(cross(r, half), { fill: paints.down(lighter(key, 0.5), darker(key, 0.72)) }),
    path(cross(r - 1, half - 1), { fill: paints.down(lighter(key, 0.16), key, darker(key, 0.3)) }),
    slope('', faint('#000000', 0.1)),
    slope('rotate(90)', faint('#000000', 0.2)),
    slope('rotate(180)', faint('#ffffff', 0.12)),
    slope('rotate(270)', faint('#000000', 0.2)),
    circle(centre, half * 0.82, { fill: paints.down(darker(key, 0.5), lighter(key, 0.22)) }),
  );
}

export function faceKey(
  paints: Paints,
  at: Point,
  r: number,
  letter: keyof typeof letters,
  look: Edition,
): Markup {
  const { shell, keys: key } = look;
  return group(
    moved(at),
    socket(paints, r + 1.4, shell),
    circle(centre, r, { fill: paints.down(lighter(key, 0.55), [0.4, key], darker(key, 0.62)) }),
    circle(centre, r - 1.2, {
      fill: paints.round([0.5, 0.15], 0.95, lighter(key, 0.22), [0.5, key], darker(key, 0.42)),
    }),
    path(letters[letter], { ...line(look.letters, 1.9), transform: `scale(${r / 16})` }),
    ellipse([0, -r * 0.5], [r * 0.72, r * 0.38], {
      fill: paints.down(faint('#ffffff', 0.4), faint('#ffffff', 0.02)),
    }),
  );
}

export function smallKey(
  paints: Paints,
  at: Point,
  name: string,
  ground: string,
  { keys: key, letters: ink }: Edition,
): Markup {
  const sign = signs[name];
  const width = sign ? 18.4 : 11;
  const pill = (more: number, fill: string): Markup =>
    path(pillPath(centre, width + more, 9.4 + more), { fill });
  return group(
    moved(at),
    pill(3.6, lip(paints, ground)),
    pill(1.6, '#08080b'),
    pill(0, paints.down(lighter(key, 0.42), [0.35, key], darker(key, 0.5))),
    sign ? path(sign, line(ink, 0.9)) : '',
  );
}

export const homeKey = (
  paints: Paints,
  at: Point,
  r: number,
  ground: string,
  { keys: key, accent }: Edition,
): Markup =>
  group(
    moved(at),
    socket(paints, r + 1, ground),
    circle(centre, r, { fill: paints.down(lighter(key, 0.5), [0.4, key], darker(key, 0.6)) }),
    circle(centre, r - 1, { fill: paints.down(lighter(key, 0.1), darker(key, 0.25)) }),
    path(signs.PS!, { ...line(accent, 2.4), transform: `scale(${r / 14})` }),
  );

/** Looks out from behind the upper edge. */
export const topKey = (paints: Paints, at: Point, { bumpers }: Edition): Markup =>
  group(
    moved(at),
    path(pillPath(centre, 31, 18), { fill: faint('#000000', 0.6) }),
    path(pillPath(centre, 28.6, 15.6), {
      fill: paints.down(lighter(bumpers, 0.5), [0.25, bumpers], darker(bumpers, 0.5)),
    }),
  );
