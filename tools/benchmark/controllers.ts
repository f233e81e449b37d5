import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { BenchProgram } from '../programs/bench-program.ts';
import { ask, askController, plugged, writes, type Controller } from './control-port.ts';
import { percentile, type Figure } from './figures.ts';

const MEASURED = 10_000;
const FRAMES = 500;
const MAPPING = { turbo: 0, toggleOnPress: false, keyType: 'Keyboard', keyName: 'KB_A', mapKeys: ['KB_A'] };

/** Resolves when the page lists so many controllers. */
const listed = (page: Page, count: number): Promise<unknown> =>
  page.evaluate(async (wanted) => {
    const { velkora } = window;
    const isThere = async (): Promise<boolean> =>
      (await velkora.ask('StoreConnectRequest')).AppModel.Devices.length >= wanted;
    while (!(await isThere())) await new Promise((resolve) => setTimeout(resolve, 10));
  }, count);

/** Gives the time until it is listed. */
async function plugIn(program: BenchProgram, page: Page, request: object, count: number): Promise<number> {
  const begin = performance.now();
  await ask(program, '/controllers', request);
  await listed(page, count);
  return performance.now() - begin;
}

/** How many microseconds each input report takes while both sticks of these controllers move. */
async function reportTimes(program: BenchProgram, controllers: Controller[]): Promise<number[]> {
  for (const controller of controllers) await askController(program, controller, 'input', { circle: true });
  await sleep(MEASURED + 2000);
  const times: number[] = [];
  for (const controller of controllers) {
    const timing = await askController<{ microseconds: number[] }>(program, controller, 'timing');
    times.push(...timing.microseconds);
    await askController(program, controller, 'input', { circle: false });
  }
  return times;
}

/** Per cent, at so many reports a second. */
const shareOfCore = (times: number[], reportRate: number): number =>
  (times.reduce((sum, time) => sum + time, 0) / times.length) * (reportRate / 10_000);

async function inputCost(program: BenchProgram, controllers: Controller[]): Promise<Figure[]> {
  const times = await reportTimes(program, controllers);
  const figure = (name: string, share: number, atMost?: number): Figure => ({
    what: `input report on the main side, ${name}`,
    value: percentile(times, share),
    unit: 'µs',
    atMost,
  });
  return [
    figure('median', 0.5, 50),
    figure('99th percentile', 0.99),
    { what: 'share of a core, a controller', value: shareOfCore(times, 1000), unit: '%', atMost: 3 },
  ];
}

/** Milliseconds between two pictures of the page, on average. */
const frameTime = (page: Page): Promise<number> =>
  page.evaluate(async (count) => {
    const nextFrame = (): Promise<number> => new Promise(requestAnimationFrame);
    const begin = await nextFrame();
    for (let frame = 1; frame < count; frame++) await nextFrame();
    return ((await nextFrame()) - begin) / count;
  }, FRAMES);

/** Of the fastest controller that there is. */
async function fastInputCost(program: BenchProgram, page: Page): Promise<Figure[]> {
  const reportRate = 8000;
  const { length } = await plugged(program);
  await plugIn(program, page, { model: 'W4_8K', reportRate }, length + 1);
  const fastest = (await plugged(program)).slice(length);
  const [times, frame] = await Promise.all([reportTimes(program, fastest), frameTime(page)]);
  return [
    {
      what: 'share of a core, at 8000 reports/s',
      value: shareOfCore(times, reportRate),
      unit: '%',
      atMost: 15,
    },
    { what: 'a frame of the page meanwhile', value: frame, unit: 'ms', atMost: 17 },
  ];
}

async function editCost(program: BenchProgram, page: Page, controller: Controller): Promise<Figure[]> {
  const before = (await writes(program, controller)).length;
  await page.evaluate(
    ([deviceId, key]) =>
      window.velkora.send('KeyProfileRequest', { deviceId, keyName: 'CRO', model: { key: key as never } }),
    [controller.path, MAPPING] as const,
  );
  await sleep(500);
  const sent = (await writes(program, controller)).slice(before);
  const data = sent.reduce((sum, { bytes }) => sum + parseInt(bytes.slice(10, 12), 16), 0);
  return [
    { what: 'reports for one changed key', value: sent.length, unit: 'reports', atMost: 1 },
    { what: 'image bytes in them', value: data, unit: 'bytes' },
  ];
}

export async function controllers(program: BenchProgram, page: Page): Promise<Figure[]> {
  const times = [];
  for (const count of [1, 2]) times.push(await plugIn(program, page, { model: 'V6' }, count));
  const present = await plugged(program);
  return [
    { what: 'plugging in a controller until it is listed', value: Math.max(...times), unit: 'ms' },
    ...(await inputCost(program, present)),
    ...(await editCost(program, page, present[0]!)),
    ...(await fastInputCost(program, page)),
  ];
}
