import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import { partWith, type Part, type Place } from './places.ts';

export type Sections<Library> = Readonly<Record<string, Part<unknown, Library>>>;
export type Records<Library> = ReadonlyMap<Place<Library>, Uint8Array>;

/**
 * From what a device holds to what it is to hold: new values by section, or whole records. Several changes follow one
 * another. Where a device doesn't tell what it holds, the values go to empty records.
 */
export type Step<Library> =
  { changes: readonly PlainRecord[]; empty?: Records<Library> } | { records: Records<Library> };

export const isSame = (a: Uint8Array | undefined, b: Uint8Array | undefined): boolean =>
  a === b || (a !== undefined && b !== undefined && Buffer.compare(a, b) === 0);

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
  for (const [name, change] of step.changes.flatMap(Object.entries<unknown>)) {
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
