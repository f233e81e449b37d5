import { appendFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Arch, build, Platform, type Configuration } from 'electron-builder';
import { settings } from '../../src/main/support/settings.ts';
import { bringUpToDate } from '../build/freshness.ts';
import { buildAll } from '../build/parts.ts';
import { windowsPackages } from '../build/windows-packages.ts';
import { inProject, manifest, root } from '../project.ts';
import { licences } from './licences.ts';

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

/** Packs the program and makes its installer, whose tools run only on Windows. */
export async function makeRelease(
  output: string,
  hasInstaller = process.platform === 'win32',
): Promise<MadeRelease> {
  await Promise.all([buildAll(), bringUpToDate(windowsPackages)]);
  writeFileSync(inProject('dist/licences.txt'), licences());
  const standIn = mkdtempSync(join(tmpdir(), 'velkora-no-electron-'));
  const files = await build({
    projectDir: root,
    targets: Platform.WINDOWS.createTarget(hasInstaller ? 'nsis' : 'dir', Arch.ia32),
    publish: 'never',
    config: {
      extends: 'electron-builder.yml',
      directories: { output },
      // The program relies on both, too.
      appId: manifest.appId,
      publish: { provider: 'generic', url: settings.releaseHost },
      ...(!hasInstaller && withoutElectron(standIn)),
    },
  });
  rmSync(standIn, { recursive: true });
  const folder = join(output, 'win-ia32-unpacked');
  if (!hasInstaller) rmSync(join(folder, 'Velkora Connect.exe'));
  // Programs on an older Windows keep what they have: Electron would not start there.
  if (hasInstaller) appendFileSync(join(output, 'latest.yml'), 'minimumSystemVersion: 10.0.0\n');
  return { resources: join(folder, 'resources'), installer: files.find((file) => file.endsWith('.exe')) };
}
