import { expect, it } from 'vitest';
import { KeyNames } from '#common/key-names.ts';
import { kindOf } from './key-kinds.ts';
import { keyboard, numPad } from './key-pads.ts';

/** Keys that both pads leave out, as most controllers can't press them. */
const missingKeys = ['KB_NUM_MIC_MUTE'];

it.each([
  ['Keyboard', keyboard],
  ['Numpad', numPad],
])('has every key of the kind "%s" once', (kind, { keys }) => {
  const names = keys.flatMap(({ name }) => name ?? []);
  const expected = Object.values(KeyNames.Button).filter((name) => kindOf(name) === kind);
  expect(names.toSorted()).toEqual(expected.filter((name) => !missingKeys.includes(name)).toSorted());
});
