import { expect } from 'vitest';
import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { ModelName } from '#common/models.ts';
import type { StickPosition } from '#common/records/gamepad.ts';
import type { ProfileSlot, Slot } from '#common/records/profile.ts';
import { findDevice, profileOf } from '#common/store/devices.ts';
import { buildDiff } from '#main/drivers/clipboard/profile-diff.ts';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { appStore } from '#main/store/app-store.ts';
import { latestInput } from '#ui/core/input/latest-input.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { saveEdit } from '#ui/core/messages/save-edits.ts';
import { memberAt, type ProfilePlace, type ProfileWay } from '#ui/core/store/edits.ts';
import { store } from '#ui/core/store/store.ts';
import { valueAt } from '#ui/core/utils/plain-records.ts';
import { toPlain } from '#ui/core/utils/to-plain.ts';
import { ask, pass } from '../../bench/controllers/bench.fixture.ts';
import { slots as slotNumbers, type Controller } from '../../bench/controllers/controller.ts';
import { connectables } from '../../bench/controllers/devices.ts';
import { controllerOf, controllers, plugIn, unplug } from '../../bench/controllers/ports.ts';
import type { Keeping, KeepingOf } from './keeping.ts';
import { stall } from './nearby-page.ts';
import type { Random } from './random.ts';
import { placed } from './settings.ts';
import { undertakings } from './undertakings.ts';

/** By then, everything has arrived once the line is good again. In milliseconds. */
const CALM = 6000;
const CHECK_AFTER = 50;
const REST_AFTER = 70;
const BEFORE_LOADING = 1000;
/** By then, a controller has said that its player has set something there. */
const TELLING = 20;
/** Nobody turns from the page to the controller so soon to set the same value, or before the first has arrived. */
const TURN = 400;
/** So long a controller must be away for the program to expect that it was set elsewhere. */
const AWAY = 2500;
/** Set back so soon, a value would look as if it had never been set. */
const SET_BACK = 5000;

const shownAt = (place: ProfilePlace, ...way: readonly string[]): unknown =>
  memberAt(place, way.join('.') as ProfileWay);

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

/** A slow controller also keeps others of its library waiting. */
function mendLines(): void {
  for (const { id } of controllers()) ask('POST /controllers/ID/faults', {}, '', id);
}

const differences = (a: ArrayLike<number>, b: ArrayLike<number>): number[] =>
  [...Array(a.length).keys()].filter((at) => a[at] !== b[at]);

/** What the player was told since that was looked at. */
const told: unknown[] = [];
deviceEventEmitter.on('promptMsg', (message) => told.push(message));

/** Where a value begins and ends in an image. */
type Range = readonly [begin: number, end: number];

interface Change {
  slot: Slot;
  before: readonly number[];
  values: readonly Range[];
  isOnPage: boolean;
  at: number;
}

