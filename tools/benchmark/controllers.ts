import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { GamepadState } from '#common/records/gamepad.ts';
import type { BenchProgram } from '../programs/bench-program.ts';
import { controllersOf, type Controller } from '../programs/controllers.ts';
import type {} from '../programs/page-store.ts';
import { median, percentile, type Figure } from './figures.ts';
import { measureBesideDots } from './moving-dots.ts';

type Controllers = ReturnType<typeof controllersOf>;

/** How many input reports a V6 sends a second. */
export const REPORT_RATE = 1000;
const MEASURED_FRAMES = 500;
/** After this time, in ms, a controller that was just listed has been read with all its slots. */
const READ_TIME = 1500;
const keyboardMapping = {
  turbo: 0,
  toggleOnPress: false,
  keyType: 'Keyboard',
  keyName: 'KB_A',
  mapKeys: ['KB_A'],
};

const waitForDevices = (page: Page, count: number): Promise<unknown> =>
  page.evaluate(async (expectedCount) => {
    const { state } = window.store;
    while (state.AppModel.Devices.length < expectedCount)
      await new Promise((resolve) => setTimeout(resolve, 10));
  }, count);

/** Plugs in a controller. Returns how long it takes until the page lists it, in ms. */
async function measurePlugIn(controllers: Controllers, page: Page, model = 'V6'): Promise<number> {
  const countBefore = (await controllers.list()).length;
  const begin = performance.now();
  await controllers.plugIn(model);
  await waitForDevices(page, countBefore + 1);
  return performance.now() - begin;
}

/** Moves the sticks of controllers. Returns how long the program took for each input report, in µs. */
async function measureReportTimes(
  controllers: Controllers,
  movedControllers: Controller[],
): Promise<number[]> {
  for (const { id } of movedControllers) await controllers.input(id, { circle: true });
  // The bench keeps the times of the last 10,000 reports. After this pause, all are new, even at 1000 reports a second.
  await sleep(12_000);
  const times: number[] = [];
  for (const { id } of movedControllers) {
    times.push(...(await controllers.timing(id)));
    await controllers.input(id, { circle: false });
  }
  return times;
}

/** Returns how much of a processor core the program uses for input reports, in per cent. */
export function processorLoad(microsecondsPerReport: number[], reportsPerSecond: number): number {
  const sumOfTimes = microsecondsPerReport.reduce((sum, time) => sum + time, 0);
  const averageTime = sumOfTimes / microsecondsPerReport.length;
  const busyMicrosecondsPerSecond = averageTime * reportsPerSecond;
  return (100 * busyMicrosecondsPerSecond) / 1_000_000;
}

/** Measures the input of all controllers that are plugged in. */
async function measureInput(controllers: Controllers, page: Page): Promise<Figure[]> {
  const [times, dotsLoad] = await measureBesideDots(page, async () =>
    measureReportTimes(controllers, await controllers.list()),
  );
  const loadInDots = processorLoad(times, REPORT_RATE) / dotsLoad;
  return [
    { what: 'input report on the main side, median', value: median(times), unit: 'µs', atMost: 50 },
    { what: 'input report on the main side, 99th percentile', value: percentile(times, 0.99), unit: 'µs' },
    { what: 'processor load of a controller', value: loadInDots, unit: 'dots', atMost: 1 },
  ];
}

/** Returns the average time between two frames of the page, in ms. */
const measureFrameTime = (page: Page): Promise<number> =>
  page.evaluate(async (count) => {
    const nextFrame = (): Promise<number> => new Promise(requestAnimationFrame);
    const begin = await nextFrame();
    let end = begin;
    for (let frame = 0; frame < count; frame++) end = await nextFrame();
    return (end - begin) / count;
  }, MEASURED_FRAMES);

/**
 * Plugs in a controller that sends 8000 input reports a second, more than any other. Measures how much of the processor
 * these reports take, and whether the page still draws 60 frames a second while they arrive.
 */
async function measureFastInput(controllers: Controllers, page: Page): Promise<Figure[]> {
  const reportRate = 8000;
  const fastController = await controllers.plugIn('W4_8K', { reportRate });
  await waitForDevices(page, (await controllers.list()).length);
  const [[reportTimes, frameTime], dotsLoad] = await measureBesideDots(page, () =>
    Promise.all([measureReportTimes(controllers, [fastController]), measureFrameTime(page)]),
  );
  const loadInDots = processorLoad(reportTimes, reportRate) / dotsLoad;
  return [
    { what: `processor load at ${reportRate} reports/s`, value: loadInDots, unit: 'dots', atMost: 2 },
    { what: 'a frame of the page meanwhile', value: frameTime, unit: 'ms', atMost: 17 },
  ];
}

