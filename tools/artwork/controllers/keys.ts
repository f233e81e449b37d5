import type { Body } from '../../../ui/widgets/pictures/bodies.ts';
import * as shapes from '../../../ui/widgets/pictures/key-shapes.ts';
import { pillPath, type Point } from '../../../ui/widgets/pictures/outline.ts';
import { letters, signs } from '../../../ui/widgets/pictures/signs.ts';
import {
  circle,
  darker,
  withOpacity,
  group,
  lighter,
  lineStyle,
  path,
  type Markup,
  type SvgDefs,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';
import { holeEdgeFill, movedTo, origin, roundShading, socket } from './sockets.ts';

/** Draws one of the four round keys with letters: A, B, X or Y. */
export function faceKey(
  defs: SvgDefs,
  { position, radius, letter }: { position: Point; radius: number; letter: keyof typeof letters },
  { shellColour, keyColour, signColour }: Edition,
): Markup {
  // The letters were drawn for keys with a radius of 16.
  const letterStyle = { ...lineStyle(signColour, 1.9), transform: `scale(${radius / 16})` };
  return group(
    movedTo(position),
    socket(defs, radius + 1.4, shellColour),
    circle(origin, radius, { fill: keyColour }),
    path(letters[letter], letterStyle),
    roundShading(defs, { radius, crossSection: 'dome', finish: 'key', colour: keyColour }),
  );
}

export function homeKey(
  defs: SvgDefs,
  { home: position, homeKeyRadius: radius }: Body,
  colourAround: string,
  { keyColour, accentColour }: Edition,
): Markup {
  // The sign was drawn for a key with a radius of 14.
  const signStyle = { ...lineStyle(accentColour, 2.4), transform: `scale(${radius / 14})` };
  return group(
    movedTo(position),
    socket(defs, radius + 1, colourAround),
    circle(origin, radius, { fill: keyColour }),
    path(signs.PS!, signStyle),
    roundShading(defs, { radius, crossSection: 'button', finish: 'key', colour: keyColour }),
  );
}

/** Draws a small key in the middle of the controller, such as Start. Keys without a sign are even smaller. */
export function smallKey(
  defs: SvgDefs,
  { position, name }: { position: Point; name: string },
  colourAround: string,
  { keyColour, signColour }: Edition,
): Markup {
  const sign = signs[name];
  const { width, height } = sign ? shapes.smallKey : shapes.tinyKey;
  const pill = (margin: number, fill: string): Markup =>
    path(pillPath(origin, width + 2 * margin, height + 2 * margin), { fill });
  const hole = pill(1.6, holeEdgeFill(defs, colourAround)) + pill(0.8, '#08080b');
  const roundedSurface = defs.gradientDown(
    lighter(keyColour, 0.5),
    [0.2, lighter(keyColour, 0.12)],
    [0.6, keyColour],
    darker(keyColour, 0.5),
  );
  const key = pill(0, roundedSurface);
  return group(movedTo(position), hole, key, sign ? path(sign, lineStyle(signColour, 0.9)) : '');
}

/** Draws a small key between the bumpers, in their colour. The shell, which is drawn later, covers its lower part. */
export function topKey(defs: SvgDefs, position: Point, { bumperColour: colour }: Edition): Markup {
  const roundedSurface = defs.gradientDown(
    lighter(colour, 0.2),
    [0.1, lighter(colour, 0.65)],
    [0.24, lighter(colour, 0.1)],
    [0.5, colour],
    darker(colour, 0.6),
  );
  const [width, height, edgeWidth] = [28.6, 15.6, 1.2];
  const key = path(pillPath(origin, width, height), { fill: roundedSurface });
  const edgePath = pillPath(origin, width + 2 * edgeWidth, height + 2 * edgeWidth);
  const darkEdge = path(edgePath, { fill: withOpacity('#000000', 0.6) });
  return group(movedTo(position), darkEdge, key);
}
