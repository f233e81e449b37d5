import { readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';

const file = join(tmpdir(), `begun-${process.pid}.json`);
/** Loads the module as a new start of the program does. */
const startRun = async () => {
  vi.resetModules();
  const run = await import('./activities.ts');
  run.persistActivities(file);
  return run;
};
const device = { deviceId: 'one', productType: 'V6' };
/** The same controller after it was connected again. */
const reconnected = { deviceId: 'other', productType: 'V6' };
const savedText = () => readFileSync(file, 'utf8');

it('stops what a killed program has started, once the controller is back under any id', async () => {
  writeFileSync(file, 'damaged');
  const killedRun = await startRun();
  killedRun.noteRequest(device, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 1 });
  await expect.poll(savedText).toContain('FL1');

  const nextRun = await startRun();
  nextRun.noteConnected({ deviceId: 'Z', productType: 'Z9CE' });
  nextRun.noteConnected(reconnected);
  const [stop, ...otherStops] = nextRun.stopRequestsFor(reconnected);
  expect(stop).toEqual({ event: 'reqSetMacroRecordStatus', request: { key: 'FL1', recordState: 0 } });
  expect(otherStops).toEqual([]);
  expect(savedText()).toContain('FL1');
  nextRun.noteRequest(reconnected, stop!.event, stop!.request)();
  await expect.poll(savedText).toBe('[]');
});
