import { expect, it } from 'vitest';
import { pickInDetail, pickInShortList } from './key-picks.ts';

it.each([
  ['', 'CRO', 'CRO.'],
  ['CRO', 'CRO', '.'],
  ['CRO KB_A', 'MS_BUTTON4', 'MS_BUTTON4.'],
])('with a single target, "%s" and a pick of "%s" give "%s"', (targets, target, expected) => {
  const picked = pickInDetail(targets.split(' ').filter(Boolean), target, { allowsSeveral: false });
  expect(picked.targets.join(' ') + (picked.closesDialog ? '.' : '')).toBe(expected);
});

it.each([
  ['CRO', 'KB_A', 'CRO KB_A', 'KB_A'],
  ['CRO KB_A', 'CRO', 'KB_A', 'KB_A'],
  ['KB_A KB_B KB_C', 'KB_D', 'KB_B KB_C KB_D.', 'KB_B KB_C KB_D.'],
  ['KB_A KB_NUM_5', 'KB_B', 'KB_A KB_NUM_5 KB_B.', 'KB_A KB_NUM_5 KB_B.'],
  ['KB_A', 'KB_NUM_VOL_UP', 'KB_A KB_NUM_VOL_UP', 'KB_NUM_VOL_UP'],
  ['KB_NUM_VOL_UP', 'KB_A', 'KB_NUM_VOL_UP KB_A', 'KB_A'],
  ['LSUp', 'CRO', 'LSUp CRO', 'LSUp CRO'],
])(
  'with several targets, "%s" and a pick of "%s" give "%s", or "%s" if all must be of one kind',
  (targets, target, ...expected) => {
    const results = [false, true].map((allowsOneKindOnly) => {
      const picked = pickInDetail(targets.split(' '), target, { allowsSeveral: true, allowsOneKindOnly });
      return picked.targets.join(' ') + (picked.closesDialog ? '.' : '');
    });
    expect(results).toEqual(expected);
  },
);

it('removes a mapping after a pick of the key itself, or of its target, unless the model keeps that', () => {
  expect(pickInShortList('L1', ['CRO'], 'L1')).toEqual([]);
  expect(pickInShortList('L1', ['CRO'], 'CRO')).toEqual([]);
  expect(pickInShortList('L1', ['CRO'], 'CRO', true)).toEqual(['CRO']);
});
