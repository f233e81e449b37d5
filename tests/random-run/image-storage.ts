import type { Slot } from '#common/records/profile.ts';
import type { PlainObject } from '#common/plain-data.ts';
import { overwritingSteps } from '#main/drivers/encoding/overwriting-steps.ts';
import { resolverOf, type RawHidFamily } from '#main/hid/families/family.ts';
import { ask, readImage } from '../../bench/controllers/bench.fixture.ts';
import type { StorageFactory } from './controller-storage.ts';
import { settings } from './settings.ts';

const slots: readonly Slot[] = [1, 2, 3, 4, 'Shift', 'Light'];

/** The storage of controllers that receive images in HID reports. */
export function imageStorage(family: RawHidFamily): StorageFactory {
  const resets = Object.entries(family.resets).map(
    ([name, changes]) => [name, { changes: changes as (profile: unknown) => PlainObject }] as const,
  );
  return (getId) => ({
    slots,
    settings,
    resets: Object.fromEntries(resets),
    slotsToChange: () => slots,
    readImage: (slot) => [...readImage(String(slot), getId())],
    changeImage: (slot, offset, bytes) =>
      void ask(
        'POST /controllers/ID/change',
        { slot: String(slot), offset, bytes: Buffer.from(bytes).toString('hex') },
        { id: getId() },
      ),
    valueLengths: (slot) => resolverOf(family, slot).valueSizes,
    toProfile: async (slot, storedImage) => resolverOf(family, slot).fromBytes(storedImage),
    withChanges: async (slot, storedImage, changes, extent) => {
      const steps = extent === 'reset' ? overwritingSteps(changes) : [changes];
      return steps.reduce(
        (changedImage, step) => resolverOf(family, slot).fromModel(step, changedImage),
        [...storedImage],
      );
    },
  });
}
