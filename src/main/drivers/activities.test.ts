import { readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import type { DeviceRequest } from './activities.ts';

const file = join(tmpdir(), `begun-${process.pid}.json`);
/** Loads the module again, as when the program starts anew. */
const startRun = async () => {
  vi.resetModules();
  const run = await import('./activities.ts');
  run.persistActivities(file);
  return run;
};
const device = { deviceId: 'one', productType: 'V6' };
/** The same controller after it was connected again, or another one of its model. */
const reconnected = { deviceId: 'other', productType: 'V6' };
const withLeftovers = { includesLeftovers: true };
const savedText = () => readFileSync(file, 'utf8');

it('stops what a killed program has started on each controller of the model that connects within days', async () => {
  writeFileSync(file, 'damaged');
  const killedRun = await startRun();
  killedRun.noteRequest(device, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 1 });
  await expect.poll(savedText).toContain('FL1');

  const stop = { event: 'reqSetMacroRecordStatus', request: { key: 'FL1', recordState: 0 } } as const;
  const nextRun = await startRun();
  expect(nextRun.stopRequestsFor({ deviceId: 'Z', productType: 'Z9CE' }, withLeftovers)).toEqual([]);
  expect(nextRun.stopRequestsFor(reconnected, withLeftovers)).toEqual([stop]);
  nextRun.noteRequest(reconnected, stop.event, stop.request)();
  expect(nextRun.stopRequestsFor(reconnected)).toEqual([]);
  // The controller that still records may have been asleep until now.
  const lastRun = await startRun();
  expect(lastRun.stopRequestsFor(device, withLeftovers)).toEqual([stop]);
  await expect.poll(savedText).toContain('since');
  vi.useFakeTimers({ now: Date.now() + 8 * 24 * 3_600_000 });
  expect((await startRun()).stopRequestsFor(device, withLeftovers)).toEqual([]);
  vi.useRealTimers();
});

it('forgets the Shift layer once the controller has left it', async () => {
  const { noteRequest, stopRequestsFor } = await startRun();
  const deviceInShift = { ...device, currentProfileIndex: 'Shift' } as const;
  noteRequest(device, 'reqSwitchProfile', { deviceId: 'one', profileIndex: 'Shift' });
  const [{ event, request }] = stopRequestsFor(deviceInShift) as [DeviceRequest];
  expect(event).toBe('reqBackToLastProfile');
  noteRequest(device, event, request)();
  expect(stopRequestsFor(deviceInShift)).toEqual([]);
});
