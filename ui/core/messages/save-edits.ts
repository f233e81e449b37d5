import type { PlainRecord } from '#common/plain-data.ts';
import { bridge } from '../platform.ts';
import { addEdits, dropEdits, isAt, type Edits, type ProfilePlace, type ProfileWay } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { merged, placedAt } from '../utils/plain-records.ts';
import { toPlain } from '../utils/to-plain.ts';
import { saveLater, sendWaitingSave } from './delayed-save.ts';

let waiting: Edits | undefined;

/**
 * Shows an edit in all views, and saves it with the last of a burst: in the place where it was made, and without its
 * neighbours, which the controller can have changed by then.
 */
export function saveEdit(place: ProfilePlace, changes: PlainRecord): void {
  if (waiting && !isAt(waiting, place)) sendWaitingSave();
  waiting ??= addEdits(place);
  waiting.changes = merged(waiting.changes, changes) as PlainRecord;
  saveLater([place.deviceId, place.slot], leave);
}

/** The same for one member alone. */
export const saveMember = (place: ProfilePlace, way: ProfileWay, value: unknown): void =>
  saveEdit(place, placedAt(way, value));

function leave(): void {
  const edits = waiting!;
  waiting = undefined;
  const { deviceId, slot: profileIndex, changes: properties } = edits;
  bridge.send('ProfileSectionRequest', toPlain({ deviceId, profileIndex, properties }));
  // By then the store holds the edits, or the driver has refused them.
  const drop = (): void => dropEdits(edits);
  store.settled().then(drop, drop);
}
