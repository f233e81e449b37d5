import { findChromium } from '../../bench/desktop/chromium.ts';
import { installPackages } from './debian.ts';
import { capture } from './run.ts';

const debianPackages = ['chromium', 'fonts-noto-cjk'];

/** Installs Chromium where that works without asking: as root on a Debian system. */
async function installChromium(): Promise<void> {
  if (process.platform !== 'linux' || process.getuid?.() !== 0) return;
  if ((await capture('apt-get', ['--version'])).code !== 0) return;
  const { code, output } = await installPackages('Chromium', debianPackages);
  if (code !== 0) console.error(output);
}

/** Returns the path of the system's Chromium or Chrome. If it's missing, this tries to install it first. */
export async function ensureChromium(): Promise<string> {
  if (!findChromium()) await installChromium();
  const found = findChromium();
  if (!found) throw new Error('Chromium or Chrome is needed here: please install one of them.');
  return found;
}
