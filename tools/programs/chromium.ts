import { findChromium } from '../../bench/desktop/chromium.ts';
import { installPackages } from './debian.ts';
import { runCommand } from './run.ts';

const debianPackages = ['chromium', 'fonts-noto-cjk']; // with Chinese, Japanese and Korean letters

/** Installs Chromium where that works without asking: as root on a Debian system. Does nothing elsewhere. */
async function installChromium(): Promise<void> {
  const isLinuxRoot = process.platform === 'linux' && process.getuid?.() === 0;
  if (!isLinuxRoot) return;
  const hasAptGet = (await runCommand('apt-get', ['--version'])).code === 0;
  if (!hasAptGet) return;
  const { code, output } = await installPackages('Chromium', debianPackages);
  if (code !== 0) console.error(output);
}

/** Returns the path of Chromium or Chrome. If both are missing, this installs Chromium if it can, or throws. */
export async function ensureChromium(): Promise<string> {
  if (!findChromium()) await installChromium();
  const found = findChromium();
  if (!found) throw new Error('Chromium or Chrome is needed here: please install one of them.');
  return found;
}
