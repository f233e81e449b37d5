import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, it, onTestFinished } from 'vitest';

const fixture = fileURLToPath(new URL('app.fixture.ts', import.meta.url));

function dataFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'velkora-life-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

function start(userData: string, argument: string) {
  const child = spawn(process.execPath, ['--import', 'tsx', fixture, userData, argument]);
  const closed = once(child, 'close');
  let output = '';
  child.stdout.on('data', (text: Buffer) => (output += text));
  child.stderr.on('data', (text: Buffer) => (output += text));
  onTestFinished(() => void child.kill('SIGKILL'));
  const untilPrinted = (text: string) => expect.poll(() => output).toContain(text);
  return { child, closed, untilPrinted, lines: () => output.trim().split('\n') };
}

it('runs once per data folder, is told about other starts, and can start again after it was killed', async () => {
  const folder = dataFolder();
  const first = start(folder, 'a');
  await first.untilPrinted('open');

  const second = start(folder, 'b');
  expect(await second.closed).toEqual([0, null]);
  expect(second.lines()[0]).toBe('not alone');
  await first.untilPrinted(`second start b ${process.cwd()}`);

  first.child.kill('SIGKILL');
  await first.closed;
  await start(folder, 'c').untilPrinted('first');
});

it('quits with the events in Electron’s order, and keeps running if a window refuses to close', async () => {
  const program = start(dataFolder(), '');
  await program.untilPrinted('open');
  program.child.stdin.write('quit');
  await program.untilPrinted('close');
  program.child.stdin.write('quit');
  expect(await program.closed).toEqual([0, null]);
  expect(program.lines().slice(2)).toEqual([
    'before-quit',
    'close',
    'before-quit',
    'close',
    'closed',
    'will-quit',
    'quit',
  ]);
});
