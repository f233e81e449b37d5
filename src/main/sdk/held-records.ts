import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import { buildDiff } from '../drivers/clipboard/profile-diff.ts';
import { anew } from '../drivers/encoding/anew.ts';
import type { Extent, PreparedChange } from '../drivers/profile-storage.ts';
import { log } from '../support/log.ts';
import { Turns } from '../support/turns.ts';
import type { NativeDevice } from './arrivals.ts';
import { asking, insist, storing } from './insist.ts';
import { KnownRecords } from './known-records.ts';
import { SILENCE } from './library/call-queue.ts';
import { partWith, type Place } from './places.ts';
import { imageOf, isSame, partOf, withStep, type Records, type Sections, type Step } from './steps.ts';

/** Makes sure that the calls of a task get to where the records are. */
export type Reach = <Result>(task: () => Promise<Result>) => Promise<Result>;

/** Whether there is all that changes set. */
const isIn = (held: unknown, changes: unknown): boolean =>
  !isRecord(changes) ||
  Object.entries(changes).every(([name, value]) => isRecord(held) && name in held && isIn(held[name], value));

/** The records of one device or slot, as far as they are known to be there. */
export class HeldRecords<Library> {
  readonly #known: KnownRecords<Library>;
  /** Fetching or storing a record can take several calls, and nothing may come between them. */
  readonly #turns = new Turns();
  #sending: Promise<boolean> | undefined;

  constructor(
    private readonly device: NativeDevice<Library>,
    private readonly sections: Sections<Library>,
    private readonly reach: Reach = (task) => task(),
    /** Hears at once which sections have turned out to be others than they were, or have been given at last. */
    private readonly onNews: (names: string[], isSetThere: boolean) => void = () => undefined,
  ) {
    this.#known = new KnownRecords(sections);
  }

  /**
   * Fetches what is not known, or may have changed. Rejects when the controller doesn't give what it can't lack. What is
   * on its way there counts as arrived.
   */
  async read(names = Object.keys(this.sections)): Promise<PlainRecord> {
    // Between two sections, others may pass.
    for (const name of names)
      await this.reach(async () => {
        for (const place of this.sections[name]!.places) await this.#fetch(place);
      });
    return this.values(names);
  }

