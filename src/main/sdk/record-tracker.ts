import { applyEdit, hasSameBytes, type Edit, type RecordContents, type Sections } from './edits.ts';
import { dependencyGroupsOf, type StoredRecord } from './stored-records.ts';

/** An edit that the controller hasn't accepted completely yet. */
interface PendingEdit<Library> {
  edit: Edit<Library>;
  /** The records that already contain the edit, with their bytes from before. The edit no longer changes them. */
  bytesBeforeArrival: Map<StoredRecord<Library>, Uint8Array>;
  /** Stale records that must be read before they are written: the edit also replaces the player's changes in them. */
  toReread: Set<StoredRecord<Library>>;
  /** The records that the controller has refused, and those that depend on them. The edit no longer changes them. */
  refusedRecords: Set<StoredRecord<Library>>;
}

/** Whether the bytes of any record differ. `after` must have all records of `before`. */
const haveChanged = <Library>(before: RecordContents<Library>, after: RecordContents<Library>): boolean =>
  [...after].some(([record, bytes]) => !hasSameBytes(bytes, before.get(record)));

interface RecordState<Library> {
  /** The bytes that the controller last returned or accepted. */
  bytes?: Uint8Array;
  /** True if the controller lacks the record, or was too busy to return it. Only a successful read sets it to false. */
  isMissing: boolean;
  /** How often the player may have changed the record on the controller. */
  changeCount: number;
  /** The `changeCount` at the last read. If `changeCount` is higher now, `bytes` may be stale. */
  changeCountAtRead: number;
  /** The last write, until the controller confirms it. If the answer got lost, a read shows whether it has arrived. */
  unacknowledged?: { bytes: Uint8Array; edits: readonly PendingEdit<Library>[] } | undefined;
}

/**
 * Tracks what the controller stores in the records of one slot, and the edits that it hasn't accepted yet.
 *
 * An edit can change several records, which are written one by one, such as a key's mapping and its macro. Once the
 * mapping is written, the edit no longer changes it, as the player may then set another mapping on the controller. But
 * the bytes of the macro still depend on the mapping from before the edit.
 */
export class RecordTracker<Library> {
  readonly #states: ReadonlyMap<StoredRecord<Library>, RecordState<Library>>;
  /** The oldest edit comes first. */
  #pendingEdits: readonly PendingEdit<Library>[] = [];
  /**
   * What the records will contain after all pending edits. Each method that changes the stored bytes or the pending
   * edits must update this map.
   */
  #contentsAfterEdits: RecordContents<Library> = new Map();

