import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import { partWith, type Part, type Place } from './places.ts';

export type Sections<Library> = Readonly<Record<string, Part<unknown, Library>>>;
export type Records<Library> = ReadonlyMap<Place<Library>, Uint8Array>;

/**
 * From what a device holds to what it is to hold: new values by section, or whole records. Where a device doesn't tell
 * what it holds, the values go to empty records.
 */
export type Step<Library> =
  { changes: PlainRecord; empty?: Records<Library> } | { records: Records<Library> };

export const isSame = (a: Uint8Array, b: Uint8Array | undefined): boolean =>
  a === b || (b !== undefined && Buffer.compare(a, b) === 0);

export function imageOf<Library>(
  places: readonly Place<Library>[],
  records: Records<Library>,
): Uint8ClampedArray<ArrayBuffer> {
  const image = new Uint8ClampedArray(places.reduce((size, place) => size + place.size, 0));
  let at = 0;
  for (const place of places) {
    image.set(records.get(place)!, at);
    at += place.size;
  }
  return image;
}

/** As far as it is in the records. Throws when nothing is. */
export function partOf<Library>(part: Part<unknown, Library>, records: Records<Library>) {
  const there = partWith(part, (place) => records.has(place));
  if (!there) throw new Error('The records have not been read');
  return there;
}

/** Throws what can't be stored. */
export function withStep<Library>(
  step: Step<Library>,
  records: Records<Library>,
  sections: Sections<Library>,
): Map<Place<Library>, Uint8Array> {
  if ('records' in step) return new Map([...records, ...step.records]);
  const changed = new Map([...(step.empty ?? []), ...records]);
  for (const [name, change] of Object.entries(step.changes)) {
    const { field, places } = partOf(sections[name]!, changed);
    const image = imageOf(places, changed);
    const value = field.read(image, 0);
    field.write(image, 0, isRecord(value) ? deepAssign(value, change as PlainRecord) : change);
    let at = 0;
    for (const place of places)
      changed.set(place, new Uint8Array(image.buffer.slice(at, (at += place.size))));
  }
  return changed;
}

const changedPlaces = <Library>(before: Records<Library>, after: Records<Library>): Place<Library>[] =>
  [...after.keys()].filter((place) => !isSame(after.get(place)!, before.get(place)));

interface StepUnderWay<Library> {
  step: Step<Library>;
  /** Those that it changes. There can be more of them once the device has told something new. */
  places: Set<Place<Library>>;
  /** There it changes nothing any more, as the player can have set something else since. With what was there before. */
  arrived: Map<Place<Library>, Uint8Array>;
}

/** What is on its way to a device, in the order in which it was set. */
export class Steps<Library> {
  #steps: StepUnderWay<Library>[] = [];
  /** The last answer, as many edits can come at once. */
  #answer: { records: Records<Library>; held: Records<Library> } | undefined;

  constructor(private readonly sections: Sections<Library>) {}

  get isEmpty(): boolean {
    return !this.#steps.length;
  }

  add(step: Step<Library>, records: Records<Library>): void {
    const before = this.outcome(records);
    const held = withStep(step, before, this.sections);
    this.#steps.push({ step, places: new Set(changedPlaces(before, held)), arrived: new Map() });
    this.#answer = { records, held };
  }

  /** What the device holds once all has arrived there. */
  outcome(records: Records<Library>): Records<Library> {
    if (this.#answer?.records !== records) {
      const held = this.#steps.reduce((before, one) => this.#with(one, before), records);
      this.#answer = { records, held };
    }
    return this.#answer.held;
  }

  /** A place is being stored. Call the result once that has arrived: later steps are not part of it. */
  leave(place: Place<Library>, records: Records<Library>): () => void {
    let held = records;
    const leaving = this.#steps.map((one) => {
      const before = held.get(place) ?? new Uint8Array(place.size);
      const after = this.#with(one, held);
      for (const changed of changedPlaces(held, after)) one.places.add(changed);
      held = after;
      return { one, before };
    });
    return () => {
      for (const { one, before } of leaving) if (!one.arrived.has(place)) one.arrived.set(place, before);
      this.#steps = this.#steps.filter(
        ({ places, arrived }) => ![...places].every((one) => arrived.has(one)),
      );
      this.#answer = undefined;
    };
  }

  clear(): void {
    this.#steps = [];
    this.#answer = undefined;
  }

  /** One value can decide about several records. What has arrived of it must not look as if it had always been there. */
  #with({ step, arrived }: StepUnderWay<Library>, held: Records<Library>): Records<Library> {
    const changed = withStep(step, new Map([...held, ...arrived]), this.sections);
    for (const place of arrived.keys()) changed.set(place, held.get(place)!);
    return changed;
  }
}
