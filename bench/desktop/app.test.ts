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
  const ended = once(child, 'close');
  let said = '';
  child.stdout.on('data', (text: Buffer) => (said += text));
  child.stderr.on('data', (text: Buffer) => (said += text));
  onTestFinished(() => void child.kill('SIGKILL'));
  const hears = (text: string) => expect.poll(() => said).toContain(text);
  return { child, ended, hears, lines: () => said.trim().split('\n') };
}

it('runs once for a data folder, hears of other starts, and outlives a killed process', async () => {
  const folder = dataFolder();
  const first = start(folder, 'a');
  await first.hears('open');

  const second = start(folder, 'b');
  expect(await second.ended).toEqual([0, null]);
  expect(second.lines()[0]).toBe('not alone');
  await first.hears(`second start b ${process.cwd()}`);

  first.child.kill('SIGKILL');
  await first.ended;
  await start(folder, 'c').hears('first');
});

it('quits in Electron’s order, and stays when a window refuses to close', async () => {
  const program = start(dataFolder(), '');
  await program.hears('open');
  program.child.stdin.write('quit');
  await program.hears('close');
  program.child.stdin.write('quit');
  expect(await program.ended).toEqual([0, null]);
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
