import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Arch, build, Platform, type Configuration } from 'electron-builder';
import { settings } from '../../src/main/support/settings.ts';
import { bringUpToDate } from '../build/freshness.ts';
import { buildAll } from '../build/parts.ts';
import { windowsPackages } from '../build/windows-packages.ts';
import { inProject, manifest, root } from '../project.ts';
import { licences } from './licences.ts';

/** Its tools run nowhere else. */
const canMakeInstaller = process.platform === 'win32';

/** The mark before Electron's fuses, their version, how many there are, and their states. */
const fuses = `dL7pKGdnNz796PbbjQWNKmHXBZaB9tsX\x01\x08${'1'.repeat(8)}`;

/** Stands for Electron where no installer is made. */
function withoutElectron(electronDist: string): Configuration {
  writeFileSync(join(electronDist, 'electron.exe'), fuses);
  return { electronDist, disableAsarIntegrity: true, win: { signAndEditExecutable: false } };
}

interface MadeRelease {
  /** The folder of what was packed. */
  resources: string;
  installer?: string;
}

/** Packs the program and, where that is possible, makes its installer. */
export async function makeRelease(output: string): Promise<MadeRelease> {
  await Promise.all([buildAll(), bringUpToDate(windowsPackages)]);
  writeFileSync(inProject('dist/licences.txt'), licences());
  const standIn = mkdtempSync(join(tmpdir(), 'velkora-no-electron-'));
  const files = await build({
    projectDir: root,
    targets: Platform.WINDOWS.createTarget(canMakeInstaller ? 'nsis' : 'dir', Arch.ia32),
    publish: 'never',
    config: {
      extends: 'electron-builder.yml',
      directories: { output },
      // The program relies on both, too.
      appId: manifest.appId,
      publish: { provider: 'generic', url: settings.releaseHost },
      ...(!canMakeInstaller && withoutElectron(standIn)),
    },
  });
  rmSync(standIn, { recursive: true });
  const folder = join(output, 'win-ia32-unpacked');
  if (!canMakeInstaller) rmSync(join(folder, 'Velkora Connect.exe'));
  return { resources: join(folder, 'resources'), installer: files.find((file) => file.endsWith('.exe')) };
}
