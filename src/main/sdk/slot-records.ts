import { isPlainObject, type PlainObject } from '#common/plain-data.ts';
import { buildDiff } from '../drivers/clipboard/profile-diff.ts';
import { overwritingSteps } from '../drivers/encoding/overwriting-steps.ts';
import type { Extent, PreparedChange } from '../drivers/profile-storage.ts';
import { log } from '../support/log.ts';
import { TaskQueue } from '../support/task-queue.ts';
import type { NativeDevice } from './connections.ts';
import {
  applyEdit,
  hasSameBytes,
  joinRecords,
  knownPart,
  type Edit,
  type RecordContents,
  type Sections,
} from './edits.ts';
import { SLOWEST_ANSWER } from './library/call-queue.ts';
import { RecordTracker } from './record-tracker.ts';
import { briefRetries, DONE, patientRetries, retry, TRY_AGAIN, type TryResult } from './retry.ts';
import { availablePart, type StoredRecord } from './stored-records.ts';

/** Selects a slot on the controller, and then runs a task that reads or writes the records of that slot. */
export type RunInSlot = <Result>(task: () => Promise<Result>) => Promise<Result>;

/** Whether `value` has every member that `changes` sets, at any depth. The contents of these members can differ. */
function hasMembersOf(value: unknown, changes: unknown): boolean {
  if (!isPlainObject(changes)) return true;
  const hasMember = ([name, change]: [string, unknown]): boolean =>
    isPlainObject(value) && name in value && hasMembersOf(value[name], change);
  return Object.entries(changes).every(hasMember);
}

/** Returns the members of the new value that differ from the known one. A value without members is returned whole. */
function differenceTo(knownValue: unknown, newValue: unknown): unknown {
  return isPlainObject(knownValue) ? buildDiff(knownValue, newValue as PlainObject) : newValue;
}

/** For records that a controller may lack. A silent one gets no second attempt, as each holds up all other calls. */
const optionalRecordRetries = { ...briefRetries, timeLimit: SLOWEST_ANSWER };

/**
 * After the controller has refused a record, the program tries the others for this time, in milliseconds. If the
 * controller accepts none of them, all pending edits are given up.
 */
const TIME_AFTER_REFUSAL = 10_000;

/** The result of `prepare` if the controller can store none of the new values. */
const impossibleChange: PreparedChange = { newValues: {}, isComplete: false, send: async () => false };

/** Reads and edits the records of one slot, and remembers what the controller stores in them. */
export class SlotRecords<Library> {
  readonly #tracker: RecordTracker<Library>;
  /** Reads or writes one record at a time: each can take several calls, which must not mix with those for others. */
  readonly #queue = new TaskQueue();
  /** Resolves when all pending edits are sent, and to false if that fails. Undefined while nothing is being sent. */
  #sending: Promise<boolean> | undefined;
  /** When to give up all pending edits. Infinity unless the controller has refused the record that was written last. */
  #giveUpTime = Infinity;

  constructor(
    private readonly device: NativeDevice<Library>,
    private readonly sections: Sections<Library>,
    /** Selects this slot on the controller, and then runs a task. By default, only runs the task. */
    private readonly runInSlot: RunInSlot = (task) => task(),
    /** Called when a read returns new bytes of sections. `isPlayerChange` is false if their record was missing. */
    private readonly onNewValues: (sectionNames: string[], isPlayerChange: boolean) => void = () => undefined,
  ) {
    this.#tracker = new RecordTracker(sections);
  }

  /** Returns the values of sections. Of their records, reads only those that are unknown or stale. */
  async read(sectionNames = Object.keys(this.sections)): Promise<PlainObject> {
    for (const name of sectionNames) {
      const readSection = async (): Promise<void> => {
        for (const record of this.sections[name]!.records) await this.#ensureRead(record);
      };
      // Each section is a task of its own, so that other slots can be read in between.
      await this.runInSlot(readSection);
    }
    return this.valuesOf(sectionNames);
  }

  /** Reads the record unless it's up to date. Rejects if the controller doesn't return a record that it must have. */
  async #ensureRead(record: StoredRecord<Library>): Promise<void> {
    const { bytes, isMissing } = this.#tracker.stateOf(record);
    // Missing records are left to `readMissing`, which keeps asking for them.
    if (isMissing) return;
    const isOptional = Object.values(this.sections).some(({ optional }) => optional?.includes(record));
    // A controller that has returned a record once doesn't lack it.
    const mayBeLacking = isOptional && !bytes;
    const retryPolicy = mayBeLacking ? optionalRecordRetries : briefRetries;
    const readIfStale = async (): Promise<TryResult> =>
      this.#tracker.isUpToDate(record) ? DONE : this.#readRecord(record);
    const isRead = await retry(() => this.#queue.run(readIfStale), retryPolicy);
    if (isRead) return;
    if (!mayBeLacking) throw new Error('The controller does not give a record');
    this.#tracker.markMissing(record);
  }