/** One controller that is used wildly from both sides, and what it should hold by then. */
export class WildPlay {
  changes = 0;
  #entry!: ReturnType<typeof plugIn>;
  #stick: StickPosition = { x: 0, y: 0 };
  private readonly keeping: Keeping;
  readonly #images = new Map<Slot, number[]>();
  #openSlot: ProfileSlot = 1;
  /** The page that opened the Shift layer has gone, so that closes by itself. */
  #isShiftClosing = false;
  /** How what was begun on the page ends there. */
  readonly #ends = new Map<unknown, () => void>();
  #sets: Change[] = [];
  readonly #actions: readonly [share: number, act: () => unknown][] = [
    [50, () => this.#edit()],
    [30, () => this.#setOnController()],
    [5, () => this.#slots.length > 1 && this.#switchSlot()],
    [4, () => this.#reset()],
    [10, () => this.#ask('faults', lineOf(this.random))],
    [5, () => this.#move()],
    [10, () => this.#undertake()],
    [5, () => stall(this.random.of([60, 250, 1000]))],
    [1, () => this.#replug()],
  ];

  constructor(
    private readonly random: Random,
    private readonly model: ModelName,
    keepingOf: KeepingOf,
    private readonly isPlain: boolean,
  ) {
    this.keeping = keepingOf(() => this.#entry.id);
  }

  /** Now with one of them and now with another, until all together have had so many changes. */
  static async play(random: Random, players: readonly WildPlay[], changes: number): Promise<void> {
    const checkAll = async (): Promise<void> => {
      for (const one of players) await one.#check();
    };
    for (const one of players) await one.#plugIn();
    for (let step = 1; players.reduce((sum, one) => sum + one.changes, 0) < changes; step++) {
      const one = random.of(players);
      const dice = one.#actions.flatMap(([share, act]) => Array<() => unknown>(share).fill(act));
      await random.of(dice)();
      await pass(random.of([0, 1, 5, 20, 50, 100, 300]));
      if (step % REST_AFTER === 0) await WildPlay.#rest(random, players);
      if (step % CHECK_AFTER) continue;
      if (random.isHeads()) await WildPlay.#loadPage(players);
      await checkAll();
    }
    await checkAll();
  }

  /** Anew, and all that players did there has gone. */
  static async #loadPage(players: readonly WildPlay[]): Promise<void> {
    // Nobody does that at once after the last choice.
    await pass(BEFORE_LOADING);
    deviceEventEmitter.emit('pageLoaded');
    for (const one of players) {
      one.#ends.clear();
      one.#isShiftClosing = one.#openSlot === 'Shift';
    }
  }

  /** The computer, and all are back before the program can miss them; or one of them, behind its receiver. */
  static async #rest(random: Random, players: readonly WildPlay[]): Promise<void> {
    const one = random.of(players);
    if (one.#entry.mode === 'Wireless' && random.isHeads()) await one.#sleep();
    else {
      ask('POST /sleep');
      for (const player of players) await player.#setOnController();
    }
    // One that sleeps can hold up others.
    for (const player of players) await player.#adopt();
    told.length = 0;
  }

  get #path(): string {
    return this.#entry.path;
  }

  #ask(request: string, body: object): void {
    ask(`POST /controllers/ID/${request}`, body as PlainRecord, '', this.#entry.id);
  }

  get #slots(): readonly ProfileSlot[] {
    return this.keeping.images.filter((slot) => slot !== 'Light');
  }

  get #controller(): Controller {
    return controllerOf(this.#entry.id)!;
  }

  get #standsAt(): ProfileSlot {
    const { activeSlot } = this.#controller;
    return activeSlot === slotNumbers.Shift ? 'Shift' : (activeSlot as ProfileSlot);
  }

  #shown(slot: Slot): PlainRecord {
    return profileOf(findDevice(appStore.state.AppModel, this.#path), slot)!;
  }

  #open(): void {
    store.dispatch('setCurrentDeviceId', this.#path);
  }

  /** On the page, which saves what differs from what it shows. */
  async #edit(): Promise<void> {
    this.#open();
    const slot = this.random.of(this.#slots);
    const { way, value: valueFor, isWhole } = this.random.of(this.keeping.settings);
    const value = valueFor(this.random);
    const place = { deviceId: this.#path, slot };
    const [section = ''] = way;
    if (shownAt(place, ...way) === undefined) return;
    const shown = { [section]: shownAt(place, section) };
    const changed = buildDiff(shown, deepAssign(structuredClone(toPlain(shown)), placed(way, value)));
    const edit = isWhole && Object.keys(changed).length ? placed(way, value) : changed;
    const before = this.#images.get(slot)!;
    const after = await this.keeping.withChanges(slot, before, edit);
    if (!this.#note(slot, before, after, true)) return;
    this.#images.set(slot, after);
    saveEdit(place, edit);
  }

  /** Also on a controller that is not open. */
  #move(): void {
    const way = (): number => this.random.of([-1, 0, 1]);
    this.#stick = { x: way(), y: way() };
    this.#ask('input', { ls: this.#stick });
  }

  async #setOnController(): Promise<void> {
    const slot = this.random.of(this.keeping.settable());
    const before = this.keeping.held(slot);
    const after = await (slot === 'Light'
      ? this.#withOtherByte(before)
      : this.#withOtherSetting(slot, before));
    const values = this.#note(slot, before, after, false);
    if (!values) return;
    this.#store(slot, before, after);
    // What was under way in that moment has come after it.
    await pass(1);
    const [held, expected] = [this.keeping.held(slot), [...this.#images.get(slot)!]];
    for (const [begin, end] of values) expected.splice(begin, end - begin, ...held.slice(begin, end));
    this.#images.set(slot, expected);
  }

  #store(slot: Slot, before: readonly number[], after: readonly number[]): void {
    const changed = differences(before, after);
    const [offset = 0, last = 0] = [changed[0], changed.at(-1)];
    if (changed.length) this.keeping.set(slot, offset, after.slice(offset, last + 1));
  }

  #withOtherByte(held: readonly number[]): number[] {
    return held.with(this.random.below(held.length), this.random.below(256));
  }

  async #withOtherSetting(slot: Slot, held: readonly number[]): Promise<number[]> {
    const profile = await this.keeping.profileIn(slot, held);
    const { way, value } = this.random.of(
      this.keeping.settings.filter((setting) => valueAt(profile, setting.way.join('.')) !== undefined),
    );
    return this.keeping.withChanges(slot, held, placed(way, value(this.random)));
  }

  /** The values that change, if that can be told from what was set lately. */
  #note(
    slot: Slot,
    before: readonly number[],
    after: readonly number[],
    isOnPage: boolean,
  ): readonly Range[] | undefined {
    const now = performance.now();
    const values = this.#valuesAt(slot, differences(before, after));
    const [held, expected] = [this.keeping.held(slot), this.#images.get(slot)!];
    const isClear = this.#sets.every(
      (set) =>
        set.slot !== slot ||
        now - set.at >= SET_BACK ||
        values.every(([begin, end]) => {
          const isSame = set.values.some((value) => value[0] === begin);
          const isSetBack = differences(before, after).some(
            (place) => place >= begin && place < end && set.before[place] === after[place],
          );
          const isTurned = set.isOnPage !== isOnPage;
          // The page may not show yet what was set on the controller.
          const isTooSoon =
            isOnPage ||
            now - set.at < TURN ||
            differences(held, expected).some((at) => at >= begin && at < end);
          return !isSame || !(isSetBack || (isTurned && isTooSoon));
        }),
    );
    if (!values.length || !isClear) return undefined;
    this.#sets.push({ slot, before, values, isOnPage, at: now });
    this.changes++;
    return values;
  }

  #valuesAt(slot: Slot, places: readonly number[]): Range[] {
    let end = 0;
    return this.keeping
      .parts(slot)
      .map((length): Range => [end, (end += length)])
      .filter(([begin, end]) => places.some((place) => place >= begin && place < end));
  }

  async #switchSlot(): Promise<void> {
    const profileIndex = this.random.of(this.#slots);
    // The Shift layer can only be opened there.
    const isOnPage = profileIndex === 'Shift' || this.random.isHeads();
    // Nobody turns to the controller before it has followed the page.
    if (profileIndex === this.#openSlot || (!isOnPage && this.#standsAt !== this.#openSlot)) return;
    this.#openSlot = profileIndex;
    this.changes++;
    if (isOnPage) rendererIpc.send('ProfileSlotRequest', { deviceId: this.#path, profileIndex });
    else this.#ask('change', { slot: String(profileIndex) });
    // Nor back so soon.
    await pass(10);
  }

  #undertake(): void {
    const undertaking = this.random.of(undertakings);
    const end = this.#ends.get(undertaking);
    if (!end) return void this.#ends.set(undertaking, undertaking(this.#path, this.model, this.random));
    end();
    this.#ends.delete(undertaking);
  }

  /** Sets back what is shown. All of an image must have come by then; records are read again first. */
  async #reset(): Promise<void> {
    if (this.#controller.native) await pass(TELLING);
    else await this.#check();
    const type = this.random.of(Object.keys(this.keeping.resets));
    const open = findDevice(appStore.state.AppModel, this.#path)!.currentProfileIndex;
    const { slot = open, changes } = this.keeping.resets[type]!;
    // Of what is not told, nobody knows which bytes stay.
    const shown = this.#shown(slot);
    const isUntold = (change: unknown, held: unknown): boolean =>
      isRecord(change) &&
      (!isRecord(held) || Object.keys(change).some((name) => isUntold(change[name], held[name])));
    if (isUntold(changes(shown), shown)) return;
    const image = this.#images.get(slot)!;
    this.#images.set(slot, await this.keeping.withChanges(slot, image, changes(shown), 'anew'));
    this.changes++;
    const answer = rendererIpc.resetProfile({ deviceId: this.#path, slot: open }, [type]);
    await pass(this.random.of([0, 300]));
    mendLines();
    await pass(CALM);
    expect(await answer).toEqual({ success: true });
  }

  async #replug(): Promise<void> {
    if (this.random.isHeads()) await this.#check();
    this.#ends.clear();
    unplug(this.#entry.id);
    await pass(this.random.of([150, 500, 3000]));
    await this.#plugIn();
  }

  /** The page goes on, and another program sets the controller. */
  async #sleep(): Promise<void> {
    this.#ask('sleep', {});
    await pass(AWAY);
    const actions = [
      () => this.#edit(),
      () => this.#setOnController(),
      () => this.#undertake(),
      () => this.#switchSlot(),
    ];
    for (const act of this.random.listOf(5, () => this.random.of(actions))) {
      await act();
      await pass(this.random.of([1, 50, 1000, 30_000]));
    }
    this.#ask('input', {});
  }

  /** What was begun on the page ends, and what was set arrives. */
  async #calmDown(): Promise<void> {
    for (const end of this.#ends.values()) end();
    this.#ends.clear();
    mendLines();
    this.#open();
    await pass(CALM);
  }

  /** It was away, so the last that was set may not have arrived. All else must be as it was. */
  async #adopt(): Promise<void> {
    await this.#calmDown();
    for (const [slot, expected] of this.#images) {
      const held = this.keeping.held(slot);
      const sets = this.#sets.filter((set) => set.slot === slot).flatMap(({ values }) => values);
      const wrong = differences(expected, held).filter(
        (at) => !sets.some(([begin, end]) => at >= begin && at < end),
      );
      expect({ slot, wrong }).toEqual({ slot, wrong: [] });
      this.#images.set(slot, held);
    }
    this.#openSlot = this.#standsAt;
  }

  async #plugIn(): Promise<void> {
    const { model, isPlain } = this;
    const { mode } = this.random.of(connectables.filter((one) => one.model === model));
    // Few input reports, which would take most of the time, but enough to tell several alike apart.
    this.#entry = plugIn({ model, mode, reportRate: 50, isPlain });
    if (!this.#images.size)
      for (const slot of this.keeping.images) this.#images.set(slot, this.keeping.held(slot));
    mendLines();
    while (!findDevice(store.state.AppModel, this.#path)) {
      // Nobody waits until it is read.
      await this.#setOnController();
      await pass(this.random.below(100));
    }
    await this.#adopt();
  }

  /** A plain one of the native library gives only a part of what it holds. */
  #told(held: unknown, shown: unknown): unknown {
    if (shown === null) return null;
    if (!this.isPlain || !this.#controller.native || !isRecord(held) || !isRecord(shown)) return held;
    return Object.fromEntries(Object.keys(shown).map((name) => [name, this.#told(held[name], shown[name])]));
  }

  /** Compares what was set, what the controller holds, and what the store and the page show. */
  async #check(): Promise<void> {
    await this.#calmDown();
    expect(told.splice(0)).toEqual([]);
    expect(this.#controller.goingOn).toEqual(
      this.#openSlot === 'Shift' && !this.#isShiftClosing ? ['Shift'] : [],
    );
    if (this.#isShiftClosing) this.#openSlot = this.#standsAt;
    this.#isShiftClosing = false;
    const { x, y } = latestInput().ls;
    expect([Math.round(x), Math.round(y)]).toEqual([this.#stick.x, this.#stick.y]);
    for (const [slot, expected] of this.#images) {
      const held = this.keeping.held(slot);
      const wrong = differences(expected, held).map((at) => `${at}: ${held[at]} for ${expected[at]}`);
      expect({ slot, wrong }).toEqual({ slot, wrong: [] });
      const shown = this.#shown(slot);
      const profile = this.#told(await this.keeping.profileIn(slot, held), shown) as PlainRecord;
      expect(shown).toEqual(profile);
      const place = { deviceId: this.#path, slot };
      const onPage = Object.keys(profile).map((section) => [
        section,
        toPlain(shownAt(place, section)) ?? null,
      ]);
      expect(Object.fromEntries(onPage)).toEqual(profile);
    }
    const { currentProfileIndex } = findDevice(appStore.state.AppModel, this.#path)!;
    expect([currentProfileIndex, this.#standsAt]).toEqual([this.#openSlot, this.#openSlot]);
    this.#sets = [];
  }
}
