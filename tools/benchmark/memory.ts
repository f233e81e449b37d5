import { once } from 'node:events';
import type { Page } from 'playwright-core';
import { WebSocket } from 'ws';
import { runCommand } from '../programs/run.ts';
import type { Figure } from './figures.ts';

const MEGABYTE = 1024 * 1024;

/** Asks Node's inspector how much memory the main side uses, so that the program needs no code for that. */
async function memoryOfMain(inspectorAddress: string): Promise<NodeJS.MemoryUsage> {
  const socket = new WebSocket(inspectorAddress);
  await once(socket, 'open');
  const params = { expression: 'process.memoryUsage()', returnByValue: true };
  socket.send(JSON.stringify({ id: 1, method: 'Runtime.evaluate', params }));
  const [message] = (await once(socket, 'message')) as [Buffer];
  socket.close();
  const answer = JSON.parse(message.toString()) as { result: { result: { value: NodeJS.MemoryUsage } } };
  return answer.result.result.value;
}

/** Returns the physical memory of each process, in KB. */
async function residentMemoryOf(processIds: number[]): Promise<number[]> {
  const powershellCommand = `Get-Process -Id ${processIds} | ForEach-Object { $_.WorkingSet64 / 1KB }`;
  const { output } = await (process.platform === 'win32'
    ? runCommand('powershell', ['-NoProfile', '-command', powershellCommand])
    : runCommand('ps', ['-o', 'rss=', '-p', `${processIds}`]));
  return output.trim().split(/\s+/).map(Number);
}

/** Returns the physical memory of the page's process, in bytes. That process is the largest renderer of its browser. */
async function residentMemoryOfPage(page: Page): Promise<number> {
  const session = await page.context().browser()!.newBrowserCDPSession();
  const { processInfo: processes } = await session.send('SystemInfo.getProcessInfo');
  const renderers = processes.filter(({ type }) => type === 'renderer').map(({ id }) => id);
  const kilobytes = await residentMemoryOf(renderers);
  return Math.max(...kilobytes) * 1024;
}

export async function measureMemory(page: Page, inspectorAddress: string): Promise<Figure[]> {
  const main = await memoryOfMain(inspectorAddress);
  const session = await page.context().newCDPSession(page);
  const pageHeap = await session.send('Runtime.getHeapUsage');
  const figure = (what: string, bytes: number): Figure => ({ what, value: bytes / MEGABYTE, unit: 'MB' });
  return [
    figure('main side, resident', main.rss),
    figure('main side, JavaScript', main.heapUsed),
    figure('page, resident', await residentMemoryOfPage(page)),
    figure('page, JavaScript', pageHeap.usedSize),
  ];
}