  /** Asks once more for each missing record. Resolves to true if none is missing any more. */
  async readMissing(): Promise<boolean> {
    for (const record of this.#tracker.missing)
      await this.runInSlot(() => this.#queue.run(() => this.#readRecord(record)));
    return !this.#tracker.missing.length;
  }

  /**
   * Returns the values of sections, by default with all pending edits. A section is null if the controller didn't
   * return the records that it needs. Sections that haven't been read are left out.
   */
  valuesOf(
    sectionNames: readonly string[],
    contents: RecordContents<Library> = this.#tracker.contentsAfterEdits,
  ): PlainObject {
    const valueOf = (name: string): unknown => {
      if (this.#isKnown(name, contents)) return this.#valueIn(name, contents);
      return this.#wereRead(this.#recordsOf([name])) ? null : undefined;
    };
    const values = sectionNames.map((name) => [name, valueOf(name)] as const);
    return Object.fromEntries(values.filter(([, value]) => value !== undefined));
  }

  /** Whether `contents` has the records for at least a part of the section. */
  #isKnown = (name: string, contents: RecordContents<Library>): boolean =>
    availablePart(this.sections[name]!, (record) => contents.has(record)) !== undefined;

  markStale(sectionNames: readonly string[]): void {
    for (const record of this.#recordsOf(sectionNames)) this.#tracker.markStale(record);
  }

  /** Returns the records of all these sections. A record that several sections share is listed several times. */
  #recordsOf(sectionNames: readonly string[]): StoredRecord<Library>[] {
    return sectionNames.flatMap((name) => this.sections[name]!.records);
  }

  /** The names of all sections that are stored in at least one of these records. */
  #sectionsIn(records: readonly StoredRecord<Library>[]): string[] {
    return Object.keys(this.sections).filter((name) =>
      this.sections[name]!.records.some((record) => records.includes(record)),
    );
  }

  #wereRead(records: readonly StoredRecord<Library>[]): boolean {
    return records.every((record) => this.#tracker.wasRead(record));
  }

  /**
   * Prepares an edit that sets new values of sections. Throws if the controller can't store them. Leaves out sections
   * whose records also hold unknown values. `isComplete` of the result is then false.
   */
  prepare(changes: PlainObject, extent: Extent = 'new'): PreparedChange {
    const records = this.#recordsOf(Object.keys(changes));
    if (!this.#wereRead(records)) throw new Error('Not all has been read');
    const assumedContents = this.#assumedContentsFor(changes, records);
    const contentsBefore = new Map([...assumedContents, ...this.#tracker.contentsAfterEdits]);
    const storableNames = Object.keys(changes).filter((name) => this.#isKnown(name, contentsBefore));
    if (!storableNames.length) return impossibleChange;

    const storableChanges = Object.fromEntries(storableNames.map((name) => [name, changes[name]]));
    const steps = this.#stepsFor(storableChanges, extent, contentsBefore);
    // A pasted profile or a reset also replaces what the player has just set on the controller. Only records that
    // differ are written, so the program must first know what they contain now.
    const replacesAllValues = extent !== 'new';
    const toReread = replacesAllValues ? this.#staleRecordsOf(storableNames) : [];
    const prepared = this.#prepareEdit({ steps, assumedContents }, storableNames, toReread);
    return { ...prepared, isComplete: hasMembersOf(prepared.newValues, changes) };
  }

  /** Returns the changes that make an edit of this extent. They are applied one after the other. */
  #stepsFor(changes: PlainObject, extent: Extent, contents: RecordContents<Library>): readonly PlainObject[] {
    if (extent === 'all') return [changes];
    // Fields keep the stored bytes of a value that stays the same. A reset must replace even those bytes, so it sets
    // other values first.
    if (extent === 'reset') return overwritingSteps(changes);
    const newValuesOnly = Object.entries(changes).map(([name, newValue]) => {
      const knownValue = this.#valueIn(name, contents);
      return [name, differenceTo(knownValue, newValue)] as const;
    });
    return [Object.fromEntries(newValuesOnly)];
  }

  /**
   * Changes can't be applied to a missing record, as its bytes are unknown. Returns bytes to apply them to instead:
   * those that earlier edits have set, or else zeros if these changes set all values of the record.
   */
  #assumedContentsFor(
    changes: PlainObject,
    records: readonly StoredRecord<Library>[],
  ): RecordContents<Library> {
    const missingRecords = records.filter((record) => this.#tracker.stateOf(record).isMissing);
    if (!missingRecords.length) return new Map();

    const assumedContents = new Map<StoredRecord<Library>, Uint8Array>();
    const neverEdited: StoredRecord<Library>[] = [];
    for (const record of missingRecords) {
      const editedBytes = this.#tracker.contentsAfterEdits.get(record);
      if (!editedBytes) neverEdited.push(record);
      // The new edit needs a copy of these bytes: they are lost if the controller refuses the earlier edits.
      else if (this.#needRecord(changes, record)) assumedContents.set(record, editedBytes);
    }
    for (const record of this.#recordsSetBy(changes, neverEdited))
      assumedContents.set(record, new Uint8Array(record.size));
    return assumedContents;
  }

  /** Whether the changes set a value that can't be stored without this record. */
  #needRecord(changes: PlainObject, record: StoredRecord<Library>): boolean {
    const otherContents = new Map(this.#tracker.contentsAfterEdits);
    otherContents.delete(record);
    const knownNames = Object.keys(changes).filter((name) => this.#isKnown(name, otherContents));
    return !hasMembersOf(this.valuesOf(knownNames, otherContents), changes);
  }

  /**
   * Returns those of the unknown records in which the changes set all values. These records can be written without
   * being read.
   *
   * They are found by trial: the changes are applied to records full of 0, and to records full of another byte. Values
   * that the changes don't set then differ. To compare only values, and not bytes that belong to none, the values of
   * the first result are written to the second one. Records that stay the same had the same values.
   */
  #recordsSetBy(
    changes: PlainObject,
    unknownRecords: readonly StoredRecord<Library>[],
  ): StoredRecord<Library>[] {
    const applyToRecordsFullOf = (oldByte: number): RecordContents<Library> => {
      const filledRecords = unknownRecords.map(
        (record) => [record, new Uint8Array(record.size).fill(oldByte)] as const,
      );
      const edit = { steps: [changes], assumedContents: new Map(filledRecords) };
      return applyEdit(edit, this.#tracker.contentsAfterEdits, this.sections);
    };
    const resultFromZeros = applyToRecordsFullOf(0);
    // Sections that `changes` doesn't name can have values in these records, too.
    const affectedNames = this.#sectionsIn(unknownRecords);
    const knownNames = affectedNames.filter((name) => this.#isKnown(name, resultFromZeros));
    const valuesFromZeros = this.valuesOf(knownNames, resultFromZeros);

    let recordsWithSameValues = [...unknownRecords];
    // Two trials, as some fields treat 1 like 0, and others treat 255 like 0.
    for (const oldByte of [1, 255]) {
      const result = applyToRecordsFullOf(oldByte);
      const resultWithValuesFromZeros = applyEdit({ steps: [valuesFromZeros] }, result, this.sections);
      recordsWithSameValues = recordsWithSameValues.filter((record) =>
        hasSameBytes(result.get(record), resultWithValuesFromZeros.get(record)),
      );
    }
    return recordsWithSameValues;
  }

  /**
   * Prepares an edit that copies sections from another slot. It copies whole records, so also bytes that no page shows.
   * Throws if the sections haven't been read in both slots.
   */
  prepareCopy(sectionNames: readonly string[], source: SlotRecords<Library>): PreparedChange {
    const records = this.#recordsOf(sectionNames);
    if (!this.#wereRead(records) || !source.#wereRead(records)) throw new Error('Not all has been read');
    // Records that are missing in the source are left out.
    const contents = new Map(
      [...source.#tracker.contentsAfterEdits].filter(([record]) => records.includes(record)),
    );
    const prepared = this.#prepareEdit({ contents }, sectionNames, this.#staleRecordsOf(sectionNames));
    return { ...prepared, isComplete: records.every((record) => contents.has(record)) };
  }

  #staleRecordsOf(sectionNames: readonly string[]): StoredRecord<Library>[] {
    return this.#recordsOf(sectionNames).filter((record) => this.#tracker.isStale(record));
  }

  /**
   * Returns the sections' new values, and a function that sends the edit. `newValues` also has sections that aren't
   * edited, but share a changed record.
   */
  #prepareEdit(
    edit: Edit<Library>,
    editedNames: readonly string[],
    toReread: StoredRecord<Library>[],
  ): Omit<PreparedChange, 'isComplete'> {
    const contentsBefore = this.#tracker.contentsAfterEdits;
    const contentsAfter = applyEdit(edit, contentsBefore, this.sections);
    const changedRecords = [...contentsAfter.keys()].filter(
      (record) => !hasSameBytes(contentsAfter.get(record), contentsBefore.get(record)),
    );
    const changedNames = this.#sectionsIn(changedRecords);
    const affectedNames = Object.keys(this.sections).filter(
      (name) => editedNames.includes(name) || changedNames.includes(name),
    );
    return {
      newValues: this.valuesOf(affectedNames, contentsAfter),
      send: () => this.#sendEdit(edit, toReread),
    };
  }

  #valueIn(name: string, contents: RecordContents<Library>): unknown {
    const { field, records } = knownPart(this.sections[name]!, contents);
    return field.read(joinRecords(records, contents), 0);
  }

  async #readRecord(record: StoredRecord<Library>): Promise<TryResult> {
    const { library, handle } = this.device;
    const { changeCount: changeCountBefore, isMissing: wasMissing } = this.#tracker.stateOf(record);
    const bytes = await record.read(library, handle);
    if (!bytes) return TRY_AGAIN;
    // With the count from before the call, the record stays stale if the player has changed it during the call.
    const hasNewBytes = this.#tracker.noteRead(record, bytes, changeCountBefore);
    // The bytes of a missing record are new to the program, but the player hasn't changed them.
    const isPlayerChange = !wasMissing;
    if (hasNewBytes) this.onNewValues(this.#sectionsIn([record]), isPlayerChange);
    return DONE;
  }

  /** Resolves to true once the controller has stored the edit. */
  async #sendEdit(edit: Edit<Library>, toReread: readonly StoredRecord<Library>[]): Promise<boolean> {
    const pendingEdit = this.#tracker.addEdit(edit, toReread);
    // A new edit is also tried if the program was about to give up the older ones.
    this.#giveUpTime = Infinity;
    // If older edits are being sent at the moment, `#sendAll` goes on with this one.
    if (!this.#sending) {
      const isStoredAlready = !this.#tracker.nextToWrite;
      if (isStoredAlready) {
        // This is the only pending edit.
        this.#tracker.dropAllEdits();
        return true;
      }
      // Only called if there is something to write: `#sendAll` would otherwise clear `#sending` before it's set here.
      this.#sending = this.#sendAll();
    }
    const areAllSent = await this.#sending;
    return areAllSent && !pendingEdit.refusedRecords.size;
  }

  async settled(): Promise<void> {
    await this.#sending;
  }

  /** Sends all pending edits, also those that are added meanwhile. Resolves to false if that fails. */
  async #sendAll(): Promise<boolean> {
    try {
      // `#writeRecords` writes all there is. The loop is for edits that are added just after that.
      while (this.#tracker.nextToWrite) await this.runInSlot(() => this.#writeRecords());
      return true;
    } catch (error) {
      log.error('records not sent', error);
      return false;
    } finally {
      // By now, all edits are either stored or given up.
      this.#tracker.dropAllEdits();
      this.#sending = undefined;
    }
  }

  /** Writes all changed records. If the controller refuses one, it still gets those that don't depend on that record. */
  async #writeRecords(): Promise<void> {
    while (this.#tracker.nextToWrite) {
      const record = this.#tracker.nextToWrite;
      // After a refusal, the controller may accept no record at all any more. So the next ones get fewer attempts, and in
      // the end none.
      const retryPolicy = this.#giveUpTime === Infinity ? patientRetries : briefRetries;
      const hasTimeLeft = performance.now() < this.#giveUpTime;
      const isWrittenOrPostponed = hasTimeLeft && (await retry(() => this.#writeIfNext(record), retryPolicy));
      if (isWrittenOrPostponed) {
        this.#giveUpTime = Infinity;
      } else {
        log.warn('the controller does not take a record');
        this.#tracker.refuse(record);
        this.#giveUpTime = Math.min(this.#giveUpTime, performance.now() + TIME_AFTER_REFUSAL);
      }
    }
  }

  /**
   * Writes the record, after reading the stale ones that its new bytes depend on. Such a read, or a new edit, can make
   * another record the next to write. This one is then postponed, and the result is `DONE`, too.
   */
  #writeIfNext(record: StoredRecord<Library>): Promise<TryResult> {
    return this.#queue.run(async () => {
      while (record === this.#tracker.nextToWrite) {
        const staleRecord = this.#tracker.findStaleDependency(record);
        if (!staleRecord) return this.#write(record);
        const readResult = await this.#readRecord(staleRecord);
        if (readResult === TRY_AGAIN) return TRY_AGAIN;
      }
      return DONE;
    });
  }

  /**
   * Writes the record with all edits that are pending now. If it was missing and can be read now, it's only read:
   * `#writeRecords` then comes back to it, and applies the edits to its real bytes instead of assumed ones.
   */
  async #write(record: StoredRecord<Library>): Promise<TryResult> {
    const { isMissing } = this.#tracker.stateOf(record);
    if (isMissing && (await this.#readRecord(record)) === DONE) return DONE;
    const { library, handle } = this.device;
    const bytes = this.#tracker.beginWrite(record);
    const isAccepted = await record.write(library, handle, bytes);
    if (!isAccepted) return TRY_AGAIN;
    this.#tracker.acknowledge(record);
    return DONE;
  }
}
