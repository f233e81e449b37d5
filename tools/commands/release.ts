import { join, relative } from 'node:path';
import { isSigned } from '../programs/windows-file.ts';
import { findBinaries } from '../release/find-binaries.ts';
import { missingFirmwareFiles, packagesWithoutNotes } from '../build/firmware-files.ts';
import { missingLibraries } from '../release/needed-libraries.ts';
import { makeRelease } from '../release/make-release.ts';
import { inProject, root } from '../project.ts';

const unsignedWarning = `
The installer is not signed. Windows will warn of it, and a signed program doesn’t take it as its update.
What it installs takes any update from the release host, whoever made that.
To sign it, name the file of the certificate in CSC_LINK, and its password in CSC_KEY_PASSWORD.`;

function printList(heading: string, items: string[]): void {
  if (items.length) console.log(['', heading, ...items.map((item) => `  ${item}`)].join('\n'));
}

/** Prints what the packed program lacks. Returns true if files are missing: notes for players are optional. */
function reportMissingFiles(resources: string): boolean {
  const firmwareFolder = join(resources, 'dfu');
  const firmwareFiles = missingFirmwareFiles(firmwareFolder);
  printList(
    'Controllers can’t be updated without these files, which belong into src/main/dfu:',
    firmwareFiles,
  );
  const libraries = missingLibraries(resources);
  printList('Windows can’t load native files without these libraries beside them:', libraries);
  const packages = packagesWithoutNotes(firmwareFolder);
  if (packages.length)
    console.log(`\nPlayers aren’t told what is new in ${packages.join(', ')}: see src/main/dfu/README.md.`);
  return firmwareFiles.length + libraries.length > 0;
}

/**
 * Makes the installer. The exit code is 1 if it lacks files. On other systems than Windows, which can't make it, this
 * only packs the program's files, and the exit code is always 0.
 */
export default async function release(): Promise<number> {
  const { resources, installer } = await makeRelease(inProject('release'));
  console.log('\nThe native packages have their binaries for 32-bit Windows:');
  for (const [name, file] of Object.entries(findBinaries(resources))) console.log(`  ${name}: ${file}`);
  const lacksFiles = reportMissingFiles(resources);
  if (!installer) {
    console.log(`\n${relative(root, resources)} holds what the installer brings besides Electron.`);
    console.log('The installer itself is not made: its tools need Windows. Run this command there.');
    return 0;
  }
  if (!isSigned(installer)) console.log(unsignedWarning);
  return lacksFiles ? 1 : 0;
}
