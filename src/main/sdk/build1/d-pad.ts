import { controllerQueue } from '../controller-queue.ts';
import { SUCCESS } from '../library/status.ts';
import type { StoredRecord } from '../stored-records.ts';
import type { Library } from './functions.ts';

/** The last byte of the D-pad's record is no setting, but the code of the key whose macro is being recorded. */
const RECORDED_KEY_AT = 5;
export const NO_KEY_CODE = 0;

/** Resolves to the code of the key whose macro is being recorded, or `NO_KEY_CODE`. Null if there's no answer. */
export async function readRecordedKey(library: Library, handle: number): Promise<number | null> {
  const record = await library.GetDPadParam(handle);
  return record && record[RECORDED_KEY_AT]!;
}

/** Reads the D-pad's record, and writes what `edit` returns for it. Resolves to false if either of these fails. */
function editDPadRecord(
  library: Library,
  handle: number,
  edit: (record: Uint8Array) => Uint8Array,
): Promise<boolean> {
  // The queue keeps other edits of the record from coming between reading and writing it.
  return controllerQueue(library).run(async () => {
    const record = await library.GetDPadParam(handle);
    if (!record) return false;
    const status = await library.SetDPadParam(handle, edit(record));
    return status >= SUCCESS;
  });
}

/** Starts recording a macro for the key, or ends the recording with `NO_KEY_CODE`. Resolves to false if that fails. */
export async function recordMacro(library: Library, handle: number, keyCode: number): Promise<boolean> {
  const recordedKey = await readRecordedKey(library, handle);
  if (recordedKey === null) return false;
  // Starting a recording once more would delete what it has recorded so far.
  if (recordedKey === keyCode) return true;
  return editDPadRecord(library, handle, (stored) => stored.with(RECORDED_KEY_AT, keyCode));
}

/** The D-pad's record without the recorded key, so that writing the settings doesn't interrupt a recording. */
export const dPad: StoredRecord<Library> = {
  size: 6,
  async read(library, handle) {
    const record = await library.GetDPadParam(handle);
    return record && record.with(RECORDED_KEY_AT, NO_KEY_CODE);
  },
  write: (library, handle, bytes) =>
    editDPadRecord(library, handle, (stored) => bytes.with(RECORDED_KEY_AT, stored[RECORDED_KEY_AT]!)),
};
