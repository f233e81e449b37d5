import { expect, it, vi } from 'vitest';
import { log } from '../support/log.ts';
import { ChangesReader } from './changes-reader.ts';

it('reads soon what a controller reports after it has been silent for long', async () => {
  vi.useFakeTimers();
  vi.spyOn(log, 'error').mockReturnValue();
  const read = vi.fn(() => Promise.reject(new Error('silent')));
  const reader = new ChangesReader(read);
  reader.readSoon([[1, ['Light']]]);
  await vi.advanceTimersByTimeAsync(60_000);
  read.mockReset().mockResolvedValue(undefined as never);
  reader.readSoon([[1, ['Sticks']]]);
  await vi.advanceTimersByTimeAsync(300);
  expect(read.mock.calls).toEqual([[1, ['Light', 'Sticks']]]);
  reader.end();
});
