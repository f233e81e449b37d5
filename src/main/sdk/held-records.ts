import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import { sleep } from '#common/times.ts';
import { buildDiff } from '../drivers/clipboard/profile-diff.ts';
import type { PreparedChange } from '../drivers/profile-storage.ts';
import { log } from '../support/log.ts';
import { Turns } from '../support/turns.ts';
import type { NativeDevice } from './arrivals.ts';
import { asking, insist, storing } from './insist.ts';
import { SILENCE } from './library/call-queue.ts';
import { groupsOf, partWith, type Place } from './places.ts';
import { imageOf, isSame, partOf, Steps, withStep, type Records, type Sections, type Step } from './steps.ts';

/** Makes sure that the calls of a task get to where the records are. */
export type Reach = <Result>(task: () => Promise<Result>) => Promise<Result>;

/** The records of one device or slot, as far as they are known to be there. */
export class HeldRecords<Library> {
  #records: Records<Library> = new Map();
  /** Places that can have changed since they were read, each with its last reason to think so. */
  readonly #doubts = new Map<Place<Library>, symbol>();
  /** Only the answer can have got lost. Then the record shows whether it has arrived, and can have been set since. */
  readonly #unanswered = new Map<Place<Library>, (found: Uint8Array) => void>();
  /** Those that the device may lack. */
  readonly #spare: ReadonlySet<Place<Library>>;
  /** Those of them that it has not given: it lacks them, or was too busy. What is set there counts as held. */
  readonly #missing = new Set<Place<Library>>();
  /** What is on its way to the device. */
  readonly #steps: Steps<Library>;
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
    this.#steps = new Steps(sections);
    this.#spare = new Set(Object.values(sections).flatMap(({ spare = [] }) => spare));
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
    if (this.#missing.has(place)) return;
    const canLack = this.#spare.has(place) && !this.#records.has(place);
    // It is asked again later, so nobody waits for one that keeps silent.
    const persistence = canLack ? { ...asking, patience: SILENCE } : asking;
    if (await insist(async () => (await this.#know(place)) || null, persistence)) return;
    if (!canLack) throw new Error('The controller does not give a record');
    this.#doubts.delete(place);
    this.#missing.add(place);
  }

  /** Asks once more for what the device has not given. True when it has given all. */
  async seek(): Promise<boolean> {
    for (const place of this.#missing) await this.reach(() => this.#turns.take(() => this.#learn(place)));
    return !this.#missing.size;
  }

  /** What has been read of them; null for one of which the device has given nothing. */
  values(names: readonly string[], records: Records<Library> = this.#current): PlainRecord {
    const values = names.map((name) => {
      const { places } = this.sections[name]!;
      const isThere = this.#isIn(name, records);
      return [name, isThere ? this.#valueIn(name, records) : places.every(this.#isAsked) ? null : undefined];
    });
    return Object.fromEntries(values.filter(([, value]) => value !== undefined));
  }

  #isIn = (name: string, records: Records<Library>): boolean =>
    partWith(this.sections[name]!, (place) => records.has(place)) !== undefined;

  /** The player may have changed them on the controller. */
  doubt(names: readonly string[]): void {
    for (const name of names)
      for (const place of this.sections[name]!.places)
        if (!this.#missing.has(place)) this.#doubts.set(place, Symbol());
  }

  /**
   * Throws what can't be stored, before anything is sent. What the changes leave open stays as it is on the
   * controller, so a section is left out where nobody knows the rest. Sections can share a record, so more of them can
   * change than were asked for.
   */
  prepare(changes: PlainRecord): PreparedChange {
    const places = Object.keys(changes).flatMap((name) => this.sections[name]!.places);
    if (!places.every(this.#isAsked)) throw new Error('Not all has been read');
    const empty = this.#emptyFor(changes, places);
    const records = new Map([...empty, ...this.#current]);
    const names = Object.keys(changes).filter((name) => this.#isIn(name, records));
    if (!names.length) return { held: {}, send: async () => false };
    const edits = names.map((name) => {
      const [held, change] = [this.#valueIn(name, records), changes[name]];
      return [name, isRecord(held) ? buildDiff(held, change as PlainRecord) : change];
    });
    return this.#prepare({ changes: Object.fromEntries(edits), empty }, names);
  }

  /**
   * For what the device doesn't give, where the changes say all that any section sets there: then it reads the same,
   * whatever was there before.
   */
  #emptyFor(changes: PlainRecord, places: readonly Place<Library>[]): Records<Library> {
    const missing = places.filter((place) => this.#missing.has(place) && !this.#current.has(place));
    if (!missing.length) return new Map();
    const madeOf = (byte: number): Records<Library> => {
      const empty = new Map(missing.map((place) => [place, new Uint8Array(place.size).fill(byte)]));
      return withStep({ changes, empty }, this.#current, this.sections);
    };
    const made = madeOf(0);
    const isShared = (name: string): boolean =>
      this.sections[name]!.places.some((place) => missing.includes(place)) && this.#isIn(name, made);
    const values = this.values(Object.keys(this.sections).filter(isShared), made);
    const others = [1, 255].map(madeOf);
    const again = others.map((other) => withStep({ changes: values }, other, this.sections));
    const said = missing.filter((place) =>
      others.every((other, index) => isSame(other.get(place)!, again[index]!.get(place))),
    );
    return new Map(said.map((place) => [place, new Uint8Array(place.size)]));
  }

  #isAsked = (place: Place<Library>): boolean => this.#records.has(place) || this.#missing.has(place);

  /** Makes these sections what another slot has in them, down to what no page shows. Throws unless both have been read. */
  prepareCopy(names: readonly string[], from: HeldRecords<Library>): PreparedChange {
    const places = names.flatMap((name) => this.sections[name]!.places);
    if (!places.every((place) => this.#isAsked(place) && from.#isAsked(place)))
      throw new Error('Not all has been read');
    const records = new Map([...from.#current].filter(([place]) => places.includes(place)));
    return this.#prepare({ records }, names);
  }

  #prepare(step: Step<Library>, names: readonly string[]): PreparedChange {
    const before = this.#current;
    const wished = withStep(step, before, this.sections);
    const isChanged = (place: Place<Library>): boolean => {
      const record = wished.get(place);
      return record !== undefined && !isSame(record, before.get(place));
    };
    const touched = Object.keys(this.sections).filter(
      (name) => names.includes(name) || this.sections[name]!.places.some(isChanged),
    );
    return { held: this.values(touched, wished), send: () => this.#send(step) };
  }

  get #current(): Records<Library> {
    return this.#steps.outcome(this.#records);
  }

  #valueIn(name: string, records: Records<Library>): unknown {
    const { field, places } = partOf(this.sections[name]!, records);
    return field.read(imageOf(places, records), 0);
  }

  #know(place: Place<Library>): Promise<boolean> {
    const isKnown = (): boolean => this.#records.has(place) && !this.#doubts.has(place);
    return this.#turns.take(async () => isKnown() || this.#learn(place));
  }

  /** False without an answer. */
  async #learn(place: Place<Library>): Promise<boolean> {
    const { library, handle } = this.device;
    const doubt = this.#doubts.get(place);
    const record = await place.read(library, handle);
    if (!record) return false;
    // The player can have changed it again before the answer came.
    if (this.#doubts.get(place) === doubt) this.#doubts.delete(place);
    this.#unanswered.get(place)?.(record);
    this.#unanswered.delete(place);
    const isSetThere = !this.#missing.delete(place);
    if (isSame(record, this.#records.get(place))) return true;
    this.#records = new Map([...this.#records, [place, record]]);
    const isIn = (name: string): boolean => this.sections[name]!.places.includes(place);
    this.onNews(Object.keys(this.sections).filter(isIn), isSetThere);
    return true;
  }

  async #store(place: Place<Library>, bytes: Uint8Array): Promise<boolean> {
    const { library, handle } = this.device;
    const arrive = this.#steps.leave(place, this.#records);
    if (await place.write(library, handle, bytes)) {
      arrive();
      this.#records = new Map([...this.#records, [place, bytes]]);
      return true;
    }
    // Nothing could tell whether it has arrived, so it goes again.
    if (this.#missing.has(place)) return false;
    const before = this.#records.get(place)!;
    const isNew = (found: Uint8Array): boolean =>
      bytes.every((byte, at) => byte === before[at] || found[at] !== before[at]);
    this.#unanswered.set(place, (found) => isNew(found) && arrive());
    this.#doubts.set(place, Symbol());
    return false;
  }

  async #send(step: Step<Library>): Promise<boolean> {
    this.#steps.add(step, this.#records);
    if (!this.#sending && !this.#isUnfinished) this.#steps.clear();
    return this.#steps.isEmpty || (this.#sending ??= this.#sendAll());
  }

  /** Resolves when nothing is on its way any more. */
  async settled(): Promise<void> {
    await this.#sending;
  }

  async #sendAll(): Promise<boolean> {
    try {
      while (this.#isUnfinished) await this.reach(() => this.#sendDifferences());
      return true;
    } catch (error) {
      log.error('records not sent', error);
      return false;
    } finally {
      this.#steps.clear();
      this.#sending = undefined;
    }
  }

  async #sendDifferences(): Promise<void> {
    let [last, failures]: [unknown, number] = [undefined, 0];
    for (let step = await this.#sendNext(); step; step = await this.#sendNext()) {
      if (step.isDone) continue;
      failures = step.place === last ? failures + 1 : 1;
      last = step.place;
      if (failures === storing.tries) throw new Error('The controller does not take a record');
      await sleep(storing.pause);
    }
  }

  /** Nothing when all is there. */
  #sendNext(): Promise<{ place: Place<Library>; isDone: boolean } | undefined> {
    return this.#turns.take(async () => {
      const next = this.#nextDifference();
      if (!next) {
        const [place] = this.#unanswered.keys();
        return place && { place, isDone: await this.#learn(place) };
      }
      const [place, bytes] = next;
      const doubtful = this.#doubtfulNear(place);
      if (!doubtful.length) return { place, isDone: await this.#store(place, bytes) };
      // Half of them would tell something that nobody has set.
      for (const one of doubtful) if (!(await this.#learn(one))) return { place, isDone: false };
      return { place, isDone: true };
    });
  }

  /** What a record is to hold can depend on others. */
  #doubtfulNear(place: Place<Library>): Place<Library>[] {
    const groups = Object.values(this.sections).flatMap(groupsOf);
    const near = groups.filter((group) => group.includes(place)).flat();
    return near.filter((one) => this.#doubts.has(one));
  }

  /** What was sent without an answer can have arrived, and be wished back since. */
  get #isUnfinished(): boolean {
    return this.#unanswered.size > 0 || this.#nextDifference() !== undefined;
  }

  #nextDifference(): [Place<Library>, Uint8Array] | undefined {
    return [...this.#current].find(([place, record]) => !isSame(record, this.#records.get(place)));
  }
}
