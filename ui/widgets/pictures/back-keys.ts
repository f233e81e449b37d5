import { modelTableFor, withRowsOfRelatives, type ModelName } from '#common/models.ts';
import { MIDDLE, parsePoints, type Box, type Point } from './outline.ts';

/** The shape of a left key on a controller's back. The right key is its mirror image. */
interface BackKeyForm {
  width: number;
  height: number;
  /** The outline of the key, measured from the upper left corner of the key's box. */
  outline: readonly Point[];
  /** The grooves on the key, as SVG path data. */
  grooves?: string;
}

const blade: BackKeyForm = {
  width: 56,
  height: 86,
  outline: parsePoints('20 4, 44 8, 52 30, 44 62, 24 82, 8 74, 6 40'),
  grooves: 'M18 34L42 38M16 44L41 48M15 54L37 58',
};
const paddle: BackKeyForm = {
  width: 56,
  height: 70,
  outline: parsePoints('30 4, 48 9, 52 28, 44 54, 26 66, 8 60, 7 36, 14 14'),
  grooves: 'M19 28L43 32M17 37L42 41M16 46L38 50',
};
const tab: BackKeyForm = { width: 36, height: 30, outline: parsePoints('3 9, 33 3!, 33 27!, 8 26') };
const bridge: BackKeyForm = { width: 98, height: 30, outline: parsePoints('2 3!, 96 3!, 96 27!, 2 27!') };
const rod: BackKeyForm = {
  width: 80,
  height: 45,
  outline: parsePoints('4 22, 24 9, 64 7, 76 18, 66 32, 34 38, 10 34'),
  grooves: 'M28 17L25 30M39 16L37 29M50 15L49 27',
};
const fin: BackKeyForm = {
  width: 82,
  height: 59,
  outline: parsePoints('6 16, 34 4, 70 10, 77 30, 56 52, 26 54, 8 40'),
  grooves: 'M28 20L24 38M40 18L38 37M52 18L52 36',
};

/** A key on a controller's back, with its place in the controller's picture. */
export interface BackKey extends Box {
  /** The name of the picture that shows the key, such as "L4". */
  name: string;
  /** The key's name in profiles, such as "FL1". Undefined for the plate between two keys, which isn't a key. */
  key?: string;
  form: BackKeyForm;
}

/** A key on a controller's back. `x` and `y` are its upper left corner in the controller's picture. */
function placed(form: BackKeyForm, [x, y]: Point, names: Pick<BackKey, 'name' | 'key'>): BackKey {
  return { ...names, form, x, y, width: form.width, height: form.height };
}

/**
 * A left and a right key on a controller's back, as far from the middle as each other. `x` and `y` are the upper left
 * corner of the left key. Profiles call the first pair FL1 and FR1, but pictures L4 and R4, since L3 and R3 are the
 * sticks.
 */
const pair = (number: 1 | 2 | 3, form: BackKeyForm, [x, y]: Point): BackKey[] => [
  placed(form, [x, y], { name: `L${number + 3}`, key: `FL${number}` }),
  placed(form, [2 * MIDDLE - x - form.width, y], { name: `R${number + 3}`, key: `FR${number}` }),
];

const blades = pair(1, blade, [420, 445]);
const paddles = pair(1, paddle, [435, 445]);
/** Two keys on a controller's back with a plate between them. */
const plate = [
  ...pair(1, tab, [415, 490]),
  placed(bridge, [MIDDLE - bridge.width / 2, 490], { name: 'L4R4' }),
];

/** The keys on the back of each model. Pictures show them below the controller, between its grips. */
const backKeys = modelTableFor<ModelName, readonly BackKey[]>({
  V6: blades,
  H5ProCE: blades,
  W4_8K: [...pair(2, paddle, [420, 490]), ...pair(3, rod, [397, 595])],
  Z9Pro: paddles,
  Z9CE: paddles,
  Z9Lite: paddles,
  Z8MPro: plate,
  Z8M2: plate,
  P6S: plate,
  Z9XS: pair(1, fin, [353, 477]),
});
/** The keys on the back of each model that shows them in another place on the mapping page: see `BackKeysPlace`. */
const closerBackKeys = withRowsOfRelatives<readonly BackKey[]>({
  Z9XS: pair(1, fin, [410, 437]),
});

/**
 * Where a picture shows the keys on a controller's back. The mapping page shows them "closer" to the controller if they
 * would otherwise be in the way of the lines to other keys.
 */
export type BackKeysPlace = 'usual' | 'closer';

/** The keys on the back of a model, and the plate between two keys, if there is one. */
export const backKeysOf = (model: ModelName, place: BackKeysPlace = 'usual'): readonly BackKey[] =>
  (place === 'closer' && closerBackKeys[model]) || backKeys[model];
