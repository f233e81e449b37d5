import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { flushLogs, log, openLogs, pageLog } from './log.ts';

const folder = mkdtempSync(join(tmpdir(), 'log-'));
/** The lines of a log file. */
const linesOf = (name: string): string[] => readFileSync(join(folder, name), 'utf8').trimEnd().split(/\r?\n/);

beforeAll(() => {
  openLogs(folder);
  log.transports.console.level = pageLog.transports.console.level = false;
});
afterAll(() => rmSync(folder, { recursive: true }));

it('writes every line when flushed, in order and to the right file', () => {
  for (let line = 0; line < 100; line++) log.debug('line', line);
  pageLog.error('from the page', { code: 5 });
  flushLogs();
  expect(linesOf('main.log').map((line) => line.split(' ').at(-1))).toEqual(
    [...Array(100).keys()].map(String),
  );
  expect(linesOf('renderer.log')).toEqual([expect.stringContaining('[error] from the page { code: 5 }')]);
});

it('logs the cause of an error', () => {
  log.error('no library', new Error('not loaded', { cause: new Error('no file usb.node') }));
  flushLogs();
  expect(linesOf('main.log').join()).toContain('no file usb.node');
});

it('writes without a flush after the turn of the event loop', async () => {
  log.info('soon');
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(linesOf('main.log').at(-1)).toContain('soon');
});

it('stops logging to a terminal that has been closed', () => {
  log.transports.console.level = 'debug';
  process.stderr.emit('error', new Error('write EPIPE'));
  expect(log.transports.console.level).toBe(false);
});

it('cannot fill the disk', () => {
  for (let line = 0; line < 40; line++) pageLog.info('x'.repeat(1_000_000));
  for (let line = 0; line < 200; line++) pageLog.info('x'.repeat(90_000));
  flushLogs();
  const sizes = readdirSync(folder).map((name) => statSync(join(folder, name)).size);
  expect(Math.max(...sizes)).toBeLessThan(6_000_000);
  expect(readdirSync(folder).sort()).toEqual(['main.log', 'renderer.log', 'renderer.old.log']);
});
