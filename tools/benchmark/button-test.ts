import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { launchBench } from '../programs/bench-program.ts';
import { controllersOf } from '../programs/controllers.ts';
import { shareOfCore } from './controllers.ts';
import type { Figure } from './figures.ts';
import { closePage, droppedFrames, openPage } from './page.ts';

const MEASURED = 10_000;

/** Per cent of a core. What a graphics card does elsewhere is left out. */
async function pageShare(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const seconds = async (): Promise<number> => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value;
  };
  const [begin, before] = [performance.now(), await seconds()];
  await sleep(MEASURED);
  return ((await seconds()) - before) / ((performance.now() - begin) / 100_000);
}

/** A controller is tested while both sticks go round, with a thousand reports a second. */
export async function buttonTest(userData: string, executablePath: string): Promise<Figure[]> {
  const program = (await launchBench({ userData, args: ['--controllers', 'V6'] }))!;
  const page = await openPage(program, executablePath);
  await page.getByRole('button', { name: 'Button Test' }).click();
  await page.getByText('to end the test').waitFor();
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  await bench.input(id, { circle: true });

  const shareOfPage = await pageShare(page);
  const dropped = await droppedFrames(page, () => sleep(MEASURED));
  const share = shareOfPage + shareOfCore(await bench.timing(id), 1000);

  await closePage(page);
  await program.stop();
  return [
    { what: 'share of a core while a controller is tested', value: share, unit: '%', atMost: 10 },
    { what: 'frames dropped in 10 s of it', value: dropped, unit: 'frames', atMost: 0 },
  ];
}
