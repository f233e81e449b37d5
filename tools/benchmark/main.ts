import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildApp } from '../build/build.ts';
import { launchBench } from '../shared/bench-program.ts';
import { ensureChromium } from '../shared/chromium.ts';
import { codec } from './codec.ts';
import { controllers } from './controllers.ts';
import { table, type Figure } from './figures.ts';
import { focus } from './focus.ts';
import { memory } from './memory.ts';
import { closePage, openPage } from './page.ts';
import { settingsPage } from './settings-page.ts';
import { startTime } from './start-time.ts';
import { storeWay } from './store-way.ts';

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
  const [executablePath] = await Promise.all([ensureChromium(), buildApp('bench')]);
  const userData = mkdtempSync(join(tmpdir(), 'velkora-benchmark-'));
  const figures = [
    ...(await startTime(userData, executablePath)),
    ...(await whileRunning(userData, executablePath)),
    ...(await settingsPage(userData, executablePath)),
    ...codec(),
  ];
  rmSync(userData, { recursive: true });
  console.log(table(figures));
}
