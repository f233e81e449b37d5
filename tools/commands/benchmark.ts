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
import { measurePageOpening } from '../benchmark/opening.ts';
import { measureMemory } from '../benchmark/memory.ts';
import { closePage, openPage } from '../benchmark/page.ts';
import { measureSettingsPage } from '../benchmark/settings-page.ts';
import { measureStart } from '../benchmark/start-time.ts';
import { measureStoreDelay } from '../benchmark/store-delay.ts';

async function measureRunningProgram(userData: string, executablePath: string): Promise<Figure[]> {
  let inspectorAddress = '';
  const program = await launchBench({
    userData,
    nodeArgs: ['--inspect=127.0.0.1:0'],
    onLine(line) {
      // Node prints the address of its inspector when it starts.
      inspectorAddress ||= /ws:\S+/.exec(line)?.[0] ?? '';
    },
  });
  const page = await openPage(program, executablePath);
  await page.getByRole('main').waitFor();
  const figures = [
    // The memory is measured first, as controllers would need some, too.
    ...(await measureMemory(page, inspectorAddress)),
    ...(await measureStoreDelay(page)),
    // Plugs in the controllers that the next measurement uses.
    ...(await measureControllers(program, page)),
    ...(await measureFocus(program, page)),
  ];
  await closePage(page);
  await program.stop();
  return figures;
}

export default async function benchmark(): Promise<void> {
  const [executablePath] = await Promise.all([ensureChromium(), buildAll()]);
  const userData = mkdtempSync(join(tmpdir(), 'velkora-benchmark-'));
  const figures = [
    ...(await measureStart(userData, executablePath)),
    ...(await measureRunningProgram(userData, executablePath)),
    ...(await measureSettingsPage(userData, executablePath)),
    ...(await measurePageOpening(userData, executablePath)),
    ...(await measureButtonTest(userData, executablePath)),
    ...measureCodecs(),
  ];
  console.log(formatTable(figures));
  removeFolder(userData);
}
