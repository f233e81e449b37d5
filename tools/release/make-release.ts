import { appendFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Arch, build, Platform, type Configuration } from 'electron-builder';
import { makerConstants } from '../../src/main/support/maker-constants.ts';
import { buildIfStale } from '../build/freshness.ts';
import { buildAll } from '../build/parts.ts';
import { windowsPackages } from '../build/windows-packages.ts';
import { inProject, manifest, root } from '../project.ts';
import { licences } from './licences.ts';

/**
 * Electron's "fuses": switches in its .exe, which the packager sets. They consist of a marker, a version, the number of
 * switches and their states.
 */
const fuses = `dL7pKGdnNz796PbbjQWNKmHXBZaB9tsX\x01\x08${'1'.repeat(8)}`;

/**
 * Saves the download of Electron where no installer is made: writes a stand-in for Electron into an empty folder, and
 * returns the settings that make the packager use the stand-in.
 */
function withoutElectron(emptyFolder: string): Configuration {
  // The packager looks for the fuses in the .exe, so the stand-in consists of them.
  writeFileSync(join(emptyFolder, 'electron.exe'), fuses);
  return {
    electronDist: emptyFolder,
    // Both settings keep the packager from writing data into the .exe, which only works in a real one.
    disableAsarIntegrity: true,
    win: { signAndEditExecutable: false },
  };
}

interface MadeRelease {
  /** The `resources` folder of the packed program. */
  resources: string;
  installer?: string;
}

/** Packs the program into the folder `output`. Also makes its installer if `hasInstaller`, which needs Windows. */
export async function makeRelease(
  output: string,
  hasInstaller = process.platform === 'win32',
): Promise<MadeRelease> {
  await Promise.all([buildAll(), buildIfStale(windowsPackages)]);
  writeFileSync(inProject('dist/licences.txt'), licences());
  const electronStandIn = mkdtempSync(join(tmpdir(), 'velkora-no-electron-'));
  const builtFiles = await build({
    projectDir: root,
    targets: Platform.WINDOWS.createTarget(hasInstaller ? 'nsis' : 'dir', Arch.ia32),
    publish: 'never',
    config: {
      extends: 'electron-builder.yml',
      directories: { output },
      // These settings aren't in electron-builder.yml, as the program uses the same values.
      appId: manifest.appId,
      publish: { provider: 'generic', url: makerConstants.releaseHost },
      ...(!hasInstaller && withoutElectron(electronStandIn)),
    },
  });
  rmSync(electronStandIn, { recursive: true });
  const programFolder = join(output, 'win-ia32-unpacked');
  const resources = join(programFolder, 'resources');
  if (!hasInstaller) {
    // Removes the stand-in for Electron, which can't be started.
    rmSync(join(programFolder, 'Velkora Connect.exe'));
    return { resources };
  }
  // Installed programs read this file. On an older Windows, where Electron wouldn't start, they then ignore the update.
  // `build/installer.nsh` refuses the same versions of Windows.
  appendFileSync(join(output, 'latest.yml'), 'minimumSystemVersion: 10.0.0\n');
  const installer = builtFiles.find((file) => file.endsWith('.exe'));
  return { resources, installer };
}
