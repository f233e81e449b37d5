import { readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';

const file = join(tmpdir(), `begun-${process.pid}.json`);
const start = async () => {
  vi.resetModules();
  const begun = await import('./begun.ts');
  begun.keepBegun(file);
  return begun;
};
const one = { deviceId: 'one', productType: 'V6' };
const other = { deviceId: 'other', productType: 'V6' };
const held = () => readFileSync(file, 'utf8');

it('ends what a program that was killed has begun, once the controller is back by any way', async () => {
  writeFileSync(file, 'damaged');
  const before = await start();
  before.noteRequest(one, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 1 });
  await expect.poll(held).toContain('FL1');

  const after = await start();
  after.noteArrival({ deviceId: 'Z', productType: 'Z9CE' });
  after.noteArrival(other);
  const [ending, ...more] = after.endingsFor(other);
  expect(ending).toEqual({ event: 'reqSetMacroRecordStatus', request: { key: 'FL1', recordState: 0 } });
  expect(more).toEqual([]);
  expect(held()).toContain('FL1');
  after.noteRequest(other, ending!.event, ending!.request)();
  await expect.poll(held).toBe('[]');
});
