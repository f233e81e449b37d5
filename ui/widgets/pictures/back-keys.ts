import { rowsFor, someRows, type ModelName } from '#common/models.ts';
import { points, type Box, type Point } from './outline.ts';

/** The shape of a key on the back, as it is drawn below the controller. Keys for the right hand mirror it. */
interface BackKeyForm {
  width: number;
  height: number;
  outline: readonly Point[];
  /** The grooves that give fingers a hold, as path data. */
  grooves?: string;
}

const blade: BackKeyForm = {
  width: 56,
  height: 86,
  outline: points('20 4, 44 8, 52 30, 44 62, 24 82, 8 74, 6 40'),
  grooves: 'M18 34L42 38M16 44L41 48M15 54L37 58',
};
const paddle: BackKeyForm = {
  width: 56,
  height: 70,
  outline: points('30 4, 48 9, 52 28, 44 54, 26 66, 8 60, 7 36, 14 14'),
  grooves: 'M19 28L43 32M17 37L42 41M16 46L38 50',
};
const tab: BackKeyForm = { width: 36, height: 30, outline: points('3 9, 33 3!, 33 27!, 8 26') };
const bridge: BackKeyForm = { width: 98, height: 30, outline: points('2 3!, 96 3!, 96 27!, 2 27!') };
const rod: BackKeyForm = {
  width: 80,
  height: 45,
  outline: points('4 22, 24 9, 64 7, 76 18, 66 32, 34 38, 10 34'),
  grooves: 'M28 17L25 30M39 16L37 29M50 15L49 27',
};
const fin: BackKeyForm = {
  width: 82,
  height: 59,
  outline: points('6 16, 34 4, 70 10, 77 30, 56 52, 26 54, 8 40'),
  grooves: 'M28 20L24 38M40 18L38 37M52 18L52 36',
};

/** A key on the back of a controller, with its place on the drawing plane. */
export interface BackKey extends Box {
  /** The name of its picture in the edition's folder. */
  name: string;
  /** Its name in profiles. Undefined for the plate between two keys. */
  key?: string;
  form: BackKeyForm;
}

const backKey = (name: string, form: BackKeyForm, [x, y]: Point, key?: string): BackKey => ({
  name,
  key,
  form,
  x,
  y,
  width: form.width,
  height: form.height,
});

/** A left and a right key. Their pictures are numbered from 4, as L3 and R3 are the sticks. Profiles count from 1. */
const pair = (number: 1 | 2 | 3, form: BackKeyForm, left: Point, right: Point): BackKey[] => [
  backKey(`L${number + 3}`, form, left, `FL${number}`),
  backKey(`R${number + 3}`, form, right, `FR${number}`),
];

const blades = pair(1, blade, [420, 445], [523, 445]);
const paddles = pair(1, paddle, [435, 445], [508, 445]);
const plate = [...pair(1, tab, [405, 490], [539, 490]), backKey('L4R4', bridge, [441, 490])];

/** The usual places: between the grips. */
const backKeys = rowsFor<ModelName, readonly BackKey[]>({
  V6: blades,
  H5ProCE: blades,
  W4_8K: [...pair(2, paddle, [420, 490], [523, 490]), ...pair(3, rod, [397, 595], [523, 595])],
  Z9Pro: paddles,
  Z9CE: paddles,
  Z9Lite: paddles,
  Z8MPro: plate,
  Z8M2: plate,
  P6S: plate,
  Z9XS: pair(1, fin, [354, 477], [567, 477]),
});
/** For models whose keys would be in the way of the lines on the mapping page, if they had their usual places. */
const closerBackKeys = someRows<readonly BackKey[]>({
  Z9XS: pair(1, fin, [416, 437], [514, 437]),
});

/** `closer` leaves room for lines that lead to the keys. */
export type BackKeysPlace = 'usual' | 'closer';

export const backKeysOf = (model: ModelName, place: BackKeysPlace = 'usual'): readonly BackKey[] =>
  (place === 'closer' && closerBackKeys[model]) || backKeys[model];
