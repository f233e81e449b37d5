import type { PlainRecord } from '#common/plain-data.ts';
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
import { applyChanges, recordWith } from '../utils/plain-records.ts';
import { toPlain } from '../utils/to-plain.ts';
import { scheduleSave, sendPendingSave } from './delayed-save.ts';

/** Edits of one profile that have not been sent yet. */
let unsentEdits: Edits | undefined;

/**
 * Shows an edit in all views at once, and sends it together with others that follow quickly. Only edited fields are
 * sent: the controller can have changed the others in the meantime.
 */
export function saveEdit(place: ProfileAddress, changes: PlainRecord): void {
  if (unsentEdits && !isSameProfile(unsentEdits, place)) sendPendingSave();
  unsentEdits ??= addEdits(place);
  unsentEdits.changes = applyChanges(unsentEdits.changes, changes) as PlainRecord;
  scheduleSave([place.deviceId, place.slot], sendEdits);
}

/** Like `saveEdit`, for a single field of the profile. */
export const saveMember = (place: ProfileAddress, path: ProfilePath, value: unknown): void =>
  saveEdit(place, recordWith(path, value));

function sendEdits(): void {
  const edits = unsentEdits!;
  unsentEdits = undefined;
  const { deviceId, slot: profileIndex, changes: properties } = edits;
  bridge.send('ProfileSectionRequest', toPlain({ deviceId, profileIndex, properties }));
  // Once the request is settled, the store holds the edits, or the driver has refused them.
  const remove = (): void => removeEdits(edits);
  store.settled().then(remove, remove);
}
