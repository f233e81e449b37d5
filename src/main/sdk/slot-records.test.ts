import { expect, it, vi } from 'vitest';
import { byte, struct } from '../drivers/encoding/fields.ts';
import { sleep } from '#common/times.ts';
import { log } from '../support/log.ts';
import { SlotRecords } from './slot-records.ts';
import { combinedPart } from './stored-records.ts';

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

it.each([
  { record: 'known', bytes: Uint8Array.of(0), edits: [{ pair: { a: 1, b: 1 }, other: 2 }] },
  { record: 'missing', bytes: null, edits: [{ pair: { a: 1, b: 1 } }, { pair: { a: 1 }, other: 2 }] },
])(
  'stores what doesn’t depend on a refused record ($record), and reports all of its edits as failed',
  async ({ bytes, edits }) => {
    vi.useFakeTimers();
    vi.spyOn(log, 'warn').mockReturnValue();
    const refused = { size: 1, read: async () => bytes, write: async () => false };
    const acceptedRecord = () => ({
      size: 1,
      read: async () => Uint8Array.of(0),
      write: vi.fn(async () => true),
    });
    const [dependent, independent] = [acceptedRecord(), acceptedRecord()];
    const Section = combinedPart({
      pair: { field: struct({ a: byte, b: byte }), records: [refused, dependent], optional: [refused] },
      other: { field: byte, records: [independent] },
    });
    const records = new SlotRecords({ library: {}, handle: 0 }, { Section });
    await records.read();
    const sent = Promise.all(edits.map((edit) => records.prepare({ Section: edit }).send()));
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await sent).toEqual(edits.map(() => false));
    expect(dependent.write).not.toHaveBeenCalled();
    expect(independent.write).toHaveBeenCalledWith({}, 0, Uint8Array.of(2));
    vi.useRealTimers();
  },
);

it('gives up an edit of many records soon if the controller is silent', async () => {
  vi.useFakeTimers();
  vi.spyOn(log, 'warn').mockReturnValue();
  const silentRecord = () => ({
    size: 1,
    read: async () => Uint8Array.of(0),
    write: () => sleep(500).then(() => false),
  });
  const names = Array.from({ length: 100 }, (_, index) => `Section${index}`);
  const sections = names.map((name) => [name, { field: byte, records: [silentRecord()] }] as const);
  const records = new SlotRecords({ library: {}, handle: 0 }, Object.fromEntries(sections));
  await records.read();
  const onEnd = vi.fn();
  void records
    .prepare(Object.fromEntries(names.map((name) => [name, 1])))
    .send()
    .then(onEnd);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(onEnd).toHaveBeenCalledWith(false);
  vi.useRealTimers();
});

it('tries the records after a refused one patiently again once the controller accepts them', async () => {
  vi.useFakeTimers();
  vi.spyOn(log, 'warn').mockReturnValue();
  let busyUntil = 0;
  const accept = async () => {
    if (performance.now() < busyUntil) return false;
    busyUntil = performance.now() + 1000;
    return true;
  };
  const stored: string[] = [];
  const sectionFor = (name: string, write: () => Promise<boolean>) => {
    const read = async () => Uint8Array.of(0);
    const record = { size: 1, read, write: async () => (await write()) && !!stored.push(name) };
    return { field: byte, records: [record] };
  };
  let isAwake = false;
  const records = new SlotRecords(
    { library: {}, handle: 0 },
    {
      Refused: sectionFor('Refused', async () => false),
      First: sectionFor('First', accept),
      Second: sectionFor('Second', accept),
      Silent: sectionFor('Silent', () => sleep(3000).then(() => false)),
      Late: sectionFor('Late', async () => isAwake),
    },
  );
  await records.read();
  const send = (...names: string[]) =>
    records.prepare(Object.fromEntries(names.map((name) => [name, 1]))).send();
  const sent = send('Refused', 'First', 'Second');
  await vi.advanceTimersByTimeAsync(10_000);
  expect([await sent, stored]).toEqual([false, ['First', 'Second']]);

  // An edit that is made just before the program gives up is tried, too.
  void send('Refused', 'Silent');
  await vi.advanceTimersByTimeAsync(12_000);
  isAwake = true;
  const late = send('Late');
  await vi.advanceTimersByTimeAsync(10_000);
  expect([await late, stored]).toEqual([true, ['First', 'Second', 'Late']]);
  vi.useRealTimers();
});
