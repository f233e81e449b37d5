import { once } from 'node:events';
import type { Page } from 'playwright-core';
import { WebSocket } from 'ws';
import { capture } from '../programs/run.ts';
import type { Figure } from './figures.ts';

const MEGABYTE = 1024 * 1024;

/** Reads the memory use of the main process through Node's inspector, so the program needs no code for that. */
async function memoryOfMain(inspector: string): Promise<NodeJS.MemoryUsage> {
  const socket = new WebSocket(inspector);
  await once(socket, 'open');
  const params = { expression: 'process.memoryUsage()', returnByValue: true };
  socket.send(JSON.stringify({ id: 1, method: 'Runtime.evaluate', params }));
  const [answer] = await once(socket, 'message');
  socket.close();
  return JSON.parse(String(answer)).result.result.value;
}

/** The resident memory of the process that shows the page, in bytes. That is the largest renderer of its browser. */
async function residentOfPage(page: Page): Promise<number> {
  const session = await page.context().browser()!.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const renderers = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id);
  const powershellCommand = `Get-Process -Id ${renderers} | ForEach-Object { $_.WorkingSet64 / 1KB }`;
  const { output } = await (process.platform === 'win32'
    ? capture('powershell', ['-NoProfile', '-command', powershellCommand])
    : capture('ps', ['-o', 'rss=', '-p', `${renderers}`]));
  return Math.max(...output.trim().split(/\s+/).map(Number)) * 1024;
}

/** Measures the memory of the main process and of the page. */
export async function measureMemory(page: Page, inspector: string): Promise<Figure[]> {
  const main = await memoryOfMain(inspector);
  const session = await page.context().newCDPSession(page);
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  const figure = (what: string, bytes: number): Figure => ({ what, value: bytes / MEGABYTE, unit: 'MB' });
  return [
    figure('main side, resident', main.rss),
    figure('main side, JavaScript', main.heapUsed),
    figure('page, resident', await residentOfPage(page)),
    figure('page, JavaScript', usedSize),
  ];
}
