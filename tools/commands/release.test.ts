import { expect, it, vi } from 'vitest';
import { inProject } from '../project.ts';
import { makeRelease } from '../release/make-release.ts';
import release from './release.ts';

vi.mock('../release/make-release.ts');
vi.mock('../release/find-binaries.ts', () => ({ findBinaries: () => ({}) }));

// The maker of signtool.exe has signed it, while Setup.exe has no signature.
it.each([
  ['signtool.exe', false],
  ['Setup.exe', true],
])('warns the developer at the end if the installer is not signed: %s', async (name, isWarned) => {
  const vendor = inProject('node_modules/electron-winstaller/vendor');
  vi.mocked(makeRelease).mockResolvedValue({ resources: inProject('build'), installer: `${vendor}/${name}` });
  const log = vi.spyOn(console, 'log').mockReturnValue();
  await release();
  expect(String(log.mock.lastCall).includes('not signed')).toBe(isWarned);
});
