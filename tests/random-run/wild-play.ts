import { expect } from 'vitest';
import { deepAssign, type PlainRecord } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { findDevice, profileOf } from '#common/store/devices.ts';
import { buildDiff } from '#main/drivers/clipboard/profile-diff.ts';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { resolverOf, type RawHidFamily } from '#main/hid/families/family.ts';
import type { ImageSlot } from '#main/hid/protocol/protocol.ts';
import { appStore } from '#main/store/app-store.ts';
import { ask, image, pass } from '../../bench/controllers/bench.fixture.ts';
import { controllers, plugIn, unplug } from '../../bench/controllers/index.ts';
import type { Random } from './random.ts';
import { placed, settings } from './settings.ts';

const SLOTS: readonly ProfileSlot[] = [1, 2, 3, 4, 'Shift'];
/** By then, everything has arrived once the line is good again. In milliseconds. */
const CALM = 6000;
const CHECK_AFTER = 50;
/** Nobody sets a value back so soon, on the other side. It would look as if nothing had been set. */
const SET_BACK = 5000;

const lineOf = (random: Random): object =>
  random.of([
    {},
    {},
    { dropReplies: 1 + random.below(3) },
    { dropReplies: 0.2 },
    { delayMs: random.of([30, 150, 250, 600]) },
    { duplicateReplies: true },
    { busyReplies: 1 + random.below(4) },
    { busyReplies: 2, delayMs: 250 },
    { busyReplies: 1, dropReplies: 2, duplicateReplies: true },
  ]);

const differences = (a: ArrayLike<number>, b: ArrayLike<number>): number[] =>
  [...Array(a.length).keys()].filter((at) => a[at] !== b[at]);

/** One controller that is used wildly from both sides, and what it should hold by then. */
export class WildPlay {
  changes = 0;
  readonly #images = new Map<ImageSlot, number[]>();
  #openSlot: ProfileSlot = 1;
  #sets: { slot: ImageSlot; before: readonly number[]; at: number }[] = [];
  readonly #actions: readonly [share: number, act: () => unknown][] = [
    [50, () => this.#edit()],
    [30, () => this.#setOnController()],
    [5, () => this.#switchSlot()],
    [2, () => this.#reset()],
    [10, () => ask('POST /controllers/ID/faults', lineOf(this.random) as PlainRecord)],
    [1, () => this.#replug()],
  ];

  constructor(
    private readonly random: Random,
    private readonly model: string,
    private readonly family: RawHidFamily,
  ) {}

  async play(changes: number): Promise<void> {
    await this.#plugIn();
    const dice = this.#actions.flatMap(([share, act]) => Array<() => unknown>(share).fill(act));
    for (let step = 1; this.changes < changes; step++) {
      await this.random.of(dice)();
      await pass(this.random.of([0, 1, 5, 20, 50, 100, 300]));
      if (step % CHECK_AFTER === 0) await this.#check();
    }
    await this.#check();
  }

  get #path(): string {
    return controllers()[0]!.path;
  }

  #shown(slot: ImageSlot): PlainRecord {
    return profileOf(findDevice(appStore.state.AppModel, this.#path), slot)!;
  }

  /** As a page saves a setting: with its whole section, and a moment after it has read it. */
  async #edit(): Promise<void> {
    const slot = this.random.of(SLOTS);
    const { way, value: valueFor, isWhole } = this.random.of(settings);
    const value = valueFor(this.random);
    const shown = this.#shown(slot);
    const [section = ''] = way;
    const properties = deepAssign(structuredClone({ [section]: shown[section] }), placed(way, value));
    const changed = buildDiff(structuredClone(shown), properties);
    await pass(this.random.of([0, 0, 2, 10]));

    const edit = isWhole && Object.keys(changed).length ? placed(way, value) : changed;
    const before = this.#images.get(slot)!;
    const after = this.#withSetting(slot, before, edit);
    if (!this.#isNew(slot, before, after)) return;
    this.#images.set(slot, after);
    deviceEventEmitter.emitDevice('reqSetProfileByProperty', this.#path, {
      deviceId: this.#path,
      profileIndex: slot,
      properties,
    });
  }

  #withSetting(slot: ImageSlot, held: readonly number[], edit: PlainRecord): number[] {
    const { fromBytes, fromModel } = resolverOf(this.family, slot);
    return fromModel(deepAssign(fromBytes(held), edit), held);
  }

  async #setOnController(): Promise<void> {
    const slot = this.random.of<ImageSlot>([...SLOTS, 'Light']);
    const before = [...image(String(slot))];
    const after = slot === 'Light' ? this.#withOtherByte(before) : this.#withOtherSetting(slot, before);
    if (!this.#isNew(slot, before, after)) return;
    const changed = differences(before, after);
    const [from, last] = [changed[0]!, changed.at(-1)!];
    const bytes = Buffer.from(after.slice(from, last + 1)).toString('hex');
    ask('POST /controllers/ID/change', { slot: String(slot), offset: from, bytes });
    // What was under way in that moment has come after it.
    await pass(1);
    this.#takeValues(slot, changed);
  }

  #withOtherByte(held: readonly number[]): number[] {
    return held.with(this.random.below(held.length), this.random.below(256));
  }

  #withOtherSetting(slot: ImageSlot, held: readonly number[]): number[] {
    const { way, value } = this.random.of(settings);
    return this.#withSetting(slot, held, placed(way, value(this.random)));
  }

