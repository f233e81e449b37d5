import { converted, record, type Field } from '../drivers/encoding/fields.ts';
import type { Bound } from './binding.ts';
import { insist, storing } from './insist.ts';
import { SUCCESS } from './library/status.ts';
import { hiddenMacro, isStep, macroRecords, STEP_SIZE, type MacroRules } from './records/macro.ts';
import type { sharedFunctions } from './shared-functions.ts';

/** A record that a controller keeps, and the functions that fetch and store it. */
export interface Place<Library> {
  size: number;
  /** Null when the controller doesn't give it. */
  read(library: Library, handle: number): Promise<Uint8Array | null>;
  /** True once the controller has taken it. */
  write(library: Library, handle: number, bytes: Uint8Array): Promise<boolean>;
}

/** A part of a profile, and the records that it is in, one after the other. */
export interface Part<Value, Library> {
  field: Field<Value>;
  places: readonly Place<Library>[];
  /** Its places by what they have to do with each other; without, all have. */
  groups?: readonly (readonly Place<Library>[])[];
  /** Places that a controller may lack. */
  spare?: readonly Place<Library>[];
  /** What there is of it with only some of its places. Without this, it needs them all. */
  rest?(isThere: (place: Place<Library>) => boolean): Part<unknown, Library> | undefined;
}

export const groupsOf = <Library>({ groups, places }: Part<unknown, Library>) => groups ?? [places];

/** What there is of a part with these places. */
export const partWith = <Library>(
  part: Part<unknown, Library>,
  isThere: (place: Place<Library>) => boolean,
): Part<unknown, Library> | undefined => (part.places.every(isThere) ? part : part.rest?.(isThere));

/** A controller may lack all of it. */
export const spare = <Of extends Part<unknown, never>>(part: Of): Of => ({ ...part, spare: part.places });

export const spareAll = <Of extends Record<string, Part<unknown, never>>>(parts: Of): Of =>
  Object.fromEntries(Object.entries(parts).map(([name, part]) => [name, spare(part)])) as Of;

type Parts<Library> = Record<string, Part<unknown, Library>>;
type Values<Of extends Parts<never>> = {
  [Name in keyof Of]: Of[Name] extends Part<infer Value, never> ? Value : never;
};

/** Several parts as the members of one. */
export function together<Library, Of extends Parts<Library>>(parts: Of): Part<Values<Of>, Library> {
  const fields = Object.entries(parts).map(([name, { field }]) => [name, field] as const);
  return {
    field: record(Object.fromEntries(fields)) as Field<Values<Of>>,
    places: Object.values(parts).flatMap(({ places }) => places),
    groups: Object.values(parts).flatMap(groupsOf),
    spare: Object.values(parts).flatMap(({ spare = [] }) => spare),
    rest(isThere) {
      const left = Object.entries(parts).flatMap(([name, part]) => {
        const rest = partWith(part, isThere);
        return rest ? [[name, rest] as const] : [];
      });
      return left.length ? together(Object.fromEntries(left)) : undefined;
    },
  };
}

/** The same records under another value, which can do without some of its members. */
export const convertedPart = <Stored, Value, Library>(
  part: Part<Stored, Library>,
  toValue: (stored: Stored) => Value,
  toStored: (value: Value) => Partial<Stored>,
): Part<Value, Library> => ({
  ...part,
  field: converted(part.field, toValue, toStored),
  rest(isThere) {
    const rest = part.rest?.(isThere) as Part<Stored, Library> | undefined;
    return rest && convertedPart(rest, toValue, toStored);
  },
});

/** What both builds can do. */
export type SharedLibrary = Bound<typeof sharedFunctions>;

/** The record itself tells the controller which one it is: with this value, at this place. */
interface Address {
  at: number;
  value: number;
}

/** One that a function gives and another one takes. */
export const place = <Library>(
  size: number,
  read: Place<Library>['read'],
  write: (library: Library, handle: number, bytes: Uint8Array) => Promise<number>,
  address?: Address,
): Place<Library> => ({
  size,
  read,
  async write(library, handle, bytes) {
    const record = address ? bytes.with(address.at, address.value) : bytes;
    return (await write(library, handle, record)) >= SUCCESS;
  },
});

/** Records that are alike in both builds. Each is asked for by the code that it has in itself. */
export const sharedPlaces = {
  key: (value: number): Place<SharedLibrary> =>
    place(
      21,
      (library, handle) => library.GetKeyMappingHSV(handle, 0, value),
      (library, handle, bytes) => library.SetKeyMappingHSV(handle, bytes),
      { at: 7, value },
    ),
  stickCurve: (value: number): Place<SharedLibrary> =>
    place(
      22,
      (library, handle) => library.GetStickCurveHSV(handle, value, 0),
      (library, handle, bytes) => library.SetStickCurveHSV(handle, bytes),
      { at: 0, value },
    ),
  trigger: (value: number): Place<SharedLibrary> =>
    place(
      16,
      (library, handle) => library.GetTriggerParam(handle, value),
      (library, handle, bytes) => library.SetTriggerParam(handle, bytes),
      { at: 0, value },
    ),
  vibration: place<SharedLibrary>(
    6,
    (library, handle) => library.GetVibrateLevel(handle),
    (library, handle, bytes) => library.SetVibrateLevel(handle, bytes),
  ),
  light: place<SharedLibrary>(
    3,
    (library, handle) => library.GetLightParam(handle),
    (library, handle, bytes) => library.SetLightParam(handle, bytes),
  ),
  colour: (value: number): Place<SharedLibrary> =>
    place(
      17,
      (library, handle) => library.GetLightColorHSV(handle, value),
      (library, handle, bytes) => library.SetLightColorHSV(handle, bytes),
      { at: 0, value },
    ),
};

/** Where a key's record tells what kind of keys it acts as. */
const KIND_AT = 11;

/** A key's macro. Only the steps that there are come from the controller, and go to it. */
export const macroPlace = (
  key: number,
  rules: MacroRules,
  most: number,
  isHiddenByMapping = false,
): Place<SharedLibrary> => ({
  size: most * STEP_SIZE,
  async read(library, handle) {
    if (isHiddenByMapping) {
      const mapping = await library.GetKeyMappingHSV(handle, 0, key);
      if (!mapping || mapping[KIND_AT]) return mapping && hiddenMacro(most);
    }
    const image = new Uint8Array(most * STEP_SIZE);
    for (let index = 0; index < most; index++) {
      const step = await library.GetMacroStep(handle, key, index);
      if (!step) return null;
      image.set(step, index * STEP_SIZE);
      if (!isStep(step)) break;
    }
    return image;
  },
  async write(library, handle, bytes) {
    // With half of it there, nobody could tell what the player had set before.
    for (const record of macroRecords(key, bytes, rules)) {
      const isTaken = async () => (await library.SetMacroStep(handle, record)) >= SUCCESS || null;
      if (!(await insist(isTaken, storing))) return false;
    }
    return true;
  },
});
