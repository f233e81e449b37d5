import { converted, record as recordField, type Field } from '../drivers/encoding/fields.ts';
import type { Bound } from './binding.ts';
import { SUCCESS } from './library/status.ts';
import { hiddenMacro, isStep, macroRecords, STEP_SIZE, type MacroRules } from './records/macro.ts';
import { forWriting, retry } from './retry.ts';
import type { sharedFunctions } from './shared-functions.ts';

/** A block of bytes that a controller stores, and the calls of the native library that read and write it. */
export interface StoredRecord<Library> {
  /** In bytes. */
  size: number;
  /** Resolves to null if the controller doesn't return the record. */
  read(library: Library, handle: number): Promise<Uint8Array | null>;
  /** Resolves to true once the controller has accepted the record. */
  write(library: Library, handle: number, bytes: Uint8Array): Promise<boolean>;
}

/** A part of a profile. Its field converts the bytes of its records, one after the other, into a value and back. */
export interface ProfilePart<Value, Library> {
  field: Field<Value>;
  records: readonly StoredRecord<Library>[];
  /** Records whose contents can depend on each other. By default, all records of the part are one group. */
  groups?: readonly (readonly StoredRecord<Library>[])[];
  /** Records that a controller may lack. */
  optional?: readonly StoredRecord<Library>[];
  /**
   * Returns what remains of the part without the records that aren't available, or undefined if that is nothing. A
   * part without this method needs all its records.
   */
  reduce?(isAvailable: (record: StoredRecord<Library>) => boolean): ProfilePart<unknown, Library> | undefined;
}

export const groupsOf = <Library>({ groups, records }: ProfilePart<unknown, Library>) => groups ?? [records];

/** Returns the part if all its records are available, or else what remains of it, if anything does. */
export const availablePart = <Library>(
  part: ProfilePart<unknown, Library>,
  isAvailable: (record: StoredRecord<Library>) => boolean,
): ProfilePart<unknown, Library> | undefined =>
  part.records.every(isAvailable) ? part : part.reduce?.(isAvailable);

/** Marks all records of a part as ones that a controller may lack. */
export const optional = <Part extends ProfilePart<unknown, never>>(part: Part): Part => ({
  ...part,
  optional: part.records,
});

export const allOptional = <Parts extends Record<string, ProfilePart<unknown, never>>>(parts: Parts): Parts =>
  Object.fromEntries(Object.entries(parts).map(([name, part]) => [name, optional(part)])) as Parts;

type PartsByName<Library> = Record<string, ProfilePart<unknown, Library>>;
type ValuesOf<Parts extends PartsByName<never>> = {
  [Name in keyof Parts]: Parts[Name] extends ProfilePart<infer Value, never> ? Value : never;
};

/** Makes one part of several. Its value is an object with the value of each under its name. */
export function combinedPart<Library, Parts extends PartsByName<Library>>(
  parts: Parts,
): ProfilePart<ValuesOf<Parts>, Library> {
  const fields = Object.entries(parts).map(([name, { field }]) => [name, field] as const);
  return {
    field: recordField(Object.fromEntries(fields)) as Field<ValuesOf<Parts>>,
    records: Object.values(parts).flatMap(({ records }) => records),
    groups: Object.values(parts).flatMap(groupsOf),
    optional: Object.values(parts).flatMap(({ optional = [] }) => optional),
    reduce(isAvailable) {
      const remaining = Object.entries(parts).flatMap(([name, part]) => {
        const available = availablePart(part, isAvailable);
        return available ? [[name, available] as const] : [];
      });
      return remaining.length ? combinedPart(Object.fromEntries(remaining)) : undefined;
    },
  };
}

/** The same records with another form of their value. When the part is reduced, `toValue` gets only what remains. */
export const convertedPart = <Stored, Value, Library>(
  part: ProfilePart<Stored, Library>,
  toValue: (stored: Stored) => Value,
  toStored: (value: Value) => Partial<Stored>,
): ProfilePart<Value, Library> => ({
  ...part,
  field: converted(part.field, { toValue, toStored }),
  reduce(isAvailable) {
    const remaining = part.reduce?.(isAvailable) as ProfilePart<Stored, Library> | undefined;
    return remaining && convertedPart(remaining, toValue, toStored);
  },
});

