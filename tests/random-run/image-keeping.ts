import type { Slot } from '#common/records/profile.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import { anew } from '#main/drivers/encoding/anew.ts';
import { resolverOf, type RawHidFamily } from '#main/hid/families/family.ts';
import { ask, image } from '../../bench/controllers/bench.fixture.ts';
import type { KeepingOf } from './keeping.ts';
import { settings } from './settings.ts';

const images: readonly Slot[] = [1, 2, 3, 4, 'Shift', 'Light'];

/** Of controllers that are sent whole images. */
export function imageKeeping(family: RawHidFamily): KeepingOf {
  const resets = Object.entries(family.resets).map(
    ([name, changes]) => [name, { changes: changes as (profile: unknown) => PlainRecord }] as const,
  );
  return (id) => ({
    images,
    settings,
    resets: Object.fromEntries(resets),
    settable: () => images,
    held: (slot) => [...image(String(slot), id())],
    set: (slot, offset, bytes) =>
      void ask(
        'POST /controllers/ID/change',
        { slot: String(slot), offset, bytes: Buffer.from(bytes).toString('hex') },
        '',
        id(),
      ),
    parts: (slot) => resolverOf(family, slot).parts,
    profileIn: async (slot, held) => resolverOf(family, slot).fromBytes(held),
    withChanges: async (slot, held, changes, extent) =>
      (extent === 'anew' ? anew(changes) : [changes]).reduce(
        (image, change) => resolverOf(family, slot).fromModel(change, image),
        [...held],
      ),
  });
}
