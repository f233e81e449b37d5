import { converted, struct, type Conversion, type Field } from '../drivers/encoding/fields.ts';
import type { Bound } from './binding.ts';
import { SUCCESS } from './library/status.ts';
import { hiddenMacro, isStep, macroRecords, STEP_SIZE, type MacroRules } from './records/macro.ts';
import { DONE, patientRetries, retry, TRY_AGAIN, type TryResult } from './retry.ts';
import type { sharedFunctions } from './shared-functions.ts';

/** A block of bytes that a controller stores, and the calls of the native library that read and write it. */
export interface StoredRecord<Library> {
  size: number;
  /** Resolves to null if the controller doesn't return the record. */
  read(library: Library, handle: number): Promise<Uint8Array | null>;
  write(library: Library, handle: number, bytes: Uint8Array): Promise<boolean>;
}

/** A part of a profile, such as a section or the settings of one key, and the records in which it's stored. */
export interface ProfilePart<Value, Library> {
  /** Converts the bytes of all `records`, one record after the other, into the part's value and back. */
  field: Field<Value>;
  records: readonly StoredRecord<Library>[];
  /** Groups of records whose contents can depend on each other. By default, all records of the part are one group. */
  dependencyGroups?: readonly (readonly StoredRecord<Library>[])[];
  /** Records that a controller may lack. */
  optional?: readonly StoredRecord<Library>[];
  /** Returns the smaller part that is stored in the available records. Without this method, all records are needed. */
  onlyAvailable?(
    isAvailable: (record: StoredRecord<Library>) => boolean,
  ): ProfilePart<unknown, Library> | undefined;
}

export function dependencyGroupsOf<Library>({ dependencyGroups, records }: ProfilePart<unknown, Library>) {
  return dependencyGroups ?? [records];
}

/** Returns the part, or a smaller one if some of its records aren't available. Undefined if nothing can remain. */
export function availablePart<Library>(
  part: ProfilePart<unknown, Library>,
  isAvailable: (record: StoredRecord<Library>) => boolean,
): ProfilePart<unknown, Library> | undefined {
  const isComplete = part.records.every(isAvailable);
  return isComplete ? part : part.onlyAvailable?.(isAvailable);
}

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

/** Joins parts into one, whose value has a member for each of them. */
export function combinedPart<Library, Parts extends PartsByName<Library>>(
  parts: Parts,
): ProfilePart<ValuesOf<Parts>, Library> {
  const fields = Object.entries(parts).map(([name, { field }]) => [name, field] as const);
  return {
    field: struct(Object.fromEntries(fields)) as Field<ValuesOf<Parts>>,
    records: Object.values(parts).flatMap(({ records }) => records),
    dependencyGroups: Object.values(parts).flatMap(dependencyGroupsOf),
    optional: Object.values(parts).flatMap(({ optional = [] }) => optional),
    onlyAvailable(isAvailable) {
      const remainingParts: PartsByName<Library> = {};
      for (const [name, part] of Object.entries(parts)) {
        const remainingPart = availablePart(part, isAvailable);
        if (remainingPart) remainingParts[name] = remainingPart;
      }
      return Object.keys(remainingParts).length ? combinedPart(remainingParts) : undefined;
    },
  };
}

/**
 * Returns the part with its value converted. If the controller lacks some of the records, `toValue` gets a value
 * without the members that they store.
 */
export const convertedPart = <Stored, Value, Library>(
  part: ProfilePart<Stored, Library>,
  conversion: Conversion<Stored, Value>,
): ProfilePart<Value, Library> => ({
  ...part,
  field: converted(part.field, conversion),
  onlyAvailable(isAvailable) {
    // The type is a simplification: members of `Stored` can be absent.
    const remainingPart = part.onlyAvailable?.(isAvailable) as ProfilePart<Stored, Library> | undefined;
    return remainingPart && convertedPart(remainingPart, conversion);
  },
});

/** The functions that both builds of the native library have. */
export type SharedLibrary = Bound<typeof sharedFunctions>;

interface LibraryRecord<Library> extends Pick<StoredRecord<Library>, 'size' | 'read'> {
  /** Resolves to the library's status. */
  write(library: Library, handle: number, bytes: Uint8Array): Promise<number>;
  /** If the library's functions serve several records: the byte that tells which one is meant, set before writing. */
  id?: { at: number; value: number };
}