/** Runs in the page. Returns a list, to which it adds the time whenever the page learns that B ("CIR") was pressed. */
function notePresses(controllerPath: string): number[] {
  const times: number[] = [];
  window.velkora.on('GamepadStateNotice', ({ path, oldState, newState }) => {
    const wasPressed = (oldState as GamepadState).CIR;
    const isPressed = (newState as GamepadState).CIR;
    if (path === controllerPath && isPressed && !wasPressed) times.push(Date.now());
  });
  return times;
}

/** Presses B ("CIR") again and again until `isOver`. Returns how long each press took to reach the page, in ms. */
async function measureKeyDelays(
  controllers: Controllers,
  page: Page,
  isOver: () => boolean,
): Promise<number[]> {
  const [{ id, path }] = await controllers.list();
  const arrivalList = await page.evaluateHandle(notePresses, path);
  const pressTimes: number[] = [];
  while (!isOver()) {
    pressTimes.push(Date.now());
    await controllers.input(id, { press: ['CIR'] });
    await sleep(20);
    await controllers.input(id, { release: ['CIR'] });
  }
  await sleep(100); // until the last press has arrived
  const arrivalTimes = await arrivalList.jsonValue();
  // Each press arrives once and in order, as the controller reports each change immediately.
  return arrivalTimes.map((arrivalTime, index) => arrivalTime - pressTimes[index]!);
}

/** Measures how long the native library reads a controller, and whether another one's input has to wait meanwhile. */
async function measureNativeLoading(controllers: Controllers, page: Page): Promise<Figure[]> {
  const loadTimes: number[] = [];
  const keyDelays: number[] = [];
  for (const model of ['Z9Pro', 'Z8MPro', 'Z8M2', 'Z9XS', 'P6S']) {
    let isLoaded = false;
    const load = async (): Promise<void> => {
      loadTimes.push(await measurePlugIn(controllers, page, model));
      await sleep(READ_TIME);
      isLoaded = true;
    };
    const [, delays] = await Promise.all([load(), measureKeyDelays(controllers, page, () => isLoaded)]);
    keyDelays.push(...delays);
  }
  return [
    {
      what: 'the slowest native controller until it is listed',
      value: Math.max(...loadTimes),
      unit: 'ms',
      atMost: 2000,
    },
    {
      what: "another one's key to the page meanwhile, median",
      value: median(keyDelays),
      unit: 'ms',
      atMost: 16.7,
    },
    {
      what: "another one's key to the page meanwhile, 99th percentile",
      value: percentile(keyDelays, 0.99),
      unit: 'ms',
    },
  ];
}

/** Reads how many bytes of an image a report contains. The report is a text of hexadecimal digits. */
const imageLengthIn = (report: string): number => parseInt(report.slice(10, 12), 16);

/** Maps the A key ("CRO"), and counts the reports and bytes with which the program saves the new mapping. */
async function measureEdit(controllers: Controllers, page: Page): Promise<Figure[]> {
  const [{ id, path: controllerPath }] = await controllers.list();
  const countBefore = (await controllers.writes(id)).length;
  await page.evaluate(
    ([deviceId, key]) =>
      window.velkora.send('ProfileSectionRequest', {
        deviceId,
        properties: { KeyProfiles: { CRO: { key } } },
      }),
    [controllerPath, keyboardMapping] as const,
  );
  await sleep(500); // until the key has been saved
  const newReports = (await controllers.writes(id)).slice(countBefore);
  const imageBytes = newReports.reduce((sum, { bytes }) => sum + imageLengthIn(bytes), 0);
  return [
    { what: 'reports for one changed key', value: newReports.length, unit: 'reports', atMost: 1 },
    { what: 'image bytes in them', value: imageBytes, unit: 'bytes' },
  ];
}

export async function measureControllers(program: BenchProgram, page: Page): Promise<Figure[]> {
  const controllers = controllersOf(program);
  const firstPlugInTime = await measurePlugIn(controllers, page);
  const secondPlugInTime = await measurePlugIn(controllers, page);
  const plugInTime = Math.max(firstPlugInTime, secondPlugInTime);
  // The order matters: `measureInput` uses the two controllers from above, and the last two measurements plug in more.
  return [
    { what: 'plugging in a controller until it is listed', value: plugInTime, unit: 'ms' },
    ...(await measureInput(controllers, page)),
    ...(await measureEdit(controllers, page)),
    ...(await measureNativeLoading(controllers, page)),
    ...(await measureFastInput(controllers, page)),
  ];
}
