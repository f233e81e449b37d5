import { setTimeout as sleep } from 'node:timers/promises';
import { launchBench } from '../programs/bench-program.ts';
import { controllersOf } from '../programs/controllers.ts';
import { shareOfCore } from './controllers.ts';
import type { Figure } from './figures.ts';
import { besideDots, measureShare } from './moving-dots.ts';
import { closePage, droppedFrames, openPage } from './page.ts';

const MEASURED = 10_000;

/** A controller is tested while both sticks go round, with a thousand reports a second. */
export async function buttonTest(userData: string, executablePath: string): Promise<Figure[]> {
  const program = (await launchBench({ userData, args: ['--controllers', 'V6'] }))!;
  const page = await openPage(program, executablePath);
  await page.getByRole('button', { name: 'Button Test' }).click();
  await page.getByText('to end the test').waitFor();
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  await bench.input(id, { circle: true });

  const [share, dots] = await besideDots(page, async () => {
    const shareOfPage = await measureShare(page);
    await sleep(MEASURED);
    return (await shareOfPage()) + shareOfCore(await bench.timing(id), 1000);
  });
  const dropped = await droppedFrames(page, () => sleep(MEASURED));

  await closePage(page);
  await program.stop();
  return [
    { what: 'share of a core of a page that moves two dots', value: dots, unit: '%' },
    { what: 'share of a core while a controller is tested', value: share / dots, unit: 'dots', atMost: 4 },
    { what: 'frames dropped in 10 s of it', value: dropped, unit: 'frames', atMost: 0 },
  ];
}
