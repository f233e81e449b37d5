import { findChromium } from '../../bench/desktop/chromium.ts';
import { installPackages } from './debian.ts';
import { capture } from './run.ts';

const packages = ['chromium', 'fonts-noto-cjk'];

async function installChromium(): Promise<void> {
  if (process.platform !== 'linux' || process.getuid?.() !== 0) return;
  if ((await capture('apt-get', ['--version'])).code !== 0) return;
  const { code, output } = await installPackages('Chromium', packages);
  if (code !== 0) console.error(output);
}

/** The path of the system's Chromium, which is installed when that is possible. */
export async function ensureChromium(): Promise<string> {
  if (!findChromium()) await installChromium();
  const found = findChromium();
  if (!found) throw new Error('Chromium or Chrome is needed here: please install one of them.');
  return found;
}
