import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import { buildDiff } from '../drivers/clipboard/profile-diff.ts';
import { overwritingSteps } from '../drivers/encoding/overwriting-steps.ts';
import type { Extent, PreparedChange } from '../drivers/profile-storage.ts';
import { log } from '../support/log.ts';
import { Turns } from '../support/turns.ts';
import type { NativeDevice } from './connections.ts';
import {
  applyEdit,
  hasSameBytes,
  imageOf,
  knownPart,
  type Edit,
  type RecordContents,
  type Sections,
} from './edits.ts';
import { SLOWEST_ANSWER } from './library/call-queue.ts';
import { RecordTracker } from './record-tracker.ts';
import { forReading, forWriting, retry } from './retry.ts';
import { availablePart, type StoredRecord } from './stored-records.ts';

/** Runs a task whose calls read or write the records of one slot, after it has selected that slot. */
export type RunInSlot = <Result>(task: () => Promise<Result>) => Promise<Result>;

/** Whether a value has every member that the changes set, at any depth and with any value. */
const hasMembersOf = (value: unknown, changes: unknown): boolean =>
  !isRecord(changes) ||
  Object.entries(changes).every(
    ([name, change]) => isRecord(value) && name in value && hasMembersOf(value[name], change),
  );

/** Reads and edits the records of one slot, and remembers what the controller stores in them. */
export class SlotRecords<Library> {
  readonly #tracker: RecordTracker<Library>;
  /** Reading or writing one record can take several calls, and no other record's may come between them. */
  readonly #turns = new Turns();
  #sending: Promise<boolean> | undefined;

  constructor(
    private readonly device: NativeDevice<Library>,
    private readonly sections: Sections<Library>,
    private readonly runInSlot: RunInSlot = (task) => task(),
    /**
     * Called with the names of sections whose values turn out to be new. `isPlayerChange` is true if the player has
     * changed them on the controller, and false if the controller has only now returned their record.
     */
    private readonly onNewValues: (names: string[], isPlayerChange: boolean) => void = () => undefined,
  ) {
    this.#tracker = new RecordTracker(sections);
  }

  /**
   * Returns the values of sections, as they will be once all pending edits have arrived. Only reads records that
   * aren't known or may be stale. Rejects if the controller doesn't return a record that it can't lack.
   */
  async read(names = Object.keys(this.sections)): Promise<PlainRecord> {
    // One task for each section, so that other slots can be read in between.
    for (const name of names)
      await this.runInSlot(async () => {
        for (const record of this.sections[name]!.records) await this.#ensureRead(record);
      });
    return this.valuesOf(names);
  }

