import type { PlainObject } from '#common/plain-data.ts';
import type { Profile, ProfileSlot } from '#common/records/profile.ts';
import type { Resets } from '#main/drivers/profile-storage.ts';
import { bindBuild1 } from '#main/sdk/build1/functions.ts';
import { bindBuild2 } from '#main/sdk/build2/functions.ts';
import { SlotRecords } from '#main/sdk/slot-records.ts';
import type { Sdk } from '#main/sdk/library/sdk.ts';
import type { NativeModel } from '#main/sdk/native-model.ts';
import { ask } from '../../bench/controllers/bench.fixture.ts';
import { Controller, slotNumbers } from '../../bench/controllers/controller.ts';
import { controllerById } from '../../bench/controllers/ports.ts';
import { models } from '../../bench/controllers/models.ts';
import type { NativeMemory } from '../../bench/controllers/native/memory.ts';
import type { Device } from '../../bench/sdk/exported.ts';
import { builds, findLibraryFunction } from '../../bench/sdk/library.ts';
import type { StorageFactory } from './controller-storage.ts';
import { responses, settings } from './settings.ts';

/**
 * A simulated controller that isn't plugged in, with a native library of its own. Calls change its memory at once. With
 * it, a test works out what the records of a real controller must be.
 */
function createScratchController(model: string) {
  const controller = new Controller(model, model, models[model]!);
  const memory = controller.nativeMemory as NativeMemory;
  const build = Object.values(builds)[memory.model.build - 1]!;
  const device = { memory, connection: { controller } } as Device;
  const sdk: Sdk = {
    async call({ name, values }) {
      const { model: modelOfFunction, run } = findLibraryFunction(build, name)!;
      const blocks = values.filter((value) => value instanceof Uint8Array);
      // Functions for a single model get no handle of the controller as their first value.
      const parameters = modelOfFunction ? values : values.slice(1);
      const result = run(device, ...(parameters as never[])) ?? 0;
      return { result, blocks };
    },
  };
  return { memory, library: memory.model.build === 1 ? bindBuild1(sdk) : bindBuild2(sdk) };
}

/** The storage of controllers that are set record by record, through the native library. */
export function recordStorage<Library>(name: string, model: NativeModel<Library>): StorageFactory {
  const { memory, library } = createScratchController(name);
  const slots = ([1, 2, 3, 4, 'Shift'] as const).filter((slot) => model.slots[slot]);
  /** Records that belong to no slot are part of the first slot's image. */
  const slotOf = (record: string): ProfileSlot =>
    (slots.length > 1 && slots.find((slot) => record.startsWith(`${slot} `))) || 1;
  const recordsOf = (slot: unknown): string[] =>
    [...memory.records.keys()]
      .filter((record) => slotOf(record) === slot)
      .toSorted((first, second) => keyIndexOf(first) - keyIndexOf(second));
  const sizeOf = (record: string): number => memory.records.get(record)!.length;

  /** Copies an image into the scratch controller, and opens the slot there. */
  async function loadImage(slot: unknown, image: readonly number[]): Promise<SlotRecords<Library>> {
    let offset = 0;
    for (const record of recordsOf(slot))
      memory.records.get(record)!.set(image.slice(offset, (offset += sizeOf(record))));
    memory.accessSlot = slotNumbers[String(slot)]!;
    return new SlotRecords({ library: library as Library, handle: 0 }, model.slots[slot as ProfileSlot]!);
  }

  const resetsOf = (resets: Resets<Profile>, slot?: ProfileSlot) =>
    Object.entries(resets).map(([type, changes]) => [
      type,
      { slot, changes: changes as (profile: unknown) => PlainObject },
    ]);

  return (getId) => ({
    slots,
    settings: [...settings, ...responses],
    resets: Object.fromEntries([...resetsOf(model.resets), ...resetsOf(model.commonResets ?? {}, 1)]),
    // On these controllers, players can only change the open slot.
    slotsToChange: () =>
      slots.length > 1 ? slots.filter((_, index) => index + 1 === controllerById(getId())!.openSlot) : slots,
    readImage(slot) {
      const records = ask('GET /controllers/ID/memory', {}, { id: getId() }) as Record<string, string>;
      return recordsOf(slot).flatMap((record) => [...Buffer.from(records[record]!, 'hex')]);
    },
    changeImage(slot, offset, bytes) {
      let recordStart = 0;
      for (const record of recordsOf(slot)) {
        const recordEnd = recordStart + sizeOf(record);
        const [begin, end] = [Math.max(offset, recordStart), Math.min(offset + bytes.length, recordEnd)];
        const part = Buffer.from(bytes.slice(begin - offset, end - offset)).toString('hex');
        if (begin < end)
          ask(
            'POST /controllers/ID/change',
            { slot: record, offset: begin - recordStart, bytes: part },
            { id: getId() },
          );
        recordStart = recordEnd;
      }
    },
    valueLengths(slot) {
      const lengths = new Map<unknown, number>();
      for (const record of recordsOf(slot)) {
        const value = keyIndexOf(record) < 0 ? record : keyIndexOf(record);
        lengths.set(value, (lengths.get(value) ?? 0) + sizeOf(record));
      }
      return [...lengths.values()];
    },
    toProfile: async (slot, image) => (await loadImage(slot, image)).read(),
    async withChanges(slot, image, changes, extent) {
      const records = await loadImage(slot, image);
      await records.read(Object.keys(changes));
      await records.prepare(changes, extent).send();
      return recordsOf(slot).flatMap((record) => [...memory.records.get(record)!]);
    },
  });
}

/**
 * The index of the key to which a record belongs, or -1. A key either plays its macro or acts as other keys, so the
 * records for both count as one value.
 */
const keyIndexOf = (record: string): number => Number(/(?:Key\w+|Macro) (\d+)$/.exec(record)?.[1] ?? -1);
