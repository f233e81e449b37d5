import { expect, it, vi } from 'vitest';
import { inProject } from '../project.ts';
import { makeRelease } from '../release/make-release.ts';
import release from './release.ts';

vi.mock('../release/make-release.ts');
vi.mock('../release/find-binaries.ts', () => ({ findBinaries: () => ({}) }));

// The first was signed by its maker.
it.each([
  ['signtool.exe', false],
  ['Setup.exe', true],
])('says at its end when the installer is not signed: %s', async (name, isTold) => {
  const vendor = inProject('node_modules/electron-winstaller/vendor');
  vi.mocked(makeRelease).mockResolvedValue({ resources: inProject('build'), installer: `${vendor}/${name}` });
  const say = vi.spyOn(console, 'log').mockReturnValue();
  await release();
  expect(String(say.mock.lastCall).includes('not signed')).toBe(isTold);
});
