import * as shapes from '../../../ui/widgets/pictures/key-shapes.ts';
import { pillPath, type Point } from '../../../ui/widgets/pictures/outline.ts';
import { letters, signs } from '../../../ui/widgets/pictures/signs.ts';
import {
  circle,
  darker,
  faint,
  group,
  lighter,
  line,
  path,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';
import { centre, lip, movedTo, roundLight, socket } from './sockets.ts';

export function faceKey(
  paints: Paints,
  at: Point,
  r: number,
  letter: keyof typeof letters,
  { shell, keys: colour, letters: ink }: Edition,
): Markup {
  return group(
    movedTo(at),
    socket(paints, r + 1.4, shell),
    circle(centre, r, { fill: colour }),
    path(letters[letter], { ...line(ink, 1.9), transform: `scale(${r / 16})` }),
    roundLight(paints, r, 'dome', 'clear', colour),
  );
}

export const homeKey = (
  paints: Paints,
  at: Point,
  r: number,
  ground: string,
  { keys: colour, accent }: Edition,
): Markup =>
  group(
    movedTo(at),
    socket(paints, r + 1, ground),
    circle(centre, r, { fill: colour }),
    path(signs.PS!, { ...line(accent, 2.4), transform: `scale(${r / 14})` }),
    roundLight(paints, r, 'button', 'clear', colour),
  );

export function smallKey(
  paints: Paints,
  at: Point,
  name: string,
  ground: string,
  { keys: colour, letters: ink }: Edition,
): Markup {
  const sign = signs[name];
  const { width, height } = sign ? shapes.smallKey : shapes.tinyKey;
  const pill = (more: number, fill: string): Markup =>
    path(pillPath(centre, width + more, height + more), { fill });
  return group(
    movedTo(at),
    pill(3.2, lip(paints, ground)),
    pill(1.6, '#08080b'),
    pill(
      0,
      paints.down(lighter(colour, 0.5), [0.2, lighter(colour, 0.12)], [0.6, colour], darker(colour, 0.5)),
    ),
    sign ? path(sign, line(ink, 0.9)) : '',
  );
}

/** Looks out from behind the upper edge. */
export const topKey = (paints: Paints, at: Point, { bumpers: colour }: Edition): Markup =>
  group(
    movedTo(at),
    path(pillPath(centre, 31, 18), { fill: faint('#000000', 0.6) }),
    path(pillPath(centre, 28.6, 15.6), {
      fill: paints.down(
        lighter(colour, 0.2),
        [0.1, lighter(colour, 0.65)],
        [0.24, lighter(colour, 0.1)],
        [0.5, colour],
        darker(colour, 0.6),
      ),
    }),
  );
