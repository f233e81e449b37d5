import { setTimeout as sleep } from 'node:timers/promises';
import { launchBench } from '../programs/bench-program.ts';
import { controllersOf } from '../programs/controllers.ts';
import { processorLoad, REPORT_RATE } from './controllers.ts';
import type { Figure } from './figures.ts';
import { measureBesideDots, startLoadMeasurement } from './moving-dots.ts';
import { closePage, countDroppedFrames, openPage } from './page.ts';

/** The duration of each measurement, in s. */
const DURATION = 10;

/** Measures the processor load and the dropped frames of the button test while both sticks circle. */
export async function measureButtonTest(userData: string, executablePath: string): Promise<Figure[]> {
  const program = await launchBench({ userData, args: ['--controllers', 'V6'] });
  const page = await openPage(program, executablePath);
  await page.getByRole('button', { name: 'Button Test' }).click();
  await page.getByText('to end the test').waitFor();
  const controllers = controllersOf(program);
  const [{ id }] = await controllers.list();
  await controllers.input(id, { circle: true });

  const [load, dotsLoad] = await measureBesideDots(page, async () => {
    const endPageMeasurement = await startLoadMeasurement(page);
    await sleep(DURATION * 1000);
    const pageLoad = await endPageMeasurement();
    const reportTimes = await controllers.timing(id);
    const mainSideLoad = processorLoad(reportTimes, REPORT_RATE);
    return pageLoad + mainSideLoad;
  });
  const loadInDots = load / dotsLoad;
  const droppedFrames = await countDroppedFrames(page, () => sleep(DURATION * 1000));

  await closePage(page);
  await program.stop();
  return [
    { what: 'processor load of a page that moves two dots', value: dotsLoad, unit: '%' },
    { what: 'processor load of the button test', value: loadInDots, unit: 'dots', atMost: 4 },
    {
      what: `frames dropped in ${DURATION} s of the button test`,
      value: droppedFrames,
      unit: 'frames',
      atMost: 0,
    },
  ];
}
