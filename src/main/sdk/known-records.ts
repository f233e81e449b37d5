import { groupsOf, type Place } from './places.ts';
import { isSame, withStep, type Records, type Sections, type Step } from './steps.ts';

interface StepUnderWay<Library> {
  step: Step<Library>;
  /** There it changes nothing any more, as the player can have set something else since. With what was there before. */
  arrived: Map<Place<Library>, Uint8Array>;
  /** What the player may have changed there before it has to be read first, as the step counts for that, too. */
  unread: Set<Place<Library>>;
  isRefused: boolean;
}

const differences = <Library>(before: Records<Library>, after: Records<Library>): Place<Library>[] =>
  [...after.keys()].filter((place) => !isSame(after.get(place), before.get(place)));

/** What is known of one record. */
interface Known<Library> {
  /** As the device gave or took it last. */
  bytes?: Uint8Array;
  /** The device was asked and has not given it: it lacks it, or was too busy. What is set there counts as held. */
  isMissing: boolean;
  /** How often the player may have changed it on the device, and how often that was so when it was read. */
  changes: number;
  read: number;
  /** On its way there, or the answer got lost. Then the record shows whether these steps have arrived. */
  sent?: { bytes: Uint8Array; steps: readonly StepUnderWay<Library>[] } | undefined;
}

/**
 * What a device holds, as far as it is known, and what it is to hold: its records, and over them each step that has not
 * arrived. A step can be in several records, and these arrive one by one. Say that a key gets a macro. Once the key's own
 * record has arrived, the step leaves that alone, as the player may change it on the device. But to work out the macro's
 * record, it still sees the key's as it was before.
 *
 * First come the questions, then what can happen, from the first look at a record to a change that has arrived or not.
 */
export class KnownRecords<Library> {
  readonly #known: ReadonlyMap<Place<Library>, Known<Library>>;
  /** What has not arrived yet, in the order in which it was set. */
  #steps: readonly StepUnderWay<Library>[] = [];
  #current: Records<Library> = new Map();

  constructor(private readonly sections: Sections<Library>) {
    const places = Object.values(sections).flatMap((section) => section.places);
    this.#known = new Map(places.map((place) => [place, { isMissing: false, changes: 0, read: 0 }]));
  }

  at(place: Place<Library>): Readonly<Known<Library>> {
    return this.#known.get(place)!;
  }

  isAsked = (place: Place<Library>): boolean =>
    this.at(place).isMissing || this.at(place).bytes !== undefined;

  isSure = (place: Place<Library>): boolean => {
    const { bytes, changes, read, sent } = this.at(place);
    return bytes !== undefined && read === changes && !sent;
  };

  isDoubtful = (place: Place<Library>): boolean => !this.at(place).isMissing && !this.isSure(place);

  get missing(): Place<Library>[] {
    return [...this.#known.keys()].filter((place) => this.at(place).isMissing);
  }

  /** As the device holds them once all has arrived there. */
  get current(): Records<Library> {
    return this.#current;
  }

  /** Where the device may not hold that yet. */
  get next(): Place<Library> | undefined {
    const isOpen = ([place, { bytes, isMissing, sent }]: [Place<Library>, Known<Library>]): boolean =>
      (sent && !isMissing) ||
      !isSame(bytes, this.#current.get(place)) ||
      this.#steps.some(({ unread }) => unread.has(place));
    return [...this.#known].find(isOpen)?.[0];
  }

  /** Those that have to be read again before it is stored: what it is to hold can depend on them. */
  get doubtful(): Place<Library>[] {
    const { next } = this;
    const groups = Object.values(this.sections).flatMap(groupsOf);
    const near = next ? groups.filter((group) => group.includes(next)).flat() : [];
    return near.filter(this.isDoubtful);
  }

  /** The device was asked, and has not given it. */
  miss(place: Place<Library>): void {
    this.#change(place, { isMissing: true });
  }

  /** The device has given it, as it was after so many changes. True when that is news. */
  learn(place: Place<Library>, found: Uint8Array, changes: number): boolean {
    const { bytes, isMissing, sent } = this.at(place);
    // Each byte that was to change has done so, to this or to what the player has set since.
    const isThere =
      !isMissing && sent?.bytes.every((byte, at) => byte === bytes![at] || found[at] !== bytes![at]);
    this.#change(place, { read: changes, isMissing: false });
    this.#hold(place, found, isThere ? sent!.steps : []);
    return !isSame(found, bytes);
  }

  /** The player may have changed it on the device. */
  doubt(place: Place<Library>): void {
    this.#change(place, { changes: this.at(place).changes + 1 });
  }

  add(step: Step<Library>, unread: readonly Place<Library>[]): { readonly isRefused: boolean } {
    const added = { step, arrived: new Map(), unread: new Set(unread), isRefused: false };
    this.#steps = [...this.#steps, added];
    this.#current = this.#with(added, this.#current);
    return added;
  }

  /** Gives what is to be sent there now. Later steps are not part of it. */
  leave(place: Place<Library>): Uint8Array {
    const bytes = this.#current.get(place)!;
    this.#change(place, { sent: { bytes, steps: this.#steps } });
    return bytes;
  }

  /** The device has taken what was sent there. */
  take(place: Place<Library>): void {
    const { bytes, steps } = this.at(place).sent!;
    this.#hold(place, bytes, steps);
  }

  /** The device doesn't take what is to be there. */
  refuse(place: Place<Library>): void {
    this.#change(place, { sent: undefined });
    this.doubt(place);
    this.#workOut(place);
  }

  /** What has not arrived by now never will. */
  clear(): void {
    this.#steps = [];
    this.#current = this.#held;
  }

  #change(place: Place<Library>, news: Partial<Known<Library>>): void {
    Object.assign(this.#known.get(place)!, news);
  }

  get #held(): Records<Library> {
    return new Map([...this.#known].flatMap(([place, { bytes }]) => (bytes ? [[place, bytes]] : [])));
  }

  /** These steps have arrived there. */
  #hold(place: Place<Library>, bytes: Uint8Array, steps: readonly StepUnderWay<Library>[]): void {
    let before = this.#held;
    for (const one of steps) {
      const old = before.get(place) ?? new Uint8Array(place.size);
      before = this.#with(one, before);
      if (!one.arrived.has(place)) one.arrived.set(place, old);
    }
    this.#change(place, { bytes, sent: undefined });
    if (this.isSure(place)) for (const { unread } of this.#steps) unread.delete(place);
    this.#workOut();
  }

  /** Steps are done when they change nothing any more, or something that the device has refused. */
  #workOut(refused?: Place<Library>): void {
    const held = this.#held;
    this.#current = held;
    this.#steps = this.#steps.filter((one) => {
      const [before, after] = [this.#current, this.#with(one, this.#current)];
      const changed = differences(before, after);
      one.isRefused = [...changed, ...one.unread].some((place) => place === refused);
      if (!one.isRefused) this.#current = after;
      // What an older step is to bring there as well can still be refused.
      const isOpen = changed.length || one.unread.size || differences(held, this.#with(one, held)).length;
      return isOpen && !one.isRefused;
    });
  }

  /** One value can decide about several records. What has arrived of it must not look as if it had always been there. */
  #with({ step, arrived }: StepUnderWay<Library>, held: Records<Library>): Records<Library> {
    const changed = withStep(step, new Map([...held, ...arrived]), this.sections);
    for (const place of arrived.keys()) changed.set(place, held.get(place)!);
    return changed;
  }
}
