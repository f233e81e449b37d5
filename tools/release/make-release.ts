import { appendFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Arch, build, Platform, type Configuration } from 'electron-builder';
import { settings } from '../../src/main/support/settings.ts';
import { buildIfStale } from '../build/freshness.ts';
import { buildAll } from '../build/parts.ts';
import { windowsPackages } from '../build/windows-packages.ts';
import { inProject, manifest, root } from '../project.ts';
import { licences } from './licences.ts';

/** Electron's fuses as they lie in its program: a marker, then their version, their number and their states. */
const fuses = `dL7pKGdnNz796PbbjQWNKmHXBZaB9tsX\x01\x08${'1'.repeat(8)}`;

/** Settings that pack an almost empty file in place of Electron, for systems where no installer is made. */
function withoutElectron(electronDist: string): Configuration {
  writeFileSync(join(electronDist, 'electron.exe'), fuses);
  return { electronDist, disableAsarIntegrity: true, win: { signAndEditExecutable: false } };
}

interface MadeRelease {
  /** The `resources` folder of the packed program. */
  resources: string;
  installer?: string;
}

/** Packs the program, and makes its installer if `hasInstaller`. The tools for that run only on Windows. */
export async function makeRelease(
  output: string,
  hasInstaller = process.platform === 'win32',
): Promise<MadeRelease> {
  await Promise.all([buildAll(), buildIfStale(windowsPackages)]);
  writeFileSync(inProject('dist/licences.txt'), licences());
  const electronStandIn = mkdtempSync(join(tmpdir(), 'velkora-no-electron-'));
  const files = await build({
    projectDir: root,
    targets: Platform.WINDOWS.createTarget(hasInstaller ? 'nsis' : 'dir', Arch.ia32),
    publish: 'never',
    config: {
      extends: 'electron-builder.yml',
      directories: { output },
      // Set here and not in the file, because the program uses the same values.
      appId: manifest.appId,
      publish: { provider: 'generic', url: settings.releaseHost },
      ...(!hasInstaller && withoutElectron(electronStandIn)),
    },
  });
  rmSync(electronStandIn, { recursive: true });
  const folder = join(output, 'win-ia32-unpacked');
  if (!hasInstaller) rmSync(join(folder, 'Velkora Connect.exe'));
  // Programs on an older Windows keep what they have: Electron would not start there.
  if (hasInstaller) appendFileSync(join(output, 'latest.yml'), 'minimumSystemVersion: 10.0.0\n');
  return { resources: join(folder, 'resources'), installer: files.find((file) => file.endsWith('.exe')) };
}
