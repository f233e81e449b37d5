import type { PlainRecord } from '#common/plain-data.ts';
import type { Profile, ProfileSlot } from '#common/records/profile.ts';
import type { Resets } from '#main/drivers/profile-storage.ts';
import { tovaniV1Binding } from '#main/sdk/build1/functions.ts';
import { tovaniZ8M2Binding } from '#main/sdk/build2/functions.ts';
import { HeldRecords } from '#main/sdk/held-records.ts';
import type { Sdk } from '#main/sdk/library/sdk.ts';
import type { NativeModel } from '#main/sdk/native-model.ts';
import { ask } from '../../bench/controllers/bench.fixture.ts';
import { Controller, slots as slotNumbers } from '../../bench/controllers/controller.ts';
import { controllerOf } from '../../bench/controllers/ports.ts';
import { models } from '../../bench/controllers/models.ts';
import type { NativeMemory } from '../../bench/controllers/native/memory.ts';
import type { Device } from '../../bench/sdk/exported.ts';
import { builds, findExported } from '../../bench/sdk/library.ts';
import type { KeepingOf } from './keeping.ts';
import { responses, settings } from './settings.ts';

/** A controller that nobody else uses, and the library without a way between them: calls are carried out at once. */
function quietDevice(model: string) {
  const controller = new Controller(model, model, models[model]!);
  const memory = controller.native as NativeMemory;
  const build = Object.values(builds)[memory.model.build - 1]!;
  const device = { memory, connection: { controller } } as Device;
  const sdk: Sdk = {
    async call({ name, values }) {
      const { model: isOfModel, run } = findExported(build, name)!;
      const blocks = values.filter((value) => value instanceof Uint8Array);
      const result = run(device, ...((isOfModel ? values : values.slice(1)) as never[])) ?? 0;
      return { result, blocks };
    },
  };
  return { memory, library: memory.model.build === 1 ? tovaniV1Binding(sdk) : tovaniZ8M2Binding(sdk) };
}

/** Of controllers that are set record by record, through the native library. */
export function recordKeeping<Library>(name: string, model: NativeModel<Library>): KeepingOf {
  const { memory, library } = quietDevice(name);
  const images = ([1, 2, 3, 4, 'Shift'] as const).filter((slot) => model.slots[slot]);
  /** What belongs to no slot is kept with the first. */
  const slotOf = (record: string): ProfileSlot =>
    (images.length > 1 && images.find((slot) => record.startsWith(`${slot} `))) || 1;
  const recordsOf = (slot: unknown): string[] =>
    [...memory.records.keys()]
      .filter((one) => slotOf(one) === slot)
      .toSorted((one, other) => keyIn(one) - keyIn(other));
  const sizeOf = (record: string): number => memory.records.get(record)!.length;

  async function open(slot: unknown, image: readonly number[]): Promise<HeldRecords<Library>> {
    let at = 0;
    for (const record of recordsOf(slot))
      memory.records.get(record)!.set(image.slice(at, (at += sizeOf(record))));
    memory.accessSlot = slotNumbers[String(slot)]!;
    return new HeldRecords({ library: library as Library, handle: 0 }, model.slots[slot as ProfileSlot]!);
  }
  const resetsOf = (resets: Resets<Profile>, slot?: ProfileSlot) =>
    Object.entries(resets).map(([type, changes]) => [
      type,
      { slot, changes: changes as (profile: unknown) => PlainRecord },
    ]);

  return (id) => ({
    images,
    settings: [...settings, ...responses],
    resets: Object.fromEntries([...resetsOf(model.resets), ...resetsOf(model.commonResets ?? {}, 1)]),
    // A player only reaches the open slot.
    settable: () =>
      images.length > 1 ? images.filter((_, index) => index + 1 === controllerOf(id())!.activeSlot) : images,
    held(slot) {
      const held = ask('GET /controllers/ID/memory', {}, '', id()) as Record<string, string>;
      return recordsOf(slot).flatMap((record) => [...Buffer.from(held[record]!, 'hex')]);
    },
    set(slot, offset, bytes) {
      let at = 0;
      for (const record of recordsOf(slot)) {
        const [begin, end] = [Math.max(offset, at), Math.min(offset + bytes.length, at + sizeOf(record))];
        const part = Buffer.from(bytes.slice(begin - offset, end - offset)).toString('hex');
        if (begin < end)
          ask('POST /controllers/ID/change', { slot: record, offset: begin - at, bytes: part }, '', id());
        at += sizeOf(record);
      }
    },
    parts(slot) {
      const lengths = new Map<unknown, number>();
      for (const record of recordsOf(slot)) {
        const value = keyIn(record) < 0 ? record : keyIn(record);
        lengths.set(value, (lengths.get(value) ?? 0) + sizeOf(record));
      }
      return [...lengths.values()];
    },
    profileIn: async (slot, image) => (await open(slot, image)).read(),
    async withChanges(slot, image, changes, extent) {
      const records = await open(slot, image);
      await records.read(Object.keys(changes));
      await records.prepare(changes, extent).send();
      return recordsOf(slot).flatMap((record) => [...memory.records.get(record)!]);
    },
  });
}

/** A key either plays its macro or acts as others, so both belong together. */
const keyIn = (record: string): number => Number(/(?:Key\w+|Macro) (\d+)$/.exec(record)?.[1] ?? -1);
