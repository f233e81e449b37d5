import * as shapes from '../../../ui/widgets/pictures/key-shapes.ts';
import { pillPath, type Point } from '../../../ui/widgets/pictures/outline.ts';
import { letters, signs } from '../../../ui/widgets/pictures/signs.ts';
import {
  circle,
  darker,
  withOpacity,
  group,
  lighter,
  line,
  path,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';
import { centre, edgeOfHole, moveTo, roundLight, socket } from './sockets.ts';

/** Draws one of the four round keys with letters. */
export function faceKey(
  paints: Paints,
  at: Point,
  r: number,
  letter: keyof typeof letters,
  { shell, keys: colour, letters: ink }: Edition,
): Markup {
  return group(
    moveTo(at),
    socket(paints, r + 1.4, shell),
    circle(centre, r, { fill: colour }),
    path(letters[letter], { ...line(ink, 1.9), transform: `scale(${r / 16})` }),
    roundLight(paints, r, 'dome', 'clear', colour),
  );
}

/** Draws the home key with its sign. */
export const homeKey = (
  paints: Paints,
  at: Point,
  r: number,
  background: string,
  { keys: colour, accent }: Edition,
): Markup =>
  group(
    moveTo(at),
    socket(paints, r + 1, background),
    circle(centre, r, { fill: colour }),
    path(signs.PS!, { ...line(accent, 2.4), transform: `scale(${r / 14})` }),
    roundLight(paints, r, 'button', 'clear', colour),
  );

/** Draws a small key in the middle. Keys without a sign are even smaller. */
export function smallKey(
  paints: Paints,
  at: Point,
  name: string,
  background: string,
  { keys: colour, letters: ink }: Edition,
): Markup {
  const sign = signs[name];
  const { width, height } = sign ? shapes.smallKey : shapes.tinyKey;
  const pill = (margin: number, fill: string): Markup =>
    path(pillPath(centre, width + margin, height + margin), { fill });
  return group(
    moveTo(at),
    pill(3.2, edgeOfHole(paints, background)),
    pill(1.6, '#08080b'),
    pill(
      0,
      paints.gradientDown(
        lighter(colour, 0.5),
        [0.2, lighter(colour, 0.12)],
        [0.6, colour],
        darker(colour, 0.5),
      ),
    ),
    sign ? path(sign, line(ink, 0.9)) : '',
  );
}

/** Draws a key on the top of the controller. The upper edge of the shell hides its lower part. */
export const topKey = (paints: Paints, at: Point, { bumpers: colour }: Edition): Markup =>
  group(
    moveTo(at),
    path(pillPath(centre, 31, 18), { fill: withOpacity('#000000', 0.6) }),
    path(pillPath(centre, 28.6, 15.6), {
      fill: paints.gradientDown(
        lighter(colour, 0.2),
        [0.1, lighter(colour, 0.65)],
        [0.24, lighter(colour, 0.1)],
        [0.5, colour],
        darker(colour, 0.6),
      ),
    }),
  );
