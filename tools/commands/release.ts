import { relative } from 'node:path';
import { findBinaries } from '../release/find-binaries.ts';
import { canMakeInstaller, makeRelease } from '../release/make-release.ts';
import { inProject, root } from '../project.ts';

/** Makes the installer on Windows, and elsewhere all that it brings besides Electron. */
export default async function release(): Promise<void> {
  const resources = await makeRelease(inProject('release'));
  console.log('\nThe native packages have their binaries for 32-bit Windows:');
  for (const [name, file] of Object.entries(findBinaries(resources))) console.log(`  ${name}: ${file}`);
  if (canMakeInstaller) return;
  console.log(`\n${relative(root, resources)} holds what the installer brings besides Electron.`);
  console.log('The installer itself is not made: its tools need Windows. Run this command there.');
}
