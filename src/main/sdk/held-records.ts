import { isDeepStrictEqual } from 'node:util';
import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { PreparedChange } from '../drivers/profile-storage.ts';
import { insist } from './insist.ts';
import type { Part, Place } from './places.ts';

type Sections<Library> = Readonly<Record<string, Part<unknown, Library>>>;
type Records<Library> = ReadonlyMap<Place<Library>, Uint8Array>;

const imageOf = <Library>(
  places: readonly Place<Library>[],
  records: Records<Library>,
): Uint8ClampedArray => {
  const image = new Uint8ClampedArray(places.reduce((size, place) => size + place.size, 0));
  let at = 0;
  for (const place of places) {
    const record = records.get(place);
    if (!record) throw new Error('The records have not been read');
    image.set(record, at);
    at += place.size;
  }
  return image;
};

/** The records of one device, as far as they are known to be on it. */
export class HeldRecords<Library> {
  readonly #records = new Map<Place<Library>, Uint8Array>();

  constructor(
    private readonly library: Library,
    private readonly handle: number,
  ) {}

  /** Null when the controller doesn't give all of it. */
  async read<Value>({ field, places }: Part<Value, Library>): Promise<Value | null> {
    for (const place of places) {
      const record = await insist(() => place.read(this.library, this.handle));
      if (!record) return null;
      this.#records.set(place, record);
    }
    return field.read(imageOf(places, this.#records), 0);
  }

  /**
   * Throws what can't be stored, before anything is sent. What the changes leave open stays as it is on the
   * controller. Sections can share a record, so more of them can change than were asked for.
   */
  prepare(sections: Sections<Library>, changes: PlainRecord): PreparedChange {
    const records = new Map(this.#records);
    for (const name of Object.keys(changes)) {
      const { field, places } = sections[name]!;
      const image = imageOf(places, records);
      const value = field.read(image, 0);
      field.write(
        image,
        0,
        isRecord(value) ? deepAssign(value, changes[name] as PlainRecord) : changes[name],
      );
      let at = 0;
      for (const place of places) records.set(place, Uint8Array.from(image.subarray(at, (at += place.size))));
    }
    const changed = [...records].filter(
      ([place, bytes]) => !isDeepStrictEqual(bytes, this.#records.get(place)),
    );
    const touched = Object.entries(sections).filter(
      ([name, { places }]) =>
        name in changes ||
        (places.every((place) => records.has(place)) && changed.some(([place]) => places.includes(place))),
    );
    const held = touched.map(([name, { field, places }]) => [name, field.read(imageOf(places, records), 0)]);
    return { held: Object.fromEntries(held), send: () => this.#send(changed) };
  }

  /** A record that is refused counts as what it was before, so the next change takes it along. */
  async #send(records: readonly (readonly [Place<Library>, Uint8Array])[]): Promise<boolean> {
    for (const [place, bytes] of records) {
      const before = this.#records.get(place)!;
      this.#records.set(place, bytes);
      let isTaken = false;
      try {
        isTaken = await place.write(this.library, this.handle, bytes);
      } finally {
        if (!isTaken && this.#records.get(place) === bytes) this.#records.set(place, before);
      }
      if (!isTaken) return false;
    }
    return true;
  }
}
