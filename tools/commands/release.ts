import { join, relative } from 'node:path';
import { isSigned } from '../programs/windows-file.ts';
import { findBinaries } from '../release/find-binaries.ts';
import { missingFirmware, packagesWithoutNotes } from '../build/firmware-files.ts';
import { missingLibraries } from '../release/needed-libraries.ts';
import { makeRelease } from '../release/make-release.ts';
import { inProject, root } from '../project.ts';

const unsignedWarning = `
The installer is not signed. Windows will warn of it, and a signed program doesn’t take it as its update.
What it installs takes any update from the release host, whoever made that.
To sign it, name the file of the certificate in CSC_LINK, and its password in CSC_KEY_PASSWORD.`;

/** Makes the installer on Windows. On other systems, it only packs the files to install, without Electron. */
export default async function release(): Promise<number> {
  const { resources, installer } = await makeRelease(inProject('release'));
  console.log('\nThe native packages have their binaries for 32-bit Windows:');
  for (const [name, file] of Object.entries(findBinaries(resources))) console.log(`  ${name}: ${file}`);
  const missingFiles = [...missingFirmware(join(resources, 'dfu')), ...missingLibraries(resources)];
  if (missingFiles.length) {
    console.log('\nControllers can’t be updated without these files, which belong into src/main/dfu:');
    for (const name of missingFiles) console.log(`  ${name}`);
  }
  const withoutNotes = packagesWithoutNotes(join(resources, 'dfu'));
  if (withoutNotes.length)
    console.log(
      `\nPlayers aren’t told what is new in ${withoutNotes.join(', ')}: see src/main/dfu/README.md.`,
    );
  if (installer) {
    if (!isSigned(installer)) console.log(unsignedWarning);
    return missingFiles.length ? 1 : 0;
  }
  console.log(`\n${relative(root, resources)} holds what the installer brings besides Electron.`);
  console.log('The installer itself is not made: its tools need Windows. Run this command there.');
  return 0;
}
