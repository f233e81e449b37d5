import { expect, it, vi } from 'vitest';
import { byte, struct } from '../drivers/encoding/fields.ts';
import { log } from '../support/log.ts';
import { SlotRecords } from './slot-records.ts';

it('drops only the edits of the refused record, and not those of one that is being retried', async () => {
  vi.useFakeTimers();
  vi.spyOn(log, 'warn').mockReturnValue();
  const acceptsFirst = vi.fn(() => false);
  /** The controller accepts this record at the second attempt. */
  const acceptsSecond = vi.fn(() => true).mockReturnValueOnce(false);
  const sectionWith = (accepts: () => boolean) => ({
    field: byte,
    records: [{ size: 1, read: async () => Uint8Array.of(0), write: async () => accepts() }],
  });
  const sections = { First: sectionWith(acceptsFirst), Second: sectionWith(acceptsSecond) };
  const records = new SlotRecords({ library: {}, handle: 0 }, sections);
  await records.read();
  const secondEdit = records.prepare({ Second: 2 }).send();
  await vi.advanceTimersByTimeAsync(10);
  expect(acceptsSecond).toHaveBeenCalledTimes(1);
  const firstEdit = records.prepare({ First: 1 }).send();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await Promise.all([firstEdit, secondEdit])).toEqual([false, true]);
  expect(records.valuesOf(['First', 'Second'])).toEqual({ First: 0, Second: 2 });
  vi.useRealTimers();
});

it.each([
  { change: 'repeats', laterEdit: { a: 1 }, isAccepted: true, results: [true, true, true] },
  { change: 'builds on', laterEdit: { a: 3 }, isAccepted: false, results: [false, false, true] },
])(
  'sends all other edits when one $change a pending edit of a missing record (accepted: $isAccepted)',
  async ({ laterEdit, isAccepted, results }) => {
    vi.useFakeTimers();
    vi.spyOn(log, 'warn').mockReturnValue();
    const known = { size: 1, read: async () => Uint8Array.of(0), write: async () => true };
    const missing = { size: 2, read: async () => null, write: async () => isAccepted };
    const sections = {
      Known: { field: byte, records: [known] },
      Missing: { field: struct({ a: byte, b: byte }), records: [missing], optional: [missing] },
    };
    const records = new SlotRecords({ library: {}, handle: 0 }, sections);
    await records.read();
    const edits = [{ Missing: { a: 1, b: 2 } }, { Missing: laterEdit }, { Known: 4 }];
    const sent = Promise.all(edits.map((edit) => records.prepare(edit).send()));
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await sent).toEqual(results);
    vi.useRealTimers();
  },
);
