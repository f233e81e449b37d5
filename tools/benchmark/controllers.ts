import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { GamepadState } from '#common/records/gamepad.ts';
import type { BenchProgram } from '../programs/bench-program.ts';
import { controllersOf, type Controller } from '../programs/controllers.ts';
import type {} from '../programs/page-store.ts';
import { percentile, type Figure } from './figures.ts';
import { besideDots } from './moving-dots.ts';

type Bench = ReturnType<typeof controllersOf>;

const MEASURED = 10_000;
const FRAMES = 500;
/** Until a controller that is listed has been read with all its slots. */
const REST = 1500;
const MAPPING = { turbo: 0, toggleOnPress: false, keyType: 'Keyboard', keyName: 'KB_A', mapKeys: ['KB_A'] };

/** Resolves when the page lists so many controllers. */
const listed = (page: Page, count: number): Promise<unknown> =>
  page.evaluate(async (wanted) => {
    const { state } = window.store;
    while (state.AppModel.Devices.length < wanted) await new Promise((resolve) => setTimeout(resolve, 10));
  }, count);

/** Gives the time until it is listed. */
async function plugIn(bench: Bench, page: Page, count: number, model = 'V6'): Promise<number> {
  const begin = performance.now();
  await bench.plugIn(model);
  await listed(page, count);
  return performance.now() - begin;
}

/** How many microseconds each input report takes while both sticks of these controllers move. */
async function reportTimes(bench: Bench, controllers: Controller[]): Promise<number[]> {
  for (const { id } of controllers) await bench.input(id, { circle: true });
  await sleep(MEASURED + 2000);
  const times: number[] = [];
  for (const { id } of controllers) {
    times.push(...(await bench.timing(id)));
    await bench.input(id, { circle: false });
  }
  return times;
}

/** Per cent, at so many reports a second. */
export const shareOfCore = (times: number[], reportRate: number): number =>
  (times.reduce((sum, time) => sum + time, 0) / times.length) * (reportRate / 10_000);

async function inputCost(bench: Bench, page: Page): Promise<Figure[]> {
  const [times, dots] = await besideDots(page, async () => reportTimes(bench, await bench.list()));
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
      value: shareOfCore(times, 1000) / dots,
      unit: 'dots',
      atMost: 1,
    },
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
async function fastInputCost(bench: Bench, page: Page): Promise<Figure[]> {
  const reportRate = 8000;
  const fastest = await bench.plugIn('W4_8K', { reportRate });
  await listed(page, (await bench.list()).length);
  const [[times, frame], dots] = await besideDots(page, () =>
    Promise.all([reportTimes(bench, [fastest]), frameTime(page)]),
  );
  return [
    {
      what: 'share of a core, at 8000 reports/s',
      value: shareOfCore(times, reportRate) / dots,
      unit: 'dots',
      atMost: 2,
    },
    { what: 'a frame of the page meanwhile', value: frame, unit: 'ms', atMost: 17 },
  ];
}

/** Milliseconds from a key of the first controller to the page, each time, until `isOver`. */
async function keyTimes(bench: Bench, page: Page, isOver: () => boolean): Promise<number[]> {
  const [{ id, path }] = await bench.list();
  const heard = await page.evaluateHandle((own) => {
    const times: number[] = [];
    window.velkora.on('GamepadStateNotice', ({ path, oldState, newState }) => {
      const [before, now] = [oldState, newState].map((state) => (state as GamepadState).CIR);
      if (path === own && now && !before) times.push(Date.now());
    });
    return times;
  }, path);
  const pressed: number[] = [];
  while (!isOver()) {
    pressed.push(Date.now());
    await bench.input(id, { press: ['CIR'] });
    await sleep(20);
    await bench.input(id, { release: ['CIR'] });
  }
  await sleep(100);
  return (await heard.jsonValue()).map((time, index) => time - pressed[index]!);
}

/** Controllers of the native library are read call by call, for which nobody else may wait. */
async function nativeLoading(bench: Bench, page: Page): Promise<Figure[]> {
  const times: number[] = [];
  const keys: number[] = [];
  for (const model of ['Z9Pro', 'Z8MPro', 'Z8M2', 'Z9XS', 'P6S']) {
    let isOver = false;
    const loading = plugIn(bench, page, (await bench.list()).length + 1, model).then(async (time) => {
      times.push(time);
      await sleep(REST);
      isOver = true;
    });
    keys.push(...(await keyTimes(bench, page, () => isOver)));
    await loading;
  }
  return [
    {
      what: 'the slowest native controller until it is listed',
      value: Math.max(...times),
      unit: 'ms',
      atMost: 2000,
    },
    {
      what: "another one's key to the page meanwhile, median",
      value: percentile(keys, 0.5),
      unit: 'ms',
      atMost: 16.7,
    },
    {
      what: "another one's key to the page meanwhile, 99th percentile",
      value: percentile(keys, 0.99),
      unit: 'ms',
    },
  ];
}

async function editCost(bench: Bench, page: Page): Promise<Figure[]> {
  const [controller] = await bench.list();
  const before = (await bench.writes(controller.id)).length;
  await page.evaluate(
    ([deviceId, key]) =>
      window.velkora.send('ProfileSectionRequest', {
        deviceId,
        properties: { KeyProfiles: { CRO: { key } } },
      }),
    [controller.path, MAPPING] as const,
  );
  await sleep(500);
  const sent = (await bench.writes(controller.id)).slice(before);
  const data = sent.reduce((sum, { bytes }) => sum + parseInt(bytes.slice(10, 12), 16), 0);
  return [
    { what: 'reports for one changed key', value: sent.length, unit: 'reports', atMost: 1 },
    { what: 'image bytes in them', value: data, unit: 'bytes' },
  ];
}

export async function controllers(program: BenchProgram, page: Page): Promise<Figure[]> {
  const bench = controllersOf(program);
  const times = [];
  for (const count of [1, 2]) times.push(await plugIn(bench, page, count));
  return [
    { what: 'plugging in a controller until it is listed', value: Math.max(...times), unit: 'ms' },
    ...(await inputCost(bench, page)),
    ...(await editCost(bench, page)),
    ...(await nativeLoading(bench, page)),
    ...(await fastInputCost(bench, page)),
  ];
}
