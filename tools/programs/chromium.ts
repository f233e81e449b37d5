import { findChromium } from '../../bench/desktop/chromium.ts';
import { capture } from './run.ts';

const packages = ['chromium', 'fonts-noto-cjk'];

/** Debian's own installer, where it can be used without asking. */
async function installChromium(): Promise<void> {
  if (process.platform !== 'linux' || process.getuid?.() !== 0) return;
  if ((await capture('apt-get', ['--version'])).code !== 0) return;
  console.log(`Installing Chromium (apt-get install ${packages.join(' ')}) …`);
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  await capture('apt-get', ['update'], { env });
  const { code, output } = await capture('apt-get', ['install', '-y', ...packages], { env });
  if (code !== 0) console.error(output);
}

/** The path of the system's Chromium, which is installed when that is possible. */
export async function ensureChromium(): Promise<string> {
  if (!findChromium()) await installChromium();
  const found = findChromium();
  if (!found) throw new Error('Chromium or Chrome is needed here: please install one of them.');
  return found;
}