  constructor(private readonly sections: Sections<Library>) {
    const records = Object.values(sections).flatMap((section) => section.records);
    this.#states = new Map(
      records.map((record) => [record, { isMissing: false, changeCount: 0, changeCountAtRead: 0 }]),
    );
  }

  stateOf(record: StoredRecord<Library>): Readonly<RecordState<Library>> {
    return this.#states.get(record)!;
  }

  /** Whether the controller was asked for the record. Also true if it didn't return the record. */
  wasRead(record: StoredRecord<Library>): boolean {
    return this.stateOf(record).isMissing || this.stateOf(record).bytes !== undefined;
  }

  /** Whether the record's bytes are known, and neither the player nor an unconfirmed write can have changed them. */
  isUpToDate(record: StoredRecord<Library>): boolean {
    const { bytes, changeCount, changeCountAtRead, unacknowledged } = this.stateOf(record);
    return bytes !== undefined && changeCountAtRead === changeCount && !unacknowledged;
  }

  /** Whether the record must be read again. Missing records don't count, as `SlotRecords.readMissing` reads them. */
  isStale(record: StoredRecord<Library>): boolean {
    return !this.stateOf(record).isMissing && !this.isUpToDate(record);
  }

  get missing(): StoredRecord<Library>[] {
    return [...this.#states.keys()].filter((record) => this.stateOf(record).isMissing);
  }

  /** What the controller will store once all pending edits have arrived. */
  get contentsAfterEdits(): RecordContents<Library> {
    return this.#contentsAfterEdits;
  }

  /** The next record to write, as it may lack an edit on the controller. Undefined when all edits have arrived. */
  get nextToWrite(): StoredRecord<Library> | undefined {
    const mayLackEdit = (record: StoredRecord<Library>): boolean => {
      const { bytes, isMissing, unacknowledged } = this.stateOf(record);
      const isWriteUncertain = unacknowledged !== undefined && !isMissing;
      const isChangedByEdit = !hasSameBytes(bytes, this.#contentsAfterEdits.get(record));
      const mustBeReread = this.#pendingEdits.some(({ toReread }) => toReread.has(record));
      return isWriteUncertain || isChangedByEdit || mustBeReread;
    };
    return [...this.#states.keys()].find(mayLackEdit);
  }

  /** Finds a stale record that must be read before this one is written: the bytes to write can depend on it. */
  findStaleDependency(record: StoredRecord<Library>): StoredRecord<Library> | undefined {
    return this.#dependenciesOf(record).find((dependency) => this.isStale(dependency));
  }

  /** Returns the record, and those whose contents can depend on it. */
  #dependenciesOf(record: StoredRecord<Library>): StoredRecord<Library>[] {
    const groups = Object.values(this.sections).flatMap(dependencyGroupsOf);
    return groups.filter((group) => group.includes(record)).flat();
  }

  markMissing(record: StoredRecord<Library>): void {
    this.#update(record, { isMissing: true });
  }

  /**
   * Notes which bytes the controller has returned, and returns true if they are new. `changeCount` is the count from
   * before the read, as it can rise meanwhile.
   */
  noteRead(record: StoredRecord<Library>, readBytes: Uint8Array, changeCount: number): boolean {
    const { bytes: knownBytes } = this.stateOf(record);
    const arrivedEdits = this.#findArrivedEdits(record, readBytes);
    this.#update(record, { changeCountAtRead: changeCount, isMissing: false });
    this.#setStored(record, readBytes, arrivedEdits);
    return !hasSameBytes(readBytes, knownBytes);
  }

  /** If the answer to a write got lost, but `readBytes` shows that the write has arrived, returns its edits. */
  #findArrivedEdits(record: StoredRecord<Library>, readBytes: Uint8Array): readonly PendingEdit<Library>[] {
    const { bytes: oldBytes, isMissing, unacknowledged } = this.stateOf(record);
    if (!unacknowledged || isMissing) return [];
    const { bytes: writtenBytes, edits } = unacknowledged;
    const offsetsToChange = [...writtenBytes.keys()].filter((at) => writtenBytes[at] !== oldBytes![at]);
    // The bytes there needn't be the written ones, as the player may have changed them once more since.
    const hasArrived = offsetsToChange.every((at) => readBytes[at] !== oldBytes![at]);
    return hasArrived ? edits : [];
  }

  markStale(record: StoredRecord<Library>): void {
    this.#update(record, { changeCount: this.stateOf(record).changeCount + 1 });
  }

  /** Adds an edit to the pending ones. If the controller refuses a part of it, `refusedRecords` of the result is filled. */
  addEdit(edit: Edit<Library>, toReread: readonly StoredRecord<Library>[]): Readonly<PendingEdit<Library>> {
    const pendingEdit: PendingEdit<Library> = {
      edit,
      bytesBeforeArrival: new Map(),
      toReread: new Set(toReread),
      refusedRecords: new Set(),
    };
    this.#pendingEdits = [...this.#pendingEdits, pendingEdit];
    this.#contentsAfterEdits = this.#applyPending(pendingEdit, this.#contentsAfterEdits);
    return pendingEdit;
  }

  /** Returns the bytes to write to the record. They contain all edits that are pending now. */
  beginWrite(record: StoredRecord<Library>): Uint8Array {
    const bytes = this.#contentsAfterEdits.get(record)!;
    this.#update(record, { unacknowledged: { bytes, edits: this.#pendingEdits } });
    return bytes;
  }

  acknowledge(record: StoredRecord<Library>): void {
    const { bytes, edits } = this.stateOf(record).unacknowledged!;
    this.#setStored(record, bytes, edits);
  }

  /**
   * Call this when the controller doesn't accept the record. The pending edits then no longer change this record, nor
   * those that depend on it. They still change all others.
   */
  refuse(record: StoredRecord<Library>): void {
    this.#update(record, { unacknowledged: undefined });
    this.markStale(record);
    this.#excludeFromEdits(record);
  }

  dropAllEdits(): void {
    this.#pendingEdits = [];
    this.#contentsAfterEdits = this.#stored;
  }

  #update(record: StoredRecord<Library>, changes: Partial<RecordState<Library>>): void {
    Object.assign(this.#states.get(record)!, changes);
  }

  get #stored(): RecordContents<Library> {
    const stored = new Map<StoredRecord<Library>, Uint8Array>();
    for (const [record, { bytes }] of this.#states) if (bytes) stored.set(record, bytes);
    return stored;
  }

  /** Notes what the controller stores in the record: `bytes`, which contain `arrivedEdits`. */
  #setStored(
    record: StoredRecord<Library>,
    bytes: Uint8Array,
    arrivedEdits: readonly PendingEdit<Library>[],
  ): void {
    // `#markArrived` comes first, as it needs the record's old bytes.
    this.#markArrived(arrivedEdits, record);
    this.#update(record, { bytes, unacknowledged: undefined });
    // Edits that waited for this read can go on, unless the player has changed the record once more meanwhile.
    if (this.isUpToDate(record)) {
      for (const { toReread } of this.#pendingEdits) toReread.delete(record);
    }
    this.#reapplyEdits();
  }

  /** Notes that the record now contains these edits: each gets the bytes that the record had before it. */
  #markArrived(edits: readonly PendingEdit<Library>[], record: StoredRecord<Library>): void {
    let contents = this.#stored;
    for (const pendingEdit of edits) {
      const bytesBefore = contents.get(record) ?? new Uint8Array(record.size);
      // This must come before the edit is marked: `#applyPending` doesn't change the records of marked edits.
      contents = this.#applyPending(pendingEdit, contents);
      // If the record has been written again for a later edit, this one is marked already.
      const { bytesBeforeArrival } = pendingEdit;
      if (!bytesBeforeArrival.has(record)) bytesBeforeArrival.set(record, bytesBefore);
    }
  }

  /** Excludes a refused record, and those that depend on it, from all edits that change it or wait until it's reread. */
  #excludeFromEdits(refusedRecord: StoredRecord<Library>): void {
    const dependencies = this.#dependenciesOf(refusedRecord);
    let contents = this.#stored;
    for (const pendingEdit of this.#pendingEdits) {
      const editedBytes = this.#applyPending(pendingEdit, contents).get(refusedRecord);
      const changesRecord = !hasSameBytes(editedBytes, contents.get(refusedRecord));
      const waitsForRecord = pendingEdit.toReread.has(refusedRecord);
      if (changesRecord || waitsForRecord) {
        for (const record of dependencies) {
          pendingEdit.refusedRecords.add(record);
          pendingEdit.toReread.delete(record);
        }
      }
      contents = this.#applyPending(pendingEdit, contents);
    }
    this.#reapplyEdits();
  }

  /** Works out `contentsAfterEdits` anew, and drops the edits that have nothing left to change. */
  #reapplyEdits(): void {
    const remainingEdits: PendingEdit<Library>[] = [];
    let contents = this.#stored;
    for (const pendingEdit of this.#pendingEdits) {
      const editedContents = this.#applyPending(pendingEdit, contents);
      const changesNothingNow = !haveChanged(contents, editedContents);
      const isDone = changesNothingNow && !this.#mayChangeSomethingLater(pendingEdit);
      if (!isDone) remainingEdits.push(pendingEdit);
      contents = editedContents;
    }
    this.#contentsAfterEdits = contents;
    this.#pendingEdits = remainingEdits;
  }

  /** Whether to keep an edit that changes nothing at the moment, as the records or older edits have its values. */
  #mayChangeSomethingLater(pendingEdit: PendingEdit<Library>): boolean {
    // The player may have changed the records in `toReread`, which only shows once they are read.
    if (pendingEdit.toReread.size > 0) return true;
    // An edit that only repeats an older one is needed in case the controller refuses the older one.
    const stored = this.#stored;
    return haveChanged(stored, this.#applyPending(pendingEdit, stored));
  }

  /**
   * Returns the contents of all records after the edit. Refused records stay as they are, and so do those in which the
   * edit has already arrived, as the player may have changed them since.
   */
  #applyPending(
    { edit, bytesBeforeArrival, refusedRecords }: PendingEdit<Library>,
    contents: RecordContents<Library>,
  ): RecordContents<Library> {
    // The other records can depend on what the arrived ones contained before. So the edit is applied to all of them as
    // they were, and the arrived ones then get their present bytes back.
    const contentsBeforeEdit = new Map([...contents, ...bytesBeforeArrival]);
    const editedContents = applyEdit(edit, contentsBeforeEdit, this.sections);
    for (const record of [...bytesBeforeArrival.keys(), ...refusedRecords]) {
      const presentBytes = contents.get(record);
      if (presentBytes) editedContents.set(record, presentBytes);
      else editedContents.delete(record);
    }
    return editedContents;
  }
}
