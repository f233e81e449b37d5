import { exclusiveTurns } from '../exclusive-turns.ts';
import { SUCCESS } from '../library/status.ts';
import type { StoredRecord } from '../stored-records.ts';
import type { Library } from './functions.ts';

/**
 * The last byte of the D-pad's record is no setting, but the code of the key whose macro is being recorded. 0 means
 * that nothing is recorded.
 */
const RECORDED_KEY_AT = 5;

/** Resolves to undefined if the controller doesn't answer. */
export const readRecordedKey = async (library: Library, handle: number): Promise<number | undefined> =>
  (await library.GetDPadParam(handle))?.[RECORDED_KEY_AT];

/** Reads the record, edits it and writes it back. Resolves to true once the controller has accepted it. */
const editRecord = (
  library: Library,
  handle: number,
  edit: (bytes: Uint8Array) => Uint8Array,
): Promise<boolean> =>
  exclusiveTurns(library).take(async () => {
    const bytes = await library.GetDPadParam(handle);
    return bytes !== null && (await library.SetDPadParam(handle, edit(bytes))) >= SUCCESS;
  });

/**
 * Starts to record a key's macro, or stops with 0 as the key. Resolves to true once the controller has accepted that.
 */
export async function recordMacro(library: Library, handle: number, key: number): Promise<boolean> {
  const recordedKey = await readRecordedKey(library, handle);
  // Starting a recording once more would delete what it has recorded so far.
  if (recordedKey === undefined || recordedKey === key) return recordedKey === key;
  return editRecord(library, handle, (bytes) => bytes.with(RECORDED_KEY_AT, key));
}

/** The settings of the D-pad. Writing them doesn't interrupt a recording. */
export const dPad: StoredRecord<Library> = {
  size: 6,
  read: async (library, handle) => (await library.GetDPadParam(handle))?.with(RECORDED_KEY_AT, 0) ?? null,
  write: (library, handle, bytes) =>
    editRecord(library, handle, (stored) => bytes.with(RECORDED_KEY_AT, stored[RECORDED_KEY_AT]!)),
};
