import type { ModelName } from '#common/models.ts';
import { bodyOf, modelOf } from '../../../ui/widgets/pictures/bodies.ts';
import { looseParts } from '../../../ui/widgets/pictures/loose-parts.ts';
import { pathThrough, type Point, points } from '../../../ui/widgets/pictures/outline.ts';
import {
  darker,
  faint,
  group,
  lighter,
  line,
  path,
  picture,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import type { Pictures } from '../pictures.ts';
import { editions, type Edition } from './editions.ts';
import { wallpaper, wallpaperSize } from './wallpaper.ts';

interface Part {
  width: number;
  height: number;
  /** Of the part for the left hand. */
  outline: readonly Point[];
  /** Where fingers find hold. */
  grooves?: string;
}

/** Keys on the back, as they are shown beside the controller. */
const blade: Part = {
  width: 56,
  height: 86,
  outline: points('20 4, 44 8, 52 30, 44 62, 24 82, 8 74, 6 40'),
  grooves: 'M18 34L42 38M16 44L41 48M15 54L37 58',
};
const tab: Part = {
  width: 36,
  height: 30,
  outline: points('3 9, 33 3!, 33 27!, 8 26'),
};
const bridge: Part = {
  width: 100,
  height: 30,
  outline: points('2 3!, 98 3!, 98 27!, 2 27!'),
};
const rod: Part = {
  width: 80,
  height: 33,
  outline: points('5 16, 30 7, 68 7, 75 18, 50 27, 14 28'),
  grooves: 'M28 12L26 21M38 11L37 20M48 11L48 20',
};
const fin: Part = {
  width: 82,
  height: 59,
  outline: points('6 16, 34 4, 70 10, 77 30, 56 52, 26 54, 8 40'),
  grooves: 'M28 20L24 38M40 18L38 37M52 18L52 36',
};

const hands = (left: string, right: string, part: Part): Record<string, Part> => ({
  [left]: part,
  [right]: part,
});
const plate = { ...hands('L4', 'R4', tab), L4R4: bridge };

const backKeys: Partial<Record<ModelName, Record<string, Part>>> = {
  V6: hands('L4', 'R4', blade),
  V7: hands('L4', 'R4', blade),
  Solvanta: hands('L4', 'R4', blade),
  H5ProCE: hands('L4', 'R4', blade),
  W4_8K: { ...hands('L5', 'R5', blade), ...hands('L6', 'R6', rod) },
  Z9Pro: hands('L4', 'R4', blade),
  Z9CE: hands('L4', 'R4', blade),
  Z8MPro: plate,
  Z8M2: plate,
  P6S: plate,
  Z9XS: hands('L4', 'R4', fin),
};

/** A loose plastic part, with a hollow round a point. */
const piece = (paints: Paints, d: string, [x, y]: Point, colour: string): Markup =>
  path(d, { fill: faint('#000000', 0.3), transform: 'translate(0 1.4)' }) +
  path(d, {
    fill: paints.down(lighter(colour, 0.42), [0.25, colour], darker(colour, 0.42)),
    stroke: paints.down(faint('#ffffff', 0.75), faint('#ffffff', 0.14)),
    'stroke-width': 0.9,
  }) +
  path(d, {
    fill: paints.down(faint('#000000', 0.3), [0.5, faint('#000000', 0.04)], faint('#ffffff', 0.3)),
    transform: `translate(${x} ${y}) scale(.76) translate(${-x} ${-y})`,
  });

function backKey(name: string, { width, height, outline, grooves = '' }: Part, { bumpers }: Edition): string {
  const turn = name.startsWith('R') ? `matrix(-1 0 0 1 ${width} 0)` : undefined;
  return picture({ x: 0, y: 0, width, height }, (paints) =>
    group(
      { transform: turn },
      piece(paints, pathThrough(outline), [width / 2, height / 2], bumpers),
      path(grooves, { ...line(faint('#ffffff', 0.3), 1.6), transform: 'translate(0 .9)' }),
      path(grooves, line(faint('#000000', 0.5), 1.6)),
    ),
  );
}

type DrawPart = (folder: string, edition: Edition) => string;

/** Triggers that are shown apart, as a layer over the top of the cover. */
const triggerBox = looseParts.Z9XS!.triggers[0]!;
const looseTriggers: DrawPart = (folder, { triggers }) =>
  picture(triggerBox, (paints) => {
    const side = piece(paints, pathThrough(bodyOf(folder).looseTrigger!), [642, 150], triggers);
    return side + group({ transform: 'matrix(-1 0 0 1 1000 0)' }, side);
  });

const screen: DrawPart = (folder, edition) =>
  picture({ x: 0, y: 0, ...wallpaperSize }, (paints) => wallpaper(paints, folder, edition));

const layers: Partial<Record<ModelName, Record<string, DrawPart>>> = {
  P6S: { Screen: screen },
  Z9XS: { L2R2: looseTriggers },
};

/** The further pictures of an edition's folder, by their names. */
export function partPictures(folder: string): Pictures {
  const edition = editions[folder]!;
  const model = modelOf(folder);
  const keys = Object.entries(backKeys[model] ?? {}).map(
    ([name, part]) => [name, () => backKey(name, part, edition)] as const,
  );
  const others = Object.entries(layers[model] ?? {}).map(
    ([name, draw]) => [name, () => draw(folder, edition)] as const,
  );
  return Object.fromEntries([...keys, ...others]);
}
