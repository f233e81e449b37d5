import { mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DelayedFile } from './delayed-file.ts';

vi.mock('node:fs', { spy: true });
vi.mock('node:fs/promises', { spy: true });

const write = vi.mocked(writeFile);
const onError = vi.fn();
let folder: string;
let path: string;
let text: string;
let file: DelayedFile;

const content = (): string => readFileSync(path, 'utf8');
const untilContentIs = (expected: string) => expect.poll(content).toBe(expected);

function request(newText: string): void {
  text = newText;
  file.requestWrite();
}

/**
 * Stops the next write when the new file is complete, but hasn't replaced the old one. Returns a function that lets the
 * write continue.
 */
function holdNextWrite(): () => void {
  let release = (): void => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  write.mockImplementationOnce((newFile, data) => {
    writeFileSync(newFile as string, data as string);
    return released;
  });
  return release;
}

beforeEach(() => {
  vi.clearAllMocks();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  folder = mkdtempSync(join(tmpdir(), 'delayed-file-'));
  path = join(folder, 'missing', 'state.json');
  file = new DelayedFile(path, () => text, onError);
});

afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

it('writes once, 120 ms after the last request of a burst', async () => {
  for (const newText of ['1', '2', '3', '4', '5']) {
    vi.advanceTimersByTime(100);
    request(newText);
  }
  vi.advanceTimersByTime(119);
  expect(write).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  await untilContentIs('5');
  expect(write).toHaveBeenCalledTimes(1);
});

it('keeps the old file until the new one is complete, then writes all later requests at once', async () => {
  request('old');
  vi.advanceTimersByTime(120);
  await untilContentIs('old');

  const release = holdNextWrite();
  request('new');
  vi.advanceTimersByTime(120);
  await expect.poll(() => write).toHaveBeenCalledTimes(2);
  request('newer');
  request('newest');
  expect(content()).toBe('old');

  release();
  await untilContentIs('newest');
  expect(write).toHaveBeenCalledTimes(3);
});

it('can flush during a write, which does not overwrite the result', async () => {
  const release = holdNextWrite();
  request('running');
  vi.advanceTimersByTime(120);
  await expect.poll(() => write).toHaveBeenCalled();
  request('last');
  file.flush();
  expect(content()).toBe('last');

  release();
  await new Promise(setImmediate);
  expect(content()).toBe('last');
  expect(write).toHaveBeenCalledTimes(1);
});

it('flushes only if the file is not up to date, also after a failed write', async () => {
  file.flush();
  expect(content).toThrow('ENOENT');

  write.mockRejectedValueOnce(new Error('disk full'));
  request('failed');
  vi.advanceTimersByTime(120);
  await expect.poll(() => onError).toHaveBeenCalledWith(new Error('disk full'));
  file.flush();
  expect(content()).toBe('failed');
});

it('retries while a virus scanner locks the new file, also when flushing', async () => {
  const refuse = (): void => {
    throw Object.assign(new Error('operation not permitted'), { code: 'EPERM' });
  };
  vi.mocked(renameSync).mockImplementationOnce(refuse).mockImplementationOnce(refuse);
  request('held');
  await vi.advanceTimersByTimeAsync(120);
  await expect.poll(() => renameSync).toHaveBeenCalled();
  vi.advanceTimersToNextTimer();
  await expect.poll(() => renameSync).toHaveBeenCalledTimes(2);
  vi.advanceTimersToNextTimer();
  await untilContentIs('held');

  vi.mocked(renameSync).mockImplementationOnce(refuse);
  request('last');
  file.flush();
  expect(content()).toBe('last');
  expect(onError).not.toHaveBeenCalled();
});