/** The functions that both builds of the native library have. */
export type SharedLibrary = Bound<typeof sharedFunctions>;

/** Where a record names itself when it is written: the index of the byte, and its value. */
interface RecordId {
  at: number;
  value: number;
}

/** A record that one function of the library reads and another one writes. */
export const storedRecord = <Library>(
  size: number,
  read: StoredRecord<Library>['read'],
  write: (library: Library, handle: number, bytes: Uint8Array) => Promise<number>,
  id?: RecordId,
): StoredRecord<Library> => ({
  size,
  read,
  async write(library, handle, bytes) {
    const identified = id ? bytes.with(id.at, id.value) : bytes;
    return (await write(library, handle, identified)) >= SUCCESS;
  },
});

/** Records that both builds store alike. The code of a key, stick, trigger or light selects which one is read. */
export const sharedRecords = {
  key: (code: number): StoredRecord<SharedLibrary> =>
    storedRecord(
      21,
      (library, handle) => library.GetKeyMappingHSV(handle, 0, code),
      (library, handle, bytes) => library.SetKeyMappingHSV(handle, bytes),
      { at: 7, value: code },
    ),
  stickCurve: (code: number): StoredRecord<SharedLibrary> =>
    storedRecord(
      22,
      (library, handle) => library.GetStickCurveHSV(handle, code, 0),
      (library, handle, bytes) => library.SetStickCurveHSV(handle, bytes),
      { at: 0, value: code },
    ),
  trigger: (code: number): StoredRecord<SharedLibrary> =>
    storedRecord(
      16,
      (library, handle) => library.GetTriggerParam(handle, code),
      (library, handle, bytes) => library.SetTriggerParam(handle, bytes),
      { at: 0, value: code },
    ),
  vibration: storedRecord<SharedLibrary>(
    6,
    (library, handle) => library.GetVibrateLevel(handle),
    (library, handle, bytes) => library.SetVibrateLevel(handle, bytes),
  ),
  light: storedRecord<SharedLibrary>(
    3,
    (library, handle) => library.GetLightParam(handle),
    (library, handle, bytes) => library.SetLightParam(handle, bytes),
  ),
  colour: (code: number): StoredRecord<SharedLibrary> =>
    storedRecord(
      17,
      (library, handle) => library.GetLightColorHSV(handle, code),
      (library, handle, bytes) => library.SetLightColorHSV(handle, bytes),
      { at: 0, value: code },
    ),
};

/** The byte of a key's record with the kind of keys that it is mapped to. 0 means none. */
const KIND_AT = 11;

/**
 * The macro of a key, as one record with room for `maxSteps` steps. The library reads and writes it step by step, and
 * only the steps that exist.
 */
export const macroRecord = (
  key: number,
  rules: MacroRules,
  maxSteps: number,
  isHiddenByMapping = false,
): StoredRecord<SharedLibrary> => ({
  size: maxSteps * STEP_SIZE,
  async read(library, handle) {
    if (isHiddenByMapping) {
      const mapping = await library.GetKeyMappingHSV(handle, 0, key);
      if (!mapping || mapping[KIND_AT]) return mapping && hiddenMacro(maxSteps);
    }
    const image = new Uint8Array(maxSteps * STEP_SIZE);
    for (let index = 0; index < maxSteps; index++) {
      const step = await library.GetMacroStep(handle, key, index);
      if (!step) return null;
      image.set(step, index * STEP_SIZE);
      if (!isStep(step)) break;
    }
    return image;
  },
  async write(library, handle, bytes) {
    // Each step is retried by itself: after half a macro, nobody could tell what the player had set before.
    for (const step of macroRecords(key, bytes, rules)) {
      const writeStep = async () => (await library.SetMacroStep(handle, step)) >= SUCCESS || null;
      if (!(await retry(writeStep, forWriting))) return false;
    }
    return true;
  },
});
