import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { removeFolder } from '../../bench/remove-folder.ts';
import { buildAll } from '../build/parts.ts';
import { launchBench } from '../programs/bench-program.ts';
import { ensureChromium } from '../programs/chromium.ts';
import { measureButtonTest } from '../benchmark/button-test.ts';
import { measureCodecs } from '../benchmark/codec.ts';
import { measureControllers } from '../benchmark/controllers.ts';
import { formatTable, type Figure } from '../benchmark/figures.ts';
import { measureFocus } from '../benchmark/focus.ts';
import { measureOpening } from '../benchmark/opening.ts';
import { measureMemory } from '../benchmark/memory.ts';
import { closePage, openPage } from '../benchmark/page.ts';
import { measureSettingsPage } from '../benchmark/settings-page.ts';
import { measureStart } from '../benchmark/start-time.ts';
import { measureStoreDelay } from '../benchmark/store-delay.ts';

/** Starts the program once, and takes all measurements that can share a running program. */
async function measureRunningProgram(userData: string, executablePath: string): Promise<Figure[]> {
  let inspectorAddress = '';
  const program = await launchBench({
    userData,
    nodeArgs: ['--inspect=127.0.0.1:0'],
    onLine: (line) => void (inspectorAddress ||= /ws:\S+/.exec(line)?.[0] ?? ''),
  });
  const page = await openPage(program!, executablePath);
  await page.getByRole('main').waitFor();
  const figures = [
    ...(await measureMemory(page, inspectorAddress)),
    ...(await measureStoreDelay(page)),
    ...(await measureControllers(program!, page)),
    ...(await measureFocus(program!, page)),
  ];
  await closePage(page);
  await program!.stop();
  return figures;
}

/** Measures how fast the program is and what it needs, and prints each figure beside its target. */
export default async function benchmark(): Promise<void> {
  const [executablePath] = await Promise.all([ensureChromium(), buildAll()]);
  const userData = mkdtempSync(join(tmpdir(), 'velkora-benchmark-'));
  const figures = [
    ...(await measureStart(userData, executablePath)),
    ...(await measureRunningProgram(userData, executablePath)),
    ...(await measureSettingsPage(userData, executablePath)),
    ...(await measureOpening(userData, executablePath)),
    ...(await measureButtonTest(userData, executablePath)),
    ...measureCodecs(),
  ];
  console.log(formatTable(figures));
  removeFolder(userData);
}
