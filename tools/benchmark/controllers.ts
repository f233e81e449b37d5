import type { Page } from 'playwright-core';
import type { BenchProgram } from '../shared/bench-program.ts';
import { percentile, type Figure } from './figures.ts';

const MEASURED = 10_000;
const MAPPING = { turbo: 0, toggleOnPress: false, keyType: 'Keyboard', keyName: 'KB_A', mapKeys: ['KB_A'] };

const wait = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time));

interface Controller {
  id: string;
  path: string;
}

async function ask<Answer>({ control }: BenchProgram, path: string, body?: object): Promise<Answer> {
  const response = await fetch(control + path, { method: body ? 'POST' : 'GET', body: JSON.stringify(body) });
  return (await response.json()) as Answer;
}

/** Resolves when the page lists so many controllers. */
const listed = (page: Page, count: number): Promise<unknown> =>
  page.evaluate(async (wanted) => {
    const { velkora } = window;
    const isThere = async (): Promise<boolean> =>
      (await velkora.ask('StoreConnectRequest')).AppModel.Devices.length >= wanted;
    while (!(await isThere())) await new Promise((resolve) => setTimeout(resolve, 10));
  }, count);

async function plugInTime(program: BenchProgram, page: Page, count: number): Promise<number> {
  const begin = performance.now();
  await ask(program, '/controllers', { model: 'V6' });
  await listed(page, count);
  return performance.now() - begin;
}

/** With both sticks of every controller in motion, the page listening. */
async function inputCost(program: BenchProgram, controllers: Controller[]): Promise<Figure[]> {
  const at = ({ id }: Controller, part: string): string => `/controllers/${encodeURIComponent(id)}/${part}`;
  for (const controller of controllers) await ask(program, at(controller, 'input'), { circle: true });
  await wait(MEASURED + 2000);
  const times: number[] = [];
  for (const controller of controllers) {
    times.push(...(await ask<{ microseconds: number[] }>(program, at(controller, 'timing'))).microseconds);
    await ask(program, at(controller, 'input'), { circle: false });
  }
  const mean = times.reduce((sum, time) => sum + time, 0) / times.length;
  const figure = (name: string, share: number, atMost?: number): Figure => ({
    what: `input report on the main side, ${name}`,
    value: percentile(times, share),
    unit: 'µs',
    atMost,
  });
  return [
    figure('median', 0.5, 50),
    figure('99th percentile', 0.99),
    // A thousand reports a second, each so many millionths of one.
    { what: 'share of a core, a controller', value: mean / 10, unit: '%', atMost: 3 },
  ];
}

async function editCost(program: BenchProgram, page: Page, { id, path }: Controller): Promise<Figure[]> {
  const writes = async (): Promise<string[]> => {
    const { reports } = await ask<{ reports: { bytes: string }[] }>(
      program,
      `/controllers/${encodeURIComponent(id)}/log`,
    );
    return reports.map(({ bytes }) => bytes).filter((bytes) => bytes.startsWith('0f03'));
  };
  const before = (await writes()).length;
  await page.evaluate(
    ([deviceId, key]) =>
      window.velkora.send('KeyProfileRequest', { deviceId, keyName: 'CRO', model: { key: key as never } }),
    [path, MAPPING] as const,
  );
  await wait(500);
  const sent = (await writes()).slice(before);
  const data = sent.reduce((sum, report) => sum + parseInt(report.slice(10, 12), 16), 0);
  return [
    { what: 'reports for one changed key', value: sent.length, unit: 'reports', atMost: 1 },
    { what: 'image bytes in them', value: data, unit: 'bytes' },
  ];
}

export async function controllers(program: BenchProgram, page: Page): Promise<Figure[]> {
  const times = [await plugInTime(program, page, 1), await plugInTime(program, page, 2)];
  const present = await ask<Controller[]>(program, '/controllers');
  return [
    { what: 'plugging in a controller until it is listed', value: Math.max(...times), unit: 'ms' },
    ...(await inputCost(program, present)),
    ...(await editCost(program, page, present[0]!)),
  ];
}
