import { setTimeout as sleep } from 'node:timers/promises';
import { launchBench } from '../programs/bench-program.ts';
import { controllersOf } from '../programs/controllers.ts';
import { coreLoad } from './controllers.ts';
import type { Figure } from './figures.ts';
import { measureBesideDots, startLoadMeasurement } from './moving-dots.ts';
import { closePage, countDroppedFrames, openPage } from './page.ts';

/** The length of each measurement, in ms. */
const DURATION = 10_000;

/** Measures the page of the button test while both sticks circle, with 1000 reports a second. */
export async function measureButtonTest(userData: string, executablePath: string): Promise<Figure[]> {
  const program = (await launchBench({ userData, args: ['--controllers', 'V6'] }))!;
  const page = await openPage(program, executablePath);
  await page.getByRole('button', { name: 'Button Test' }).click();
  await page.getByText('to end the test').waitFor();
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  await bench.input(id, { circle: true });

  const [load, dotsLoad] = await measureBesideDots(page, async () => {
    const endPageMeasurement = await startLoadMeasurement(page);
    await sleep(DURATION);
    return (await endPageMeasurement()) + coreLoad(await bench.timing(id), 1000);
  });
  const dropped = await countDroppedFrames(page, () => sleep(DURATION));

  await closePage(page);
  await program.stop();
  return [
    { what: 'share of a core of a page that moves two dots', value: dotsLoad, unit: '%' },
    { what: 'share of a core while a controller is tested', value: load / dotsLoad, unit: 'dots', atMost: 4 },
    { what: 'frames dropped in 10 s of it', value: dropped, unit: 'frames', atMost: 0 },
  ];
}
