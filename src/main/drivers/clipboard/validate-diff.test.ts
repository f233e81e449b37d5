import { expect, it } from 'vitest';
import { validateDiffStrict } from './validate-diff.ts';

const base = { motor: { left: 3, isOn: true }, points: [1, 2], name: null };

it.each([
  ['nothing', {}, undefined],
  ['what the base knows', { motor: { left: 1 }, points: [], name: 'any' }, undefined],
  ['null for a number', { motor: { left: null } }, undefined],
  ['a further member that is allowed', { ProfileName: { any: 1 } }, undefined],
  ['no object', [1], ['DiffTypeInvalid', '']],
  ['an unknown member', { points: [3], extra: 1 }, ['DiffUnknownField', 'extra']],
  ['the allowed one elsewhere', { motor: { ProfileName: 1 } }, ['DiffUnknownField', 'motor.ProfileName']],
  ['what every object has', { motor: { toString: 1 } }, ['DiffUnknownField', 'motor.toString']],
  ['a text for a number', { motor: { isOn: false, left: '1' } }, ['DiffTypeMismatch', 'motor.left']],
  ['an object for a list', { points: {} }, ['DiffTypeMismatch', 'points']],
  ['null for an object', { motor: null }, ['DiffTypeMismatch', 'motor']],
])('checks %s', (_, diff, mismatch) => {
  const [errorCode, path] = mismatch ?? [];
  expect(validateDiffStrict(base, diff, { allowRootExtraKeys: ['ProfileName'] })).toEqual(
    mismatch ? { valid: false, errorCode, path } : { valid: true },
  );
});
