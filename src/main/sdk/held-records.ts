import { isDeepStrictEqual } from 'node:util';
import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { PreparedChange } from '../drivers/profile-storage.ts';
import { log } from '../support/log.ts';
import { insist } from './insist.ts';
import type { Part, Place } from './places.ts';

export type Sections<Library> = Readonly<Record<string, Part<unknown, Library>>>;
type Records<Library> = ReadonlyMap<Place<Library>, Uint8Array>;
/** Makes sure that the calls of a task get to where the records are. */
export type Reach = <Result>(task: () => Promise<Result>) => Promise<Result>;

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
  /** What is on its way to the device, in this order. A newer record takes the place of one that still waits. */
  readonly #wishes = new Map<Place<Library>, Uint8Array>();
  readonly #refused = new Set<Place<Library>>();
  #sending: Promise<void> | undefined;

  constructor(
    private readonly library: Library,
    private readonly handle: number,
    private readonly reach: Reach = (task) => task(),
  ) {}

  /** Null when the controller doesn't give all of it. What is on its way there counts as arrived. */
  read<Value>({ field, places }: Part<Value, Library>): Promise<Value | null> {
    return this.reach(async () => {
      for (const place of places) {
        const record = await insist(() => place.read(this.library, this.handle));
        if (!record) return null;
        this.#records.set(place, record);
      }
      return field.read(imageOf(places, this.#current), 0);
    });
  }

  /**
   * Throws what can't be stored, before anything is sent. What the changes leave open stays as it is on the
   * controller. Sections can share a record, so more of them can change than were asked for.
   */
  prepare(sections: Sections<Library>, changes: PlainRecord): PreparedChange {
    const records = this.#current;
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
    return this.#change(sections, records, Object.keys(changes));
  }

  /** Makes these sections what another slot has in them, down to what no page shows. */
  prepareCopy(sections: Sections<Library>, from: HeldRecords<Library>): PreparedChange {
    const places = Object.values(sections).flatMap(({ places }) => places);
    const source = from.#current;
    const copied = places.flatMap((place) => {
      const record = source.get(place);
      return record ? [[place, record] as const] : [];
    });
    return this.#change(sections, new Map([...this.#current, ...copied]), Object.keys(sections));
  }

  #change(sections: Sections<Library>, records: Records<Library>, names: readonly string[]): PreparedChange {
    const before = this.#current;
    const changed = [...records].filter(([place, bytes]) => !isDeepStrictEqual(bytes, before.get(place)));
    const touched = Object.keys(sections).filter(
      (name) => names.includes(name) || changed.some(([place]) => sections[name]!.places.includes(place)),
    );
    return { held: valuesOf(sections, touched, records), send: () => this.#send(changed) };
  }

  /** As the controller holds them, with what is on its way there. */
  values(sections: Sections<Library>, names: readonly string[]): PlainRecord {
    return valuesOf(sections, names, this.#current);
  }

  get #current(): Map<Place<Library>, Uint8Array> {
    return new Map([...this.#records, ...this.#wishes]);
  }

  async #send(records: readonly (readonly [Place<Library>, Uint8Array])[]): Promise<boolean> {
    for (const [place, bytes] of records) {
      this.#wishes.set(place, bytes);
      this.#refused.delete(place);
    }
    if (this.#wishes.size) await (this.#sending ??= this.#sendAll());
    return !records.some(([place]) => this.#refused.has(place));
  }

  async #sendAll(): Promise<void> {
    try {
      while (this.#wishes.size) await this.reach(() => this.#sendWaiting());
    } catch (error) {
      log.error('records not sent', error);
      for (const place of this.#wishes.keys()) this.#refused.add(place);
      this.#wishes.clear();
    } finally {
      this.#sending = undefined;
    }
  }

  /** A record that is refused counts as what it was before. */
  async #sendWaiting(): Promise<void> {
    for (let [next] = this.#wishes; next; [next] = this.#wishes) {
      const [place, bytes] = next;
      const isTaken = await insist(async () => (await place.write(this.library, this.handle, bytes)) || null);
      if (isTaken) this.#records.set(place, bytes);
      // A newer one may have come meanwhile.
      if (this.#wishes.get(place) !== bytes) continue;
      this.#wishes.delete(place);
      if (!isTaken) this.#refused.add(place);
    }
  }
}

/** Only of sections that have been read. */
const valuesOf = <Library>(
  sections: Sections<Library>,
  names: readonly string[],
  records: Records<Library>,
): PlainRecord =>
  Object.fromEntries(
    names
      .filter((name) => sections[name]!.places.every((place) => records.has(place)))
      .map((name) => [name, sections[name]!.field.read(imageOf(sections[name]!.places, records), 0)]),
  );
