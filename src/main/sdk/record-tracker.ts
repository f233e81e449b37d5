import { applyEdit, hasSameBytes, type Edit, type RecordContents, type Sections } from './edits.ts';
import { groupsOf, type StoredRecord } from './stored-records.ts';

interface PendingEdit<Library> {
  edit: Edit<Library>;
  /**
   * Records that have already arrived with this edit, and their contents without it. The edit no longer changes them,
   * as the player may have set something else on the controller since.
   */
  arrived: Map<StoredRecord<Library>, Uint8Array>;
  /**
   * Records that the player may have changed on the controller before this edit. They have to be read first, as the
   * edit replaces such changes, too.
   */
  toReread: Set<StoredRecord<Library>>;
  isRefused: boolean;
}

const changedRecords = <Library>(
  before: RecordContents<Library>,
  after: RecordContents<Library>,
): StoredRecord<Library>[] =>
  [...after.keys()].filter((record) => !hasSameBytes(after.get(record), before.get(record)));

interface RecordState<Library> {
  /** As the controller last returned or accepted them. */
  bytes?: Uint8Array;
  /**
   * The controller didn't return the record when asked: it lacks the record, or was too busy. Such a record counts as
   * stored once it has been written.
   */
  isMissing: boolean;
  /** How often the player may have changed the record on the controller. */
  changeCount: number;
  /** The `changeCount` when the record was last read. If that is lower, `bytes` may be stale. */
  readAtChange: number;
  /**
   * A write that isn't acknowledged. If its answer got lost, reading the record shows whether these edits have
   * arrived.
   */
  unacknowledged?: { bytes: Uint8Array; edits: readonly PendingEdit<Library>[] } | undefined;
}

/**
 * Tracks the records of one slot: what the controller stores, as far as that is known, and the edits that have not
 * arrived there yet. It does no I/O; `SlotRecords` reads and writes the records and reports the results here.
 *
 * An edit can change several records, which arrive one by one. Example: a key gets a macro. Once the key's own record
 * has arrived, the edit no longer changes it, as the player may set something else on the controller. But the macro's
 * record is still worked out from the key's record as it was before the edit.
 */
export class RecordTracker<Library> {
  readonly #states: ReadonlyMap<StoredRecord<Library>, RecordState<Library>>;
  /** In the order in which they were made. */
  #pendingEdits: readonly PendingEdit<Library>[] = [];
  #target: RecordContents<Library> = new Map();

