import type { PlainObject } from '#common/plain-data.ts';
import { bridge } from '../platform.ts';
import {
  addEdits,
  isSameProfile,
  removeEdits,
  type Edits,
  type ProfileAddress,
  type ProfilePath,
} from '../store/edits.ts';
import { store } from '../store/store.ts';
import { applyChanges, nestedObject } from '../utils/plain-objects.ts';
import { toPlain } from '../utils/to-plain.ts';
import { scheduleSave, sendPendingSave } from './delayed-save.ts';

/** Edits that have not been sent yet. All of them belong to one profile. */
let unsentEdits: Edits | undefined;

/**
 * Shows an edit in all views at once, and sends it together with others that follow quickly. Only edited settings are
 * sent: the controller can have changed the others in the meantime.
 */
export function saveEdit(address: ProfileAddress, changes: PlainObject): void {
  // A request only holds edits of one profile. Sending those of another one also empties `unsentEdits`.
  if (unsentEdits && !isSameProfile(unsentEdits, address)) sendPendingSave();
  // From now on, views show what `unsentEdits.changes` holds.
  unsentEdits ??= addEdits(address);
  unsentEdits.changes = applyChanges(unsentEdits.changes, changes) as PlainObject;
  // Each further edit delays the request, which then contains all collected edits.
  scheduleSave([address.deviceId, address.slot], sendEdits);
}

export const saveSetting = (address: ProfileAddress, path: ProfilePath, value: unknown): void =>
  saveEdit(address, nestedObject(path, value));

/** Sends all collected edits. Only called while there are `unsentEdits`. */
function sendEdits(): void {
  const edits = unsentEdits!;
  unsentEdits = undefined;
  const { deviceId, slot, changes } = edits;
  bridge.send('ProfileSectionRequest', toPlain({ deviceId, profileIndex: slot, properties: changes }));
  // Once the main side has handled this request, the store holds the edits, or the driver has refused them. Until then,
  // views show them on top of the store.
  const stopShowingEdits = (): void => removeEdits(edits);
  store.settled().then(stopShowingEdits, stopShowingEdits);
}
