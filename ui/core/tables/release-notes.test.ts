import { expect, it } from 'vitest';
import { releaseNotes } from './release-notes.ts';

it.each([
  ['P6S', 'ja', 'Update Explanation'],
  ['V6Dongle', 'zh_hans', '更新说明'],
  ['YQDongle', 'en_US', 'Version 0250917A - 2025.09.17'],
  ['Z9XS', 'en_US', undefined],
  ['toString', 'en_US', undefined],
  [undefined, undefined, undefined],
])('has the notes for %s in %s below "%s"', (identifier, language, heading) => {
  expect(releaseNotes(identifier, language)?.heading).toBe(heading);
});
