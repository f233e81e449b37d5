import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import { availablePart, type ProfilePart, type StoredRecord } from './stored-records.ts';

/** The sections of a slot's profile, by name. */
export type Sections<Library> = Readonly<Record<string, ProfilePart<unknown, Library>>>;
/** The bytes of each record, as far as they are known. */
export type RecordContents<Library> = ReadonlyMap<StoredRecord<Library>, Uint8Array>;

/** Either new values by section, as changes that are applied one after the other, or the whole contents of records. */
export type Edit<Library> =
  | {
      changes: readonly PlainRecord[];
      /** The changes start from these contents where the controller didn't return a record. */
      blank?: RecordContents<Library>;
    }
  | { contents: RecordContents<Library> };

export const hasSameBytes = (a: Uint8Array | undefined, b: Uint8Array | undefined): boolean =>
  a === b || (a !== undefined && b !== undefined && Buffer.compare(a, b) === 0);

/** The bytes of several records, one after the other. */
export function imageOf<Library>(
  records: readonly StoredRecord<Library>[],
  contents: RecordContents<Library>,
): Uint8ClampedArray<ArrayBuffer> {
  const image = new Uint8ClampedArray(records.reduce((size, record) => size + record.size, 0));
  let at = 0;
  for (const record of records) {
    image.set(contents.get(record)!, at);
    at += record.size;
  }
  return image;
}

/** Reduces a part to the records with known contents. Throws if nothing of the part is left. */
export function knownPart<Library>(part: ProfilePart<unknown, Library>, contents: RecordContents<Library>) {
  const known = availablePart(part, (record) => contents.has(record));
  if (!known) throw new Error('The records have not been read');
  return known;
}

/** Returns the contents of all records after the edit. Throws if the controller can't store a new value. */
export function applyEdit<Library>(
  edit: Edit<Library>,
  contents: RecordContents<Library>,
  sections: Sections<Library>,
): Map<StoredRecord<Library>, Uint8Array> {
  if ('contents' in edit) return new Map([...contents, ...edit.contents]);
  const edited = new Map([...(edit.blank ?? []), ...contents]);
  for (const [name, change] of edit.changes.flatMap(Object.entries<unknown>)) {
    const { field, records } = knownPart(sections[name]!, edited);
    const image = imageOf(records, edited);
    const value = field.read(image, 0);
    field.write(image, 0, isRecord(value) ? deepAssign(value, change as PlainRecord) : change);
    let at = 0;
    for (const record of records)
      edited.set(record, new Uint8Array(image.buffer.slice(at, (at += record.size))));
  }
  return edited;
}
