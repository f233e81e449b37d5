import { deepAssign, isPlainObject, type PlainObject } from '#common/plain-data.ts';
import { availablePart, type ProfilePart, type StoredRecord } from './stored-records.ts';

export type Sections<Library> = Readonly<Record<string, ProfilePart<unknown, Library>>>;
/** The bytes of each record. Records with unknown bytes are left out. */
export type RecordContents<Library> = ReadonlyMap<StoredRecord<Library>, Uint8Array>;

export type Edit<Library> =
  | {
      /** New values by section, in one or more steps. Each step is applied to the result of the step before. */
      steps: readonly PlainObject[];
      /** Bytes for records that the controller didn't return, such as zeros. The steps are applied to these bytes. */
      assumedContents?: RecordContents<Library>;
    }
  /** An edit that replaces whole records, such as a copy of another slot. */
  | { contents: RecordContents<Library> };

/** Whether two records have the same bytes. Also true if the bytes of both are unknown (undefined). */
export function hasSameBytes(a: Uint8Array | undefined, b: Uint8Array | undefined): boolean {
  if (!a || !b) return a === b;
  return Buffer.compare(a, b) === 0;
}

/** Returns the bytes of all records, one record after the other. `contents` must have all these records. */
export function joinRecords<Library>(
  records: readonly StoredRecord<Library>[],
  contents: RecordContents<Library>,
): Uint8ClampedArray {
  const joinedSize = records.reduce((size, record) => size + record.size, 0);
  // Fields rely on a `Uint8ClampedArray`, as it limits each number to a byte.
  const joinedBytes = new Uint8ClampedArray(joinedSize);
  let recordStart = 0;
  for (const record of records) {
    joinedBytes.set(contents.get(record)!, recordStart);
    recordStart += record.size;
  }
  return joinedBytes;
}

/** Returns the part of the profile without the values that are stored in unknown records. Throws if nothing remains. */
export function knownPart<Library>(part: ProfilePart<unknown, Library>, contents: RecordContents<Library>) {
  const remainingPart = availablePart(part, (record) => contents.has(record));
  if (!remainingPart) throw new Error('The records have not been read');
  return remainingPart;
}

/** Reverses `joinRecords`: returns the bytes of each record. */
function splitIntoRecords<Library>(
  joinedBytes: Uint8ClampedArray,
  records: readonly StoredRecord<Library>[],
): RecordContents<Library> {
  const contents = new Map<StoredRecord<Library>, Uint8Array>();
  let recordStart = 0;
  for (const record of records) {
    const recordEnd = recordStart + record.size;
    contents.set(record, new Uint8Array(joinedBytes.subarray(recordStart, recordEnd)));
    recordStart = recordEnd;
  }
  return contents;
}

/** Changes a section, and returns the new bytes of its records. Throws if the controller can't store the new value. */
function changeSection<Library>(
  section: ProfilePart<unknown, Library>,
  change: unknown,
  contents: RecordContents<Library>,
): RecordContents<Library> {
  // Values that are stored in unknown records can't be changed, and are left out.
  const { field, records } = knownPart(section, contents);
  const joinedBytes = joinRecords(records, contents);
  const storedValue = field.read(joinedBytes, 0);
  const newValue = isPlainObject(storedValue) ? deepAssign(storedValue, change as PlainObject) : change;
  field.write(joinedBytes, 0, newValue);
  return splitIntoRecords(joinedBytes, records);
}

/** Returns the contents of all records after the edit. Throws if the controller can't store a new value. */
export function applyEdit<Library>(
  edit: Edit<Library>,
  contents: RecordContents<Library>,
  sections: Sections<Library>,
): Map<StoredRecord<Library>, Uint8Array> {
  if ('contents' in edit) return new Map([...contents, ...edit.contents]);
  // Known bytes come last, as they replace the assumed ones.
  const editedContents = new Map([...(edit.assumedContents ?? []), ...contents]);
  for (const step of edit.steps) {
    for (const [sectionName, change] of Object.entries(step)) {
      const changedContents = changeSection(sections[sectionName]!, change, editedContents);
      for (const [record, bytes] of changedContents) editedContents.set(record, bytes);
    }
  }
  return editedContents;
}
