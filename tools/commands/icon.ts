import { readFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { ensureChromium } from '../programs/chromium.ts';
import { inProject } from '../project.ts';

const size = 512;

/** Renders `build/icon.svg` as `build/icon.png`, which the program's window and the installer use. */
export default async function icon(): Promise<void> {
  const browser = await chromium.launch({ executablePath: await ensureChromium() });
  const page = await browser.newPage({ viewport: { width: size, height: size } });
  await page.setContent(`<style>body{margin:0}</style>${readFileSync(inProject('build/icon.svg'), 'utf8')}`);
  await page.screenshot({ path: inProject('build/icon.png'), omitBackground: true });
  await browser.close();
}
