import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { GamepadState } from '#common/records/gamepad.ts';
import type { BenchProgram } from '../programs/bench-program.ts';
import { controllersOf, type Controller } from '../programs/controllers.ts';
import type {} from '../programs/page-store.ts';
import { percentile, type Figure } from './figures.ts';
import { measureBesideDots } from './moving-dots.ts';

type Bench = ReturnType<typeof controllersOf>;

/** How long input is measured, in ms. */
const DURATION = 10_000;
/** How many frames of the page are measured. */
const FRAMES = 500;
/** After this time, a controller that was just listed has been read with all its slots. In milliseconds. */
const READ_TIME = 1500;
const newMapping = {
  turbo: 0,
  toggleOnPress: false,
  keyType: 'Keyboard',
  keyName: 'KB_A',
  mapKeys: ['KB_A'],
};

/** Resolves when the page lists this many controllers. */
const waitForDevices = (page: Page, count: number): Promise<unknown> =>
  page.evaluate(async (wanted) => {
    const { state } = window.store;
    while (state.AppModel.Devices.length < wanted) await new Promise((resolve) => setTimeout(resolve, 10));
  }, count);

/** Plugs in a controller. Returns how long it takes until the page lists `count` controllers, in ms. */
async function plugIn(bench: Bench, page: Page, count: number, model = 'V6'): Promise<number> {
  const begin = performance.now();
  await bench.plugIn(model);
  await waitForDevices(page, count);
  return performance.now() - begin;
}

/** Moves both sticks of each controller. Returns how long the program took for each input report, in µs. */
async function measureReportTimes(bench: Bench, controllers: Controller[]): Promise<number[]> {
  for (const { id } of controllers) await bench.input(id, { circle: true });
  await sleep(DURATION + 2000);
  const times: number[] = [];
  for (const { id } of controllers) {
    times.push(...(await bench.timing(id)));
    await bench.input(id, { circle: false });
  }
  return times;
}

/** The load of a processor core in per cent. `times` says how long single reports took, in µs. */
export function coreLoad(times: number[], reportsPerSecond: number): number {
  const averageTime = times.reduce((sum, time) => sum + time, 0) / times.length;
  return averageTime * (reportsPerSecond / 10_000);
}

/** Measures how long the program takes for an input report, and how much load a controller causes. */
async function measureInput(bench: Bench, page: Page): Promise<Figure[]> {
  const [times, dotsLoad] = await measureBesideDots(page, async () =>
    measureReportTimes(bench, await bench.list()),
  );
  const figure = (name: string, share: number, atMost?: number): Figure => ({
    what: `input report on the main side, ${name}`,
    value: percentile(times, share),
    unit: 'µs',
    atMost,
  });
  return [
    figure('median', 0.5, 50),
    figure('99th percentile', 0.99),
    {
      what: 'share of a core, a controller',
      value: coreLoad(times, 1000) / dotsLoad,
      unit: 'dots',
      atMost: 1,
    },
  ];
}

/** The average time between two frames of the page, in ms. */
const measureFrameTime = (page: Page): Promise<number> =>
  page.evaluate(async (count) => {
    const nextFrame = (): Promise<number> => new Promise(requestAnimationFrame);
    const begin = await nextFrame();
    for (let frame = 1; frame < count; frame++) await nextFrame();
    return ((await nextFrame()) - begin) / count;
  }, FRAMES);

/** Measures input at the highest report rate of any controller. */
async function measureFastInput(bench: Bench, page: Page): Promise<Figure[]> {
  const reportRate = 8000;
  const fastest = await bench.plugIn('W4_8K', { reportRate });
  await waitForDevices(page, (await bench.list()).length);
  const [[times, averageFrame], dotsLoad] = await measureBesideDots(page, () =>
    Promise.all([measureReportTimes(bench, [fastest]), measureFrameTime(page)]),
  );
  return [
    {
      what: 'share of a core, at 8000 reports/s',
      value: coreLoad(times, reportRate) / dotsLoad,
      unit: 'dots',
      atMost: 2,
    },
    { what: 'a frame of the page meanwhile', value: averageFrame, unit: 'ms', atMost: 17 },
  ];
}

/**
 * Presses a key of the first controller again and again until `isOver`. Returns how long each press took to the page,
 * in ms.
 */
async function measureKeyDelays(bench: Bench, page: Page, isOver: () => boolean): Promise<number[]> {
  const [{ id, path }] = await bench.list();
  const arrivalTimes = await page.evaluateHandle((watchedPath) => {
    const times: number[] = [];
    window.velkora.on('GamepadStateNotice', ({ path, oldState, newState }) => {
      const [before, now] = [oldState, newState].map((state) => (state as GamepadState).CIR);
      if (path === watchedPath && now && !before) times.push(Date.now());
    });
    return times;
  }, path);
  const pressTimes: number[] = [];
  while (!isOver()) {
    pressTimes.push(Date.now());
    await bench.input(id, { press: ['CIR'] });
    await sleep(20);
    await bench.input(id, { release: ['CIR'] });
  }
  await sleep(100);
  return (await arrivalTimes.jsonValue()).map((time, index) => time - pressTimes[index]!);
}

/**
 * The native library reads a controller in many calls. This measures how long that takes, and whether the input of
 * another controller has to wait meanwhile.
 */
async function measureNativeLoading(bench: Bench, page: Page): Promise<Figure[]> {
  const loadTimes: number[] = [];
  const keyDelays: number[] = [];
  for (const model of ['Z9Pro', 'Z8MPro', 'Z8M2', 'Z9XS', 'P6S']) {
    let isOver = false;
    const loading = plugIn(bench, page, (await bench.list()).length + 1, model).then(async (time) => {
      loadTimes.push(time);
      await sleep(READ_TIME);
      isOver = true;
    });
    keyDelays.push(...(await measureKeyDelays(bench, page, () => isOver)));
    await loading;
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
      value: percentile(keyDelays, 0.5),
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

/** Counts the reports and bytes with which a changed key is saved. */
async function measureEdit(bench: Bench, page: Page): Promise<Figure[]> {
  const [controller] = await bench.list();
  const before = (await bench.writes(controller.id)).length;
  await page.evaluate(
    ([deviceId, key]) =>
      window.velkora.send('ProfileSectionRequest', {
        deviceId,
        properties: { KeyProfiles: { CRO: { key } } },
      }),
    [controller.path, newMapping] as const,
  );
  await sleep(500);
  const sent = (await bench.writes(controller.id)).slice(before);
  // The sixth byte of a report says how many image bytes it contains.
  const imageBytes = sent.reduce((sum, { bytes }) => sum + parseInt(bytes.slice(10, 12), 16), 0);
  return [
    { what: 'reports for one changed key', value: sent.length, unit: 'reports', atMost: 1 },
    { what: 'image bytes in them', value: imageBytes, unit: 'bytes' },
  ];
}

/** Measures what controllers cost: plugging them in, their input, and edits. */
export async function measureControllers(program: BenchProgram, page: Page): Promise<Figure[]> {
  const bench = controllersOf(program);
  const times = [];
  for (const count of [1, 2]) times.push(await plugIn(bench, page, count));
  return [
    { what: 'plugging in a controller until it is listed', value: Math.max(...times), unit: 'ms' },
    ...(await measureInput(bench, page)),
    ...(await measureEdit(bench, page)),
    ...(await measureNativeLoading(bench, page)),
    ...(await measureFastInput(bench, page)),
  ];
}