  async #fetch(place: Place<Library>): Promise<void> {
    const { bytes, isMissing } = this.#known.at(place);
    if (isMissing) return;
    const isSpare = Object.values(this.sections).some(({ spare }) => spare?.includes(place));
    const canLack = isSpare && !bytes;
    // It is asked again later, so nobody waits for one that keeps silent.
    const persistence = canLack ? { ...asking, patience: SILENCE } : asking;
    const know = async () => this.#known.isSure(place) || this.#learn(place);
    if (await insist(() => this.#turns.take(know), persistence)) return;
    if (!canLack) throw new Error('The controller does not give a record');
    this.#known.miss(place);
  }

  /** Asks once more for what the device has not given. True when it has given all. */
  async seek(): Promise<boolean> {
    for (const place of this.#known.missing)
      await this.reach(() => this.#turns.take(() => this.#learn(place)));
    return !this.#known.missing.length;
  }

  /** What has been read of them; null for one of which the device has given nothing. */
  values(names: readonly string[], records: Records<Library> = this.#known.current): PlainRecord {
    const values = names.map((name) => {
      const { places } = this.sections[name]!;
      const isThere = this.#isIn(name, records);
      return [
        name,
        isThere ? this.#valueIn(name, records) : places.every(this.#known.isAsked) ? null : undefined,
      ];
    });
    return Object.fromEntries(values.filter(([, value]) => value !== undefined));
  }

  #isIn = (name: string, records: Records<Library>): boolean =>
    partWith(this.sections[name]!, (place) => records.has(place)) !== undefined;

  /** The player may have changed them on the controller. */
  doubt(names: readonly string[]): void {
    for (const name of names) for (const place of this.sections[name]!.places) this.#known.doubt(place);
  }

  /**
   * Throws what can't be stored, before anything is sent. What the changes leave open stays as it is on the
   * controller, so a section is left out where nobody knows the rest. Sections can share a record, so more of them can
   * change than were asked for.
   */
  prepare(changes: PlainRecord, extent: Extent = 'new'): PreparedChange {
    const places = Object.keys(changes).flatMap((name) => this.sections[name]!.places);
    if (!places.every(this.#known.isAsked)) throw new Error('Not all has been read');
    const empty = this.#emptyFor(changes, places);
    const records = new Map([...empty, ...this.#known.current]);
    const names = Object.keys(changes).filter((name) => this.#isIn(name, records));
    if (!names.length) return { held: {}, isWhole: false, send: async () => false };
    const edits = names.map((name) => {
      const [held, change] = [this.#valueIn(name, records), changes[name]];
      return [name, isRecord(held) && extent === 'new' ? buildDiff(held, change as PlainRecord) : change];
    });
    const edit = Object.fromEntries(edits) as PlainRecord;
    const step = { changes: extent === 'anew' ? anew(edit) : [edit], empty };
    const prepared = this.#prepare(step, names, extent === 'new' ? [] : this.#doubtfulIn(names));
    return { ...prepared, isWhole: isIn(prepared.held, changes) };
  }

  /**
   * For what the device doesn't give, where the changes say all that any section sets there: then it reads the same,
   * whatever was there before.
   */
  #emptyFor(changes: PlainRecord, places: readonly Place<Library>[]): Records<Library> {
    const missing = places.filter(
      (place) => this.#known.at(place).isMissing && !this.#known.current.has(place),
    );
    if (!missing.length) return new Map();
    const madeOf = (byte: number): Records<Library> => {
      const empty = new Map(missing.map((place) => [place, new Uint8Array(place.size).fill(byte)]));
      return withStep({ changes: [changes], empty }, this.#known.current, this.sections);
    };
    const made = madeOf(0);
    const isShared = (name: string): boolean =>
      this.sections[name]!.places.some((place) => missing.includes(place)) && this.#isIn(name, made);
    const values = this.values(Object.keys(this.sections).filter(isShared), made);
    const others = [1, 255].map(madeOf);
    const again = others.map((other) => withStep({ changes: [values] }, other, this.sections));
    const said = missing.filter((place) =>
      others.every((other, index) => isSame(other.get(place)!, again[index]!.get(place))),
    );
    return new Map(said.map((place) => [place, new Uint8Array(place.size)]));
  }

  /** Makes these sections what another slot has in them, down to what no page shows. Throws unless both have been read. */
  prepareCopy(names: readonly string[], from: HeldRecords<Library>): PreparedChange {
    const places = names.flatMap((name) => this.sections[name]!.places);
    if (!places.every((place) => this.#known.isAsked(place) && from.#known.isAsked(place)))
      throw new Error('Not all has been read');
    const records = new Map([...from.#known.current].filter(([place]) => places.includes(place)));
    const prepared = this.#prepare({ records }, names, this.#doubtfulIn(names));
    return { ...prepared, isWhole: places.every((place) => records.has(place)) };
  }

  #doubtfulIn = (names: readonly string[]): Place<Library>[] =>
    names.flatMap((name) => this.sections[name]!.places).filter(this.#known.isDoubtful);

  #prepare(
    step: Step<Library>,
    names: readonly string[],
    unread: Place<Library>[],
  ): Omit<PreparedChange, 'isWhole'> {
    const before = this.#known.current;
    const wished = withStep(step, before, this.sections);
    const isChanged = (place: Place<Library>): boolean => {
      const record = wished.get(place);
      return record !== undefined && !isSame(record, before.get(place));
    };
    const touched = Object.keys(this.sections).filter(
      (name) => names.includes(name) || this.sections[name]!.places.some(isChanged),
    );
    return { held: this.values(touched, wished), send: () => this.#send(step, unread) };
  }

  #valueIn(name: string, records: Records<Library>): unknown {
    const { field, places } = partOf(this.sections[name]!, records);
    return field.read(imageOf(places, records), 0);
  }

  /** Null without an answer. */
  async #learn(place: Place<Library>): Promise<true | null> {
    const { library, handle } = this.device;
    const { changes, isMissing } = this.#known.at(place);
    const found = await place.read(library, handle);
    if (!found) return null;
    const isIn = (name: string): boolean => this.sections[name]!.places.includes(place);
    if (this.#known.learn(place, found, changes))
      this.onNews(Object.keys(this.sections).filter(isIn), !isMissing);
    return true;
  }

  async #send(step: Step<Library>, unread: readonly Place<Library>[]): Promise<boolean> {
    const sent = this.#known.add(step, unread);
    if (this.#sending || this.#known.next)
      return (await (this.#sending ??= this.#sendAll())) && !sent.isRefused;
    this.#known.clear();
    return true;
  }

  /** Resolves when nothing is on its way any more. */
  async settled(): Promise<void> {
    await this.#sending;
  }

  async #sendAll(): Promise<boolean> {
    try {
      while (this.#known.next) await this.reach(() => this.#sendDifferences());
      return true;
    } catch (error) {
      log.error('records not sent', error);
      return false;
    } finally {
      this.#known.clear();
      this.#sending = undefined;
    }
  }

  async #sendDifferences(): Promise<void> {
    let persistence = storing;
    for (let place = this.#known.next; place; place = this.#known.next) {
      if (await insist(() => this.#sendNext(), persistence)) continue;
      log.warn('the controller does not take a record');
      this.#known.refuse(place);
      // It may take none any more.
      persistence = asking;
    }
  }

  /** Null when the device has not answered. */
  #sendNext(): Promise<true | null> {
    return this.#turns.take(async () => {
      // Half of them would tell something that nobody has set.
      for (let [one] = this.#known.doubtful; one; [one] = this.#known.doubtful)
        if (!(await this.#learn(one))) return null;
      const place = this.#known.next;
      if (!place) return true;
      // By now it may be given, with what the player has set there meanwhile.
      if (this.#known.at(place).isMissing && (await this.#learn(place))) return true;
      const { library, handle } = this.device;
      if (!(await place.write(library, handle, this.#known.leave(place)))) return null;
      this.#known.take(place);
      return true;
    });
  }
}
