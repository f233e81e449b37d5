import { expect, it } from 'vitest';
import { pick, pickInstead } from './key-picks.ts';

it.each([
  ['', 'CRO', 'CRO.'],
  ['CRO', 'CRO', '.'],
  ['CRO KB_A', 'MS_BUTTON4', 'MS_BUTTON4.'],
])('of one target: "%s" and "%s" give "%s"', (targets, target, expected) => {
  const { targets: next, isLast } = pick(targets.split(' ').filter(Boolean), target, { isMultiple: false });
  expect(next.join(' ') + (isLast ? '.' : '')).toBe(expected);
});

it.each([
  ['CRO', 'KB_A', 'CRO KB_A', 'KB_A'],
  ['CRO KB_A', 'CRO', 'KB_A', 'KB_A'],
  ['KB_A KB_B KB_C', 'KB_D', 'KB_B KB_C KB_D.', 'KB_B KB_C KB_D.'],
  ['KB_A KB_NUM_5', 'KB_B', 'KB_A KB_NUM_5 KB_B.', 'KB_A KB_NUM_5 KB_B.'],
  ['KB_A', 'KB_NUM_VOL_UP', 'KB_A KB_NUM_VOL_UP', 'KB_NUM_VOL_UP'],
  ['KB_NUM_VOL_UP', 'KB_A', 'KB_NUM_VOL_UP KB_A', 'KB_A'],
  ['LSUp', 'CRO', 'LSUp CRO', 'LSUp CRO'],
])('of several targets: "%s" and "%s" give "%s", or of one kind "%s"', (targets, target, ...expected) => {
  const given = [false, true].map((isOfOneKind) => {
    const { targets: next, isLast } = pick(targets.split(' '), target, { isMultiple: true, isOfOneKind });
    return next.join(' ') + (isLast ? '.' : '');
  });
  expect(given).toEqual(expected);
});

it('ends a mapping with the key itself, and with its target where that is wished', () => {
  expect(pickInstead('L1', ['CRO'], 'L1')).toEqual([]);
  expect(pickInstead('L1', ['CRO'], 'CRO')).toEqual([]);
  expect(pickInstead('L1', ['CRO'], 'CRO', true)).toEqual(['CRO']);
});
