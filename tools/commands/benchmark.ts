import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { removeFolder } from '../../bench/remove-folder.ts';
import { buildAll } from '../build/parts.ts';
import { launchBench } from '../programs/bench-program.ts';
import { ensureChromium } from '../programs/chromium.ts';
import { buttonTest } from '../benchmark/button-test.ts';
import { codec } from '../benchmark/codec.ts';
import { controllers } from '../benchmark/controllers.ts';
import { table, type Figure } from '../benchmark/figures.ts';
import { focus } from '../benchmark/focus.ts';
import { openingTimes } from '../benchmark/opening.ts';
import { memory } from '../benchmark/memory.ts';
import { closePage, openPage } from '../benchmark/page.ts';
import { settingsPage } from '../benchmark/settings-page.ts';
import { startTime } from '../benchmark/start-time.ts';
import { storeWay } from '../benchmark/store-way.ts';

/** Everything that is measured while the program runs. */
async function whileRunning(userData: string, executablePath: string): Promise<Figure[]> {
  let inspector = '';
  const program = await launchBench({
    userData,
    nodeArgs: ['--inspect=127.0.0.1:0'],
    onLine: (line) => void (inspector ||= /ws:\S+/.exec(line)?.[0] ?? ''),
  });
  const page = await openPage(program!, executablePath);
  await page.getByRole('main').waitFor();
  const figures = [
    ...(await memory(page, inspector)),
    ...(await storeWay(page)),
    ...(await controllers(program!, page)),
    ...(await focus(program!, page)),
  ];
  await closePage(page);
  await program!.stop();
  return figures;
}

/** Prints what the program costs, next to what it may cost. */
export default async function benchmark(): Promise<void> {
  const [executablePath] = await Promise.all([ensureChromium(), buildAll()]);
  const userData = mkdtempSync(join(tmpdir(), 'velkora-benchmark-'));
  const figures = [
    ...(await startTime(userData, executablePath)),
    ...(await whileRunning(userData, executablePath)),
    ...(await settingsPage(userData, executablePath)),
    ...(await openingTimes(userData, executablePath)),
    ...(await buttonTest(userData, executablePath)),
    ...codec(),
  ];
  console.log(table(figures));
  removeFolder(userData);
}