  constructor(private readonly sections: Sections<Library>) {
    const records = Object.values(sections).flatMap((section) => section.records);
    this.#states = new Map(
      records.map((record) => [record, { isMissing: false, changeCount: 0, readAtChange: 0 }]),
    );
  }

  stateOf(record: StoredRecord<Library>): Readonly<RecordState<Library>> {
    return this.#states.get(record)!;
  }

  /** Whether the controller was asked for the record, with or without success. */
  wasRequested = (record: StoredRecord<Library>): boolean =>
    this.stateOf(record).isMissing || this.stateOf(record).bytes !== undefined;

  isUpToDate = (record: StoredRecord<Library>): boolean => {
    const { bytes, changeCount, readAtChange, unacknowledged } = this.stateOf(record);
    return bytes !== undefined && readAtChange === changeCount && !unacknowledged;
  };

  /** Whether the record has to be read, for the first time or again. */
  isStale = (record: StoredRecord<Library>): boolean =>
    !this.stateOf(record).isMissing && !this.isUpToDate(record);

  get missing(): StoredRecord<Library>[] {
    return [...this.#states.keys()].filter((record) => this.stateOf(record).isMissing);
  }

  /** What the controller will store once all pending edits have arrived. */
  get target(): RecordContents<Library> {
    return this.#target;
  }

  /** The next record that may still differ from its target on the controller. Undefined when all edits have arrived. */
  get nextToWrite(): StoredRecord<Library> | undefined {
    const mayDiffer = ([record, state]: [StoredRecord<Library>, RecordState<Library>]): boolean =>
      (state.unacknowledged && !state.isMissing) ||
      !hasSameBytes(state.bytes, this.#target.get(record)) ||
      this.#pendingEdits.some(({ toReread }) => toReread.has(record));
    return [...this.#states].find(mayDiffer)?.[0];
  }

  /** Stale records that have to be read before the next one is written, as its target can depend on them. */
  get toReadBeforeNext(): StoredRecord<Library>[] {
    const { nextToWrite } = this;
    if (!nextToWrite) return [];
    const groups = Object.values(this.sections).flatMap(groupsOf);
    const dependencies = groups.filter((group) => group.includes(nextToWrite)).flat();
    return dependencies.filter(this.isStale);
  }

  markMissing(record: StoredRecord<Library>): void {
    this.#update(record, { isMissing: true });
  }

  /**
   * Takes the bytes that the controller returned. `changeCount` is from before the call, as the player can change the
   * record during the call. Returns true if the bytes differ from the known ones.
   */
  noteRead(record: StoredRecord<Library>, found: Uint8Array, changeCount: number): boolean {
    const { bytes, isMissing, unacknowledged } = this.stateOf(record);
    // A write whose answer got lost has arrived if each byte that it changes is no longer the old one. The byte
    // needn't be the written one, as the player may have changed it again.
    const hasArrived =
      !isMissing &&
      unacknowledged?.bytes.every((byte, at) => byte === bytes![at] || found[at] !== bytes![at]);
    this.#update(record, { readAtChange: changeCount, isMissing: false });
    this.#setStored(record, found, hasArrived ? unacknowledged!.edits : []);
    return !hasSameBytes(found, bytes);
  }

  /** The player may have changed the record on the controller. */
  markStale(record: StoredRecord<Library>): void {
    this.#update(record, { changeCount: this.stateOf(record).changeCount + 1 });
  }

  /** `isRefused` of the result becomes true if the controller refuses a record that the edit changes. */
  addEdit(edit: Edit<Library>, toReread: readonly StoredRecord<Library>[]): { readonly isRefused: boolean } {
    const pending = { edit, arrived: new Map(), toReread: new Set(toReread), isRefused: false };
    this.#pendingEdits = [...this.#pendingEdits, pending];
    this.#target = this.#applyPending(pending, this.#target);
    return pending;
  }

  /** Returns the bytes to write. Edits that are added later are not part of them. */
  beginWrite(record: StoredRecord<Library>): Uint8Array {
    const bytes = this.#target.get(record)!;
    this.#update(record, { unacknowledged: { bytes, edits: this.#pendingEdits } });
    return bytes;
  }

  /** The controller has accepted the last write of the record. */
  acknowledge(record: StoredRecord<Library>): void {
    const { bytes, edits } = this.stateOf(record).unacknowledged!;
    this.#setStored(record, bytes, edits);
  }

  /** The controller doesn't accept the record, so the edits that change it are dropped. */
  refuse(record: StoredRecord<Library>): void {
    this.#update(record, { unacknowledged: undefined });
    this.markStale(record);
    this.#updateTarget(record);
  }

  /** Drops all edits that have not arrived. */
  dropPending(): void {
    this.#pendingEdits = [];
    this.#target = this.#stored;
  }

  #update(record: StoredRecord<Library>, changes: Partial<RecordState<Library>>): void {
    Object.assign(this.#states.get(record)!, changes);
  }

  /** What the controller stores, as far as that is known. */
  get #stored(): RecordContents<Library> {
    return new Map([...this.#states].flatMap(([record, { bytes }]) => (bytes ? [[record, bytes]] : [])));
  }

  /** The controller stores these bytes, and so these edits have arrived in the record. */
  #setStored(
    record: StoredRecord<Library>,
    bytes: Uint8Array,
    arrivedEdits: readonly PendingEdit<Library>[],
  ): void {
    let contents = this.#stored;
    for (const pending of arrivedEdits) {
      const bytesBefore = contents.get(record) ?? new Uint8Array(record.size);
      contents = this.#applyPending(pending, contents);
      if (!pending.arrived.has(record)) pending.arrived.set(record, bytesBefore);
    }
    this.#update(record, { bytes, unacknowledged: undefined });
    if (this.isUpToDate(record)) for (const { toReread } of this.#pendingEdits) toReread.delete(record);
    this.#updateTarget();
  }

  /** Applies all pending edits anew, and removes those that are complete or that change the refused record. */
  #updateTarget(refused?: StoredRecord<Library>): void {
    const stored = this.#stored;
    this.#target = stored;
    this.#pendingEdits = this.#pendingEdits.filter((pending) => {
      const [before, after] = [this.#target, this.#applyPending(pending, this.#target)];
      const changed = changedRecords(before, after);
      pending.isRefused = [...changed, ...pending.toReread].some((record) => record === refused);
      if (pending.isRefused) return false;
      this.#target = after;
      // If this edit changes nothing only because an older one does the same, it stays: the older one can still be
      // refused.
      const changesStored = (): boolean =>
        changedRecords(stored, this.#applyPending(pending, stored)).length > 0;
      return changed.length > 0 || pending.toReread.size > 0 || changesStored();
    });
  }

  /**
   * Applies an edit to the records in which it hasn't arrived yet. One new value can affect several records, so the
   * edit gets the other records as they were before it. But these themselves stay as they are.
   */
  #applyPending(
    { edit, arrived }: PendingEdit<Library>,
    contents: RecordContents<Library>,
  ): RecordContents<Library> {
    const edited = applyEdit(edit, new Map([...contents, ...arrived]), this.sections);
    for (const record of arrived.keys()) edited.set(record, contents.get(record)!);
    return edited;
  }
}