/** Returns a record for which the library has a function to read it, and one to write it. */
export const storedRecord = <Library>({
  size,
  read,
  write,
  id,
}: LibraryRecord<Library>): StoredRecord<Library> => ({
  size,
  read,
  async write(library, handle, bytes) {
    const bytesWithId = id ? bytes.with(id.at, id.value) : bytes;
    const status = await write(library, handle, bytesWithId);
    return status >= SUCCESS;
  },
});

/** The library has two sets of settings, which it calls pages. The program only uses this one. */
export const DEFAULT_SET = 0;

/** Records that both builds store alike. `code` is that of a key, stick, trigger or light. */
export const sharedRecords = {
  key: (code: number): StoredRecord<SharedLibrary> =>
    storedRecord({
      size: 21,
      read: (library, handle) => library.GetKeyMappingHSV(handle, DEFAULT_SET, code),
      write: (library, handle, bytes) => library.SetKeyMappingHSV(handle, bytes),
      id: { at: 7, value: code },
    }),
  stickCurve: (code: number): StoredRecord<SharedLibrary> =>
    storedRecord({
      size: 22,
      read: (library, handle) => library.GetStickCurveHSV(handle, code, DEFAULT_SET),
      write: (library, handle, bytes) => library.SetStickCurveHSV(handle, bytes),
      id: { at: 0, value: code },
    }),
  trigger: (code: number): StoredRecord<SharedLibrary> =>
    storedRecord({
      size: 16,
      read: (library, handle) => library.GetTriggerParam(handle, code),
      write: (library, handle, bytes) => library.SetTriggerParam(handle, bytes),
      id: { at: 0, value: code },
    }),
  vibration: storedRecord<SharedLibrary>({
    size: 6,
    read: (library, handle) => library.GetVibrateLevel(handle),
    write: (library, handle, bytes) => library.SetVibrateLevel(handle, bytes),
  }),
  light: storedRecord<SharedLibrary>({
    size: 3,
    read: (library, handle) => library.GetLightParam(handle),
    write: (library, handle, bytes) => library.SetLightParam(handle, bytes),
  }),
  colour: (code: number): StoredRecord<SharedLibrary> =>
    storedRecord({
      size: 17,
      read: (library, handle) => library.GetLightColorHSV(handle, code),
      write: (library, handle, bytes) => library.SetLightColorHSV(handle, bytes),
      id: { at: 0, value: code },
    }),
};

/** The offset of the byte with the kind of keys to which a key is mapped, such as keyboard keys. 0 means not mapped. */
const MAPPED_KIND_AT = 11;

/**
 * A macro as a single record, although the library reads and writes the steps one by one. `mappingHidesMacro` means
 * that the macro can't be read while the key is mapped to other keys.
 */
export const macroRecord = (
  keyCode: number,
  rules: MacroRules,
  maxSteps: number,
  mappingHidesMacro = false,
): StoredRecord<SharedLibrary> => ({
  size: maxSteps * STEP_SIZE,
  async read(library, handle) {
    if (mappingHidesMacro) {
      const mapping = await library.GetKeyMappingHSV(handle, DEFAULT_SET, keyCode);
      if (!mapping) return null;
      const isMapped = mapping[MAPPED_KIND_AT] !== 0;
      // `hiddenMacro` returns bytes that stand for a macro that can't be read. `keyField` recognizes them.
      if (isMapped) return hiddenMacro(maxSteps);
    }
    const macro = new Uint8Array(maxSteps * STEP_SIZE);
    for (let index = 0; index < maxSteps; index++) {
      const step = await library.GetMacroStep(handle, keyCode, index);
      if (!step) return null;
      macro.set(step, index * STEP_SIZE);
      // An empty step ends the macro.
      if (!isStep(step)) break;
    }
    return macro;
  },
  async write(library, handle, bytes) {
    // The first of these records clears the old macro, and each of the others sets a step.
    for (const record of macroRecords(keyCode, bytes, rules)) {
      const writeRecord = async (): Promise<TryResult> => {
        const status = await library.SetMacroStep(handle, record);
        return status >= SUCCESS ? DONE : TRY_AGAIN;
      };
      // Each record is retried by itself, so that a brief failure doesn't leave half a macro on the controller.
      const isWritten = await retry(writeRecord, patientRetries);
      if (!isWritten) return false;
    }
    return true;
  },
});