  async #ensureRead(record: StoredRecord<Library>): Promise<void> {
    const { bytes, isMissing } = this.#tracker.stateOf(record);
    if (isMissing) return;
    const isOptional = Object.values(this.sections).some(({ optional }) => optional?.includes(record));
    const canBeMissing = isOptional && !bytes;
    // `readMissing` asks again later, so a controller that doesn't answer isn't waited for here.
    const policy = canBeMissing ? { ...forReading, timeLimit: SLOWEST_ANSWER } : forReading;
    const readIfStale = async () => this.#tracker.isUpToDate(record) || this.#readRecord(record);
    if (await retry(() => this.#turns.take(readIfStale), policy)) return;
    if (!canBeMissing) throw new Error('The controller does not give a record');
    this.#tracker.markMissing(record);
  }

  /** Asks once more for each record that the controller didn't return. Resolves to true if none is missing any more. */
  async readMissing(): Promise<boolean> {
    for (const record of this.#tracker.missing)
      await this.runInSlot(() => this.#turns.take(() => this.#readRecord(record)));
    return !this.#tracker.missing.length;
  }

  /**
   * The values of sections. A section is null if the controller was asked for its records and returned too few of
   * them, and left out if it hasn't been asked for all of them.
   */
  valuesOf(names: readonly string[], contents: RecordContents<Library> = this.#tracker.target): PlainRecord {
    const valueOf = (name: string): unknown => {
      if (this.#isKnown(name, contents)) return this.#valueIn(name, contents);
      return this.sections[name]!.records.every(this.#tracker.wasRequested) ? null : undefined;
    };
    const values = names.map((name) => [name, valueOf(name)] as const);
    return Object.fromEntries(values.filter(([, value]) => value !== undefined));
  }

  /** Whether the contents are enough for at least a part of the section. */
  #isKnown = (name: string, contents: RecordContents<Library>): boolean =>
    availablePart(this.sections[name]!, (record) => contents.has(record)) !== undefined;

  /** The player may have changed these sections on the controller. */
  markStale(names: readonly string[]): void {
    for (const name of names)
      for (const record of this.sections[name]!.records) this.#tracker.markStale(record);
  }

  /**
   * Prepares new values for sections. Throws if the controller can't store them, before anything is sent. What the
   * changes leave open stays as it is on the controller, so a section whose other values are unknown is left out.
   * Sections can share a record, so `held` can have more of them than `changes`.
   */
  prepare(changes: PlainRecord, extent: Extent = 'new'): PreparedChange {
    const changedRecords = Object.keys(changes).flatMap((name) => this.sections[name]!.records);
    if (!changedRecords.every(this.#tracker.wasRequested)) throw new Error('Not all has been read');
    const blank = this.#blankContentsFor(changes, changedRecords);
    const contents = new Map([...blank, ...this.#tracker.target]);
    const names = Object.keys(changes).filter((name) => this.#isKnown(name, contents));
    if (!names.length) return { held: {}, isWhole: false, send: async () => false };
    const sectionChanges = names.map((name) => {
      const [held, change] = [this.#valueIn(name, contents), changes[name]];
      return [name, isRecord(held) && extent === 'new' ? buildDiff(held, change as PlainRecord) : change];
    });
    const changesBySection = Object.fromEntries(sectionChanges) as PlainRecord;
    const edit = {
      changes: extent === 'reset' ? overwritingSteps(changesBySection) : [changesBySection],
      blank,
    };
    const prepared = this.#prepareEdit(edit, names, extent === 'new' ? [] : this.#staleRecordsOf(names));
    return { ...prepared, isWhole: hasMembersOf(prepared.held, changes) };
  }

  /**
   * Returns zeros for each missing record that the changes set completely: such a record can be written without
   * having been read. To find these records, the changes are applied to zeros and to other bytes. If all values that
   * result from the zeros then change nothing in the others, no value of the record depends on its old bytes.
   */
  #blankContentsFor(
    changes: PlainRecord,
    changedRecords: readonly StoredRecord<Library>[],
  ): RecordContents<Library> {
    const { target } = this.#tracker;
    const missing = changedRecords.filter(
      (record) => this.#tracker.stateOf(record).isMissing && !target.has(record),
    );
    if (!missing.length) return new Map();
    const editedFrom = (oldByte: number): RecordContents<Library> => {
      const blank = new Map(missing.map((record) => [record, new Uint8Array(record.size).fill(oldByte)]));
      return applyEdit({ changes: [changes], blank }, target, this.sections);
    };
    const editedFromZeros = editedFrom(0);
    // A missing record can also belong to sections that the changes don't name.
    const usesMissing = (name: string): boolean =>
      this.sections[name]!.records.some((record) => missing.includes(record)) &&
      this.#isKnown(name, editedFromZeros);
    const allValues = this.valuesOf(Object.keys(this.sections).filter(usesMissing), editedFromZeros);
    const edited = [1, 255].map(editedFrom);
    const withAllValues = edited.map((contents) =>
      applyEdit({ changes: [allValues] }, contents, this.sections),
    );
    const isSetCompletely = (record: StoredRecord<Library>): boolean =>
      edited.every((contents, index) =>
        hasSameBytes(contents.get(record)!, withAllValues[index]!.get(record)),
      );
    const complete = missing.filter(isSetCompletely);
    return new Map(complete.map((record) => [record, new Uint8Array(record.size)]));
  }

  /**
   * Prepares to replace sections by those of another slot, including bytes that no page shows. Throws if either slot
   * has not been read.
   */
  prepareCopy(names: readonly string[], from: SlotRecords<Library>): PreparedChange {
    const records = names.flatMap((name) => this.sections[name]!.records);
    if (!records.every((record) => this.#tracker.wasRequested(record) && from.#tracker.wasRequested(record)))
      throw new Error('Not all has been read');
    const contents = new Map([...from.#tracker.target].filter(([record]) => records.includes(record)));
    const prepared = this.#prepareEdit({ contents }, names, this.#staleRecordsOf(names));
    return { ...prepared, isWhole: records.every((record) => contents.has(record)) };
  }

  #staleRecordsOf = (names: readonly string[]): StoredRecord<Library>[] =>
    names.flatMap((name) => this.sections[name]!.records).filter(this.#tracker.isStale);

  #prepareEdit(
    edit: Edit<Library>,
    names: readonly string[],
    toReread: StoredRecord<Library>[],
  ): Omit<PreparedChange, 'isWhole'> {
    const before = this.#tracker.target;
    const after = applyEdit(edit, before, this.sections);
    const isChanged = (record: StoredRecord<Library>): boolean => {
      const bytes = after.get(record);
      return bytes !== undefined && !hasSameBytes(bytes, before.get(record));
    };
    const affected = Object.keys(this.sections).filter(
      (name) => names.includes(name) || this.sections[name]!.records.some(isChanged),
    );
    return { held: this.valuesOf(affected, after), send: () => this.#sendEdit(edit, toReread) };
  }

  #valueIn(name: string, contents: RecordContents<Library>): unknown {
    const { field, records } = knownPart(this.sections[name]!, contents);
    return field.read(imageOf(records, contents), 0);
  }

  /** Resolves to null if the controller doesn't return the record. */
  async #readRecord(record: StoredRecord<Library>): Promise<true | null> {
    const { library, handle } = this.device;
    const { changeCount, isMissing } = this.#tracker.stateOf(record);
    const bytes = await record.read(library, handle);
    if (!bytes) return null;
    const usesRecord = (name: string): boolean => this.sections[name]!.records.includes(record);
    if (this.#tracker.noteRead(record, bytes, changeCount))
      this.onNewValues(Object.keys(this.sections).filter(usesRecord), !isMissing);
    return true;
  }

  /** Resolves to true once all records of the edit have arrived. */
  async #sendEdit(edit: Edit<Library>, toReread: readonly StoredRecord<Library>[]): Promise<boolean> {
    const pending = this.#tracker.addEdit(edit, toReread);
    if (this.#sending || this.#tracker.nextToWrite)
      return (await (this.#sending ??= this.#sendAll())) && !pending.isRefused;
    this.#tracker.dropPending();
    return true;
  }

  /** Resolves when no edit is pending any more. */
  async settled(): Promise<void> {
    await this.#sending;
  }

  async #sendAll(): Promise<boolean> {
    try {
      while (this.#tracker.nextToWrite) await this.runInSlot(() => this.#writeRecords());
      return true;
    } catch (error) {
      log.error('records not sent', error);
      return false;
    } finally {
      this.#tracker.dropPending();
      this.#sending = undefined;
    }
  }

  async #writeRecords(): Promise<void> {
    let policy = forWriting;
    for (let record = this.#tracker.nextToWrite; record; record = this.#tracker.nextToWrite) {
      if (await retry(() => this.#writeNext(), policy)) continue;
      log.warn('the controller does not take a record');
      this.#tracker.refuse(record);
      // The controller may accept no record at all any more, so the others get fewer attempts.
      policy = forReading;
    }
  }

  /** Resolves to null if the controller doesn't return or accept a record. */
  #writeNext(): Promise<true | null> {
    return this.#turns.take(async () => {
      // All stale records are read first: old and new ones together would make values that nobody has set.
      for (let [stale] = this.#tracker.toReadBeforeNext; stale; [stale] = this.#tracker.toReadBeforeNext)
        if (!(await this.#readRecord(stale))) return null;
      const record = this.#tracker.nextToWrite;
      if (!record) return true;
      // The controller may return a missing record by now. Reading it keeps what the player has set there meanwhile.
      if (this.#tracker.stateOf(record).isMissing && (await this.#readRecord(record))) return true;
      const { library, handle } = this.device;
      if (!(await record.write(library, handle, this.#tracker.beginWrite(record)))) return null;
      this.#tracker.acknowledge(record);
      return true;
    });
  }
}
