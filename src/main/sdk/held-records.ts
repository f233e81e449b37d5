import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import { buildDiff } from '../drivers/clipboard/profile-diff.ts';
import type { PreparedChange } from '../drivers/profile-storage.ts';
import { log } from '../support/log.ts';
import type { NativeDevice } from './arrivals.ts';
import { insist, storing } from './insist.ts';
import type { Part, Place } from './places.ts';

export type Sections<Library> = Readonly<Record<string, Part<unknown, Library>>>;
type Records<Library> = ReadonlyMap<Place<Library>, Uint8Array>;
/** Makes sure that the calls of a task get to where the records are. */
export type Reach = <Result>(task: () => Promise<Result>) => Promise<Result>;

/** A step from what a device holds to what it is to hold: new values by section, or whole records. */
type Step<Library> = { changes: PlainRecord } | { records: Records<Library> };

function imageOf<Library>(
  places: readonly Place<Library>[],
  records: Records<Library>,
): Uint8ClampedArray<ArrayBuffer> {
  const image = new Uint8ClampedArray(places.reduce((size, place) => size + place.size, 0));
  let at = 0;
  for (const place of places) {
    const record = records.get(place);
    if (!record) throw new Error('The records have not been read');
    image.set(record, at);
    at += place.size;
  }
  return image;
}

const isSame = (a: Uint8Array, b: Uint8Array | undefined): boolean =>
  a === b || (b !== undefined && Buffer.compare(a, b) === 0);

/** The records of one device or slot, as far as they are known to be there. */
export class HeldRecords<Library> {
  readonly #records = new Map<Place<Library>, Uint8Array>();
  /** Places that the player may have changed since they were read. */
  readonly #doubtful = new Set<Place<Library>>();
  /** What is on its way to the device. */
  #steps: Step<Library>[] = [];
  #sending: Promise<boolean> | undefined;

  constructor(
    private readonly device: NativeDevice<Library>,
    private readonly sections: Sections<Library>,
    private readonly reach: Reach = (task) => task(),
    /** Hears at once which sections have turned out to be others than they were. */
    private readonly onNews: (names: string[]) => void = () => undefined,
  ) {}

  /** Rejects when the controller doesn't give all of it. What is on its way there counts as arrived. */
  async read(names = Object.keys(this.sections)): Promise<PlainRecord> {
    // Between two sections, others may pass.
    for (const name of names) await this.reach(() => this.#learn(this.sections[name]!.places));
    return this.values(names);
  }

  /** Those that have been read. */
  values(names: readonly string[], records: Records<Library> = this.#current): PlainRecord {
    const known = names.filter((name) => this.sections[name]!.places.every((place) => records.has(place)));
    return Object.fromEntries(known.map((name) => [name, this.#valueIn(name, records)]));
  }

  /** The player may have changed them on the controller. */
  doubt(names: readonly string[]): void {
    for (const name of names) for (const place of this.sections[name]!.places) this.#doubtful.add(place);
  }

  /**
   * Throws what can't be stored, before anything is sent. What the changes leave open stays as it is on the
   * controller. Sections can share a record, so more of them can change than were asked for.
   */
  prepare(changes: PlainRecord): PreparedChange {
    const edits = Object.entries(changes).map(([name, change]) => {
      const held = this.#valueIn(name, this.#current);
      return [name, isRecord(held) ? buildDiff(held, change as PlainRecord) : change];
    });
    return this.#prepare({ changes: Object.fromEntries(edits) }, Object.keys(changes));
  }

  /** Makes these sections what another slot has in them, down to what no page shows. */
  prepareCopy(names: readonly string[], from: HeldRecords<Library>): PreparedChange {
    const places = names.flatMap((name) => this.sections[name]!.places);
    const source = from.#current;
    const records = places.flatMap((place) => {
      const record = source.get(place);
      return record ? [[place, record] as const] : [];
    });
    return this.#prepare({ records: new Map(records) }, names);
  }

  #prepare(step: Step<Library>, names: readonly string[]): PreparedChange {
    const before = this.#current;
    const after = this.#after(before, step);
    const isChanged = (place: Place<Library>): boolean => {
      const record = after.get(place);
      return record !== undefined && !isSame(record, before.get(place));
    };
    const touched = Object.keys(this.sections).filter(
      (name) => names.includes(name) || this.sections[name]!.places.some(isChanged),
    );
    return { held: this.values(touched, after), send: () => this.#send(step) };
  }

  get #current(): Records<Library> {
    return this.#steps.reduce<Records<Library>>((records, step) => this.#after(records, step), this.#records);
  }

  #after(records: Records<Library>, step: Step<Library>): Records<Library> {
    if ('records' in step) return new Map([...records, ...step.records]);
    const changed = new Map(records);
    for (const [name, change] of Object.entries(step.changes)) {
      const { field, places } = this.sections[name]!;
      const image = imageOf(places, changed);
      const value = field.read(image, 0);
      field.write(image, 0, isRecord(value) ? deepAssign(value, change as PlainRecord) : change);
      let at = 0;
      for (const place of places)
        changed.set(place, new Uint8Array(image.buffer.slice(at, (at += place.size))));
    }
    return changed;
  }

  #valueIn(name: string, records: Records<Library>): unknown {
    const { field, places } = this.sections[name]!;
    return field.read(imageOf(places, records), 0);
  }

  async #learn(places: readonly Place<Library>[]): Promise<void> {
    const { library, handle } = this.device;
    const found: [Place<Library>, Uint8Array][] = [];
    for (const place of places) {
      this.#doubtful.delete(place);
      const record = await insist(() => place.read(library, handle));
      if (!record) throw new Error('The controller does not give a record');
      found.push([place, record]);
    }
    const news = found.filter(([place, record]) => !isSame(record, this.#records.get(place)));
    for (const [place, record] of news) this.#records.set(place, record);
    const isNews = (place: Place<Library>): boolean => news.some(([changed]) => changed === place);
    if (news.length)
      this.onNews(Object.keys(this.sections).filter((name) => this.sections[name]!.places.some(isNews)));
  }

  async #send(step: Step<Library>): Promise<boolean> {
    const last = this.#steps.at(-1);
    if (last && 'changes' in last && 'changes' in step) deepAssign(last.changes, step.changes);
    else this.#steps.push(step);
    if (!this.#sending && !this.#nextDifference()) this.#steps = [];
    return this.#steps.length ? (this.#sending ??= this.#sendAll()) : true;
  }

  /** Resolves when nothing is on its way any more. */
  async settled(): Promise<void> {
    await this.#sending;
  }

  async #sendAll(): Promise<boolean> {
    try {
      while (this.#nextDifference()) await this.reach(() => this.#sendDifferences());
      return true;
    } catch (error) {
      log.error('records not sent', error);
      return false;
    } finally {
      this.#steps = [];
      this.#sending = undefined;
    }
  }

  async #sendDifferences(): Promise<void> {
    const { library, handle } = this.device;
    for (let next = this.#nextDifference(); next; next = this.#nextDifference()) {
      const [place, bytes] = next;
      if (this.#doubtful.has(place)) await this.#learn([place]);
      else if (await insist(async () => (await place.write(library, handle, bytes)) || null, storing))
        this.#records.set(place, bytes);
      else throw new Error('The controller does not take a record');
    }
  }

  #nextDifference(): [Place<Library>, Uint8Array] | undefined {
    return [...this.#current].find(([place, record]) => !isSame(record, this.#records.get(place)));
  }
}