  /** Notes the change if it is one. */
  #isNew(slot: ImageSlot, before: readonly number[], after: readonly number[]): boolean {
    const places = differences(before, after);
    this.#sets = this.#sets.filter(({ at }) => performance.now() - at < SET_BACK);
    const isSetBack = this.#sets.some(
      (set) => set.slot === slot && places.some((place) => set.before[place] === after[place]),
    );
    if (!places.length || isSetBack) return false;
    this.#sets.push({ slot, before, at: performance.now() });
    this.changes++;
    return true;
  }

  /** Where the player has set a value on the controller, that counts. */
  #takeValues(slot: ImageSlot, places: readonly number[]): void {
    const [held, expected] = [image(String(slot)), [...this.#images.get(slot)!]];
    let begin = 0;
    for (const length of resolverOf(this.family, slot).parts) {
      const end = begin + length;
      if (places.some((place) => place >= begin && place < end))
        expected.splice(begin, length, ...held.subarray(begin, end));
      begin = end;
    }
    this.#images.set(slot, expected);
  }

  async #switchSlot(): Promise<void> {
    const profileIndex = this.random.of([1, 2, 3, 4] as const);
    this.#openSlot = profileIndex;
    this.changes++;
    if (this.random.isHeads())
      return deviceEventEmitter.emitDevice('reqSwitchProfile', this.#path, {
        deviceId: this.#path,
        profileIndex,
      });
    ask('POST /controllers/ID/change', { slot: String(profileIndex) });
    await pass(1);
  }

  /** Sets back what is shown, so nothing may be on its way. */
  async #reset(): Promise<void> {
    await this.#check();
    const slot = findDevice(appStore.state.AppModel, this.#path)!.currentProfileIndex;
    const type = this.random.of(Object.keys(this.family.resets));
    const changes = this.family.resets[type]!(this.#shown(slot) as never);
    this.#images.set(slot, this.#withSetting(slot, this.#images.get(slot)!, changes));
    this.changes++;
    const [reset] = deviceEventEmitter.resetListeners(this.#path);
    const answer = reset!({ deviceId: this.#path, type });
    await pass(CALM);
    expect(await answer).toEqual({ success: true });
  }

  async #replug(): Promise<void> {
    if (this.random.isHeads()) await this.#check();
    unplug(controllers()[0]!.id);
    await pass(this.random.of([150, 500, 3000]));
    await this.#plugIn();
  }

  async #plugIn(): Promise<void> {
    // Few input reports, which would take most of the time.
    plugIn({ model: this.model, reportRate: 5 });
    ask('POST /controllers/ID/faults', {});
    while (!findDevice(appStore.state.AppModel, this.#path)) await pass(100);
    for (const slot of [...SLOTS, 'Light'] as const) this.#images.set(slot, [...image(String(slot))]);
    this.#openSlot = findDevice(appStore.state.AppModel, this.#path)!.currentProfileIndex;
  }

  /** Compares what was set, what the store shows and what the controller holds. */
  async #check(): Promise<void> {
    ask('POST /controllers/ID/faults', {});
    await pass(CALM);
    for (const [slot, expected] of this.#images) {
      const held = [...image(String(slot))];
      const wrong = differences(expected, held).map((at) => `${at}: ${held[at]} for ${expected[at]}`);
      expect({ slot, wrong }).toEqual({ slot, wrong: [] });
      expect(this.#shown(slot)).toEqual(resolverOf(this.family, slot).fromBytes(held));
    }
    expect(findDevice(appStore.state.AppModel, this.#path)!.currentProfileIndex).toBe(this.#openSlot);
  }
}
