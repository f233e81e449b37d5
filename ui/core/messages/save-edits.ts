import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import { bridge } from '../platform.ts';
import { addEdits, dropEdits, isAt, memberAt, type Edits, type Place } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { merged, placedAt } from '../utils/plain-records.ts';
import { toPlain } from '../utils/to-plain.ts';
import { saveLater, sendWaitingSave } from './delayed-save.ts';

/** The ways to the members that are saved with an edit. Of a record, the named fields are. */
type SavedMembers = Readonly<Record<string, readonly string[] | undefined>>;

let waiting: { edits: Edits; members: SavedMembers } | undefined;

/** Shows an edit in all views, and saves it with the last of a burst: in the place where it was made. */
export function saveEdit(place: Place, changes: PlainRecord, members: SavedMembers): void {
  if (waiting && !isAt(waiting.edits, place)) sendWaitingSave();
  const { edits, members: others } = waiting ?? { edits: addEdits(place), members: {} };
  edits.changes = merged(edits.changes, changes) as PlainRecord;
  waiting = { edits, members: { ...others, ...members } };
  saveLater([place.deviceId, place.slot], leave);
}

/** The same for one member alone. */
export const saveMember = (place: Place, way: string, value: unknown): void =>
  saveEdit(place, placedAt(way, value), { [way]: undefined });

function leave(): void {
  const { edits, members } = waiting!;
  waiting = undefined;
  const { deviceId, slot: profileIndex } = edits;
  const properties = propertiesOf(edits, members);
  if (Object.keys(properties).length)
    bridge.send('ProfileSectionRequest', toPlain({ deviceId, profileIndex, properties }));
  // By then the store holds the edits, or the driver has refused them.
  const drop = (): void => dropEdits(edits);
  store.settled().then(drop, drop);
}

/** Whole members as they are by now, so that nothing is undone that the controller has changed since the edit. */
function propertiesOf(place: Place, members: SavedMembers): PlainRecord {
  let properties: PlainRecord = {};
  for (const [way, names] of Object.entries(members)) {
    const member = memberAt(place, way);
    const saved = names && isRecord(member) ? pick(member, names) : member;
    properties = merged(properties, placedAt(way, saved)) as PlainRecord;
  }
  return properties;
}

const pick = (record: PlainRecord, names: readonly string[]): PlainRecord =>
  Object.fromEntries(names.map((name) => [name, record[name]]));
