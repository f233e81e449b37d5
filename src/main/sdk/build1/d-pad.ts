import { SUCCESS } from '../library/status.ts';
import type { Place } from '../places.ts';
import { turnsOf } from '../turns-of.ts';
import type { Library } from './functions.ts';

/** The last byte is no setting: it is the key that gets a macro recorded, or 0. */
const RECORDING_AT = 5;

/** Undefined without an answer. */
export const recordedKey = async (library: Library, handle: number): Promise<number | undefined> =>
  (await library.GetDPadParam(handle))?.[RECORDING_AT];

/** True once the controller has taken what is made of the record as it is at this moment. */
const change = (library: Library, handle: number, edit: (held: Uint8Array) => Uint8Array): Promise<boolean> =>
  turnsOf(library).take(async () => {
    const held = await library.GetDPadParam(handle);
    return held !== null && (await library.SetDPadParam(handle, edit(held))) >= SUCCESS;
  });

/** With 0, the recording ends. True once the controller has taken that. */
export async function record(library: Library, handle: number, key: number): Promise<boolean> {
  const recorded = await recordedKey(library, handle);
  // Begun anew, it would lose what was pressed before.
  if (recorded === undefined || recorded === key) return recorded === key;
  return change(library, handle, (held) => held.with(RECORDING_AT, key));
}

/** The settings. Storing them goes on recording. */
export const dPad: Place<Library> = {
  size: 6,
  read: async (library, handle) => (await library.GetDPadParam(handle))?.with(RECORDING_AT, 0) ?? null,
  write: (library, handle, bytes) =>
    change(library, handle, (held) => bytes.with(RECORDING_AT, held[RECORDING_AT]!)),
};
