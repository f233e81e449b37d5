import { expect } from 'vitest';
import { deepAssign, isPlainObject, type PlainObject } from '#common/plain-data.ts';
import type { ModelName } from '#common/models.ts';
import type { StickPosition } from '#common/records/gamepad.ts';
import type { ProfileSlot, Slot } from '#common/records/profile.ts';
import { findDevice, profileInSlot } from '#common/store/devices.ts';
import { buildDiff } from '#main/drivers/clipboard/profile-diff.ts';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { appStore } from '#main/store/app-store.ts';
import { currentControllerInput } from '#ui/core/input/latest-input.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { saveEdit } from '#ui/core/messages/save-edits.ts';
import { editedValue, type ProfileAddress, type ProfilePath } from '#ui/core/store/edits.ts';
import { store } from '#ui/core/store/store.ts';
import { valueAt } from '#ui/core/utils/plain-objects.ts';
import { toPlain } from '#ui/core/utils/to-plain.ts';
import { ask, passTime } from '../../bench/controllers/bench.fixture.ts';
import { slotNumbers, type Controller } from '../../bench/controllers/controller.ts';
import { deviceVariants } from '../../bench/controllers/devices.ts';
import { controllerById, controllers, plugIn, unplug } from '../../bench/controllers/ports.ts';
import type { ControllerStorage, StorageFactory } from './controller-storage.ts';
import { stall } from './in-process-page.ts';
import type { Random } from './random.ts';
import { profileWith } from './settings.ts';
import { activities } from './activities.ts';

/** How long to wait until every change has arrived, once the faults are gone. In milliseconds. */
const SETTLE_TIME = 6000;
/** How many steps there are between two checks, and between two times when the computer or a controller sleeps. */
const STEPS_PER_CHECK = 50;
const STEPS_PER_SLEEP = 70;
/** How long a player needs at least from a choice to loading the page again, in ms. */
const TIME_TO_RELOAD = 1000;
/** After this time, a controller has reported what its player has changed on it. In milliseconds. */
const REPORT_TIME = 20;
/** How long a player needs at least from an edit on the page to changing the same value on the controller, in ms. */
const TIME_TO_SWITCH_SIDES = 400;
/** How long a controller must sleep until the program expects that another program has changed it, in ms. */
const ABSENCE = 2500;
/** A value that is set back within this time, in ms, looks as if it had never been changed. */
const SET_BACK_TIME = 5000;

/** The value that the page shows at a path in a profile. */
const shownAt = (place: ProfileAddress, ...path: readonly string[]): unknown =>
  editedValue(place, path.join('.') as ProfilePath);

/** What goes wrong between the program and a controller from now on, or nothing. */
const randomFaults = (random: Random): object =>
  random.pick([
    {},
    {},
    { dropReplies: 1 + random.below(3) },
    { dropReplies: 0.2 },
    { delayMs: random.pick([30, 150, 250, 600]) },
    { duplicateReplies: true },
    { busyReplies: 1 + random.below(4) },
    { busyReplies: 2, delayMs: 250 },
    { busyReplies: 1, dropReplies: 2, duplicateReplies: true },
  ]);

/** Ends the faults of all controllers: a slow one also delays others that use the same native library. */
function clearFaults(): void {
  for (const { id } of controllers()) ask('POST /controllers/ID/faults', {}, { id });
}

const differingOffsets = (first: ArrayLike<number>, second: ArrayLike<number>): number[] =>
  [...Array(first.length).keys()].filter((offset) => first[offset] !== second[offset]);

/** The messages that the player has seen since the last check. */
const messages: unknown[] = [];
deviceEventEmitter.on('promptMsg', (message) => messages.push(message));

/** Where a value begins and ends in an image. */
type Range = readonly [begin: number, end: number];

/** A change that the player has made, on the page or on the controller. */
interface Change {
  slot: Slot;
  imageBefore: readonly number[];
  values: readonly Range[];
  isOnPage: boolean;
  time: number;
}

/** Uses one simulated controller at random, on the page and on the controller itself, and knows what it must store. */
export class RandomPlayer {
  changeCount = 0;
  /** The plugged-in controller, as the bench lists it. */
  #entry!: ReturnType<typeof plugIn>;
  #stickPosition: StickPosition = { x: 0, y: 0 };
  private readonly storage: ControllerStorage;
  /** What the controller must store by now. */
  readonly #expectedImages = new Map<Slot, number[]>();
  #openSlot: ProfileSlot = 1;
  /** The page that had opened the Shift layer was loaded again, so the program closes the layer. */
  #isShiftClosing = false;
  /** The activities that were begun on the page, each with the function that ends it. */
  readonly #runningActivities = new Map<unknown, () => void>();
  /** All changes since the last check. */
  #changes: Change[] = [];
  readonly #actions: readonly [weight: number, act: () => unknown][] = [
    [50, () => this.#editOnPage()],
    [30, () => this.#changeOnController()],
    [5, () => this.#slots.length > 1 && this.#switchSlot()],
    [4, () => this.#reset()],
    [10, () => this.#ask('faults', randomFaults(this.random))],
    [5, () => this.#moveStick()],
    [10, () => this.#toggleActivity()],
    [5, () => stall(this.random.pick([60, 250, 1000]))],
    [1, () => this.#replug()],
  ];

  constructor(
    private readonly random: Random,
    private readonly model: ModelName,
    createStorage: StorageFactory,
    /** A plain controller sends only the replies and reports that it must. */
    private readonly isPlain: boolean,
  ) {
    this.storage = createStorage(() => this.#entry.id);
  }

  /** Lets random players act until they have made this many changes together. */
  static async play(random: Random, players: readonly RandomPlayer[], changeCount: number): Promise<void> {
    const checkAll = async (): Promise<void> => {
      for (const player of players) await player.#check();
    };
    const countChanges = (): number => players.reduce((sum, player) => sum + player.changeCount, 0);
    for (const player of players) await player.#plugIn();
    for (let step = 1; countChanges() < changeCount; step++) {
      const player = random.pick(players);
      const weightedActions = player.#actions.flatMap(([weight, act]) =>
        Array<() => unknown>(weight).fill(act),
      );
      await random.pick(weightedActions)();
      await passTime(random.pick([0, 1, 5, 20, 50, 100, 300]));
      if (step % STEPS_PER_SLEEP === 0) await RandomPlayer.#sleepAndWake(random, players);
      if (step % STEPS_PER_CHECK) continue;
      if (random.boolean()) await RandomPlayer.#reloadPage(players);
      await checkAll();
    }
    await checkAll();
  }

  /** Loads the page again, which ends all activities that players had begun there. */
  static async #reloadPage(players: readonly RandomPlayer[]): Promise<void> {
    await passTime(TIME_TO_RELOAD);
    deviceEventEmitter.emit('pageLoaded');
    for (const player of players) {
      player.#runningActivities.clear();
      player.#isShiftClosing = player.#openSlot === 'Shift';
    }
  }

  /**
   * Lets the computer sleep: all controllers are back before the program can notice that they were gone. If one of them
   * is wireless, it may sleep alone behind its receiver instead.
   */
  static async #sleepAndWake(random: Random, players: readonly RandomPlayer[]): Promise<void> {
    const sleeper = random.pick(players);
    if (sleeper.#entry.mode === 'Wireless' && random.boolean()) await sleeper.#sleepAlone();
    else {
      ask('POST /sleep');
      for (const player of players) await player.#changeOnController();
    }
    // A sleeping controller can delay the others, so changes of any controller may have got lost.
    for (const player of players) await player.#acceptImages();
    messages.length = 0;
  }

  get #path(): string {
    return this.#entry.path;
  }

  #ask(request: string, body: object): void {
    ask(`POST /controllers/ID/${request}`, body as PlainObject, { id: this.#entry.id });
  }

  get #slots(): readonly ProfileSlot[] {
    return this.storage.slots.filter((slot) => slot !== 'Light');
  }

  get #controller(): Controller {
    return controllerById(this.#entry.id)!;
  }

  /** The slot that the controller itself uses. */
  get #activeSlot(): ProfileSlot {
    const { openSlot } = this.#controller;
    return openSlot === slotNumbers.Shift ? 'Shift' : (openSlot as ProfileSlot);
  }

  /** The profile in the main side's store. */
  #storedProfile(slot: Slot): PlainObject {
    return profileInSlot(findDevice(appStore.state.AppModel, this.#path), slot)!;
  }

  #openOnPage(): void {
    store.dispatch('setCurrentDeviceId', this.#path);
  }

  /** Changes a setting on the page, which saves only what differs from what it shows. */
  async #editOnPage(): Promise<void> {
    this.#openOnPage();
    const slot = this.random.pick(this.#slots);
    const { path, makeValue, isWhole } = this.random.pick(this.storage.settings);
    const value = makeValue(this.random);
    const place = { deviceId: this.#path, slot };
    const [section = ''] = path;
    if (shownAt(place, ...path) === undefined) return;
    const shown = { [section]: shownAt(place, section) };
    const wanted = deepAssign(structuredClone(toPlain(shown)), profileWith(path, value));
    const changed = buildDiff(shown, wanted);
    const edit = isWhole && Object.keys(changed).length ? profileWith(path, value) : changed;
    const before = this.#expectedImages.get(slot)!;
    const after = await this.storage.withChanges(slot, before, edit);
    if (!this.#noteChange(slot, before, after, true)) return;
    this.#expectedImages.set(slot, after);
    saveEdit(place, edit);
  }

  /** Moves the left stick, also of a controller that isn't open on the page. */
  #moveStick(): void {
    const position = (): number => this.random.pick([-1, 0, 1]);
    this.#stickPosition = { x: position(), y: position() };
    this.#ask('input', { ls: this.#stickPosition });
  }

  /** Changes a setting as the player can do it on the controller itself. */
  async #changeOnController(): Promise<void> {
    const slot = this.random.pick(this.storage.slotsToChange());
    const before = this.storage.readImage(slot);
    const after = await (slot === 'Light'
      ? this.#withRandomByte(before)
      : this.#withRandomSetting(slot, before));
    const values = this.#noteChange(slot, before, after, false);
    if (!values) return;
    this.#writeToController(slot, before, after);
    // An edit from the page that was just arriving may have replaced the change. So expect what is stored now.
    await passTime(1);
    const [stored, expected] = [this.storage.readImage(slot), [...this.#expectedImages.get(slot)!]];
    for (const [begin, end] of values) expected.splice(begin, end - begin, ...stored.slice(begin, end));
    this.#expectedImages.set(slot, expected);
  }

  #writeToController(slot: Slot, before: readonly number[], after: readonly number[]): void {
    const changed = differingOffsets(before, after);
    const [first = 0, last = 0] = [changed[0], changed.at(-1)];
    if (changed.length) this.storage.changeImage(slot, first, after.slice(first, last + 1));
  }

  #withRandomByte(image: readonly number[]): number[] {
    return image.with(this.random.below(image.length), this.random.below(256));
  }

  async #withRandomSetting(slot: Slot, image: readonly number[]): Promise<number[]> {
    const profile = await this.storage.toProfile(slot, image);
    const existingSettings = this.storage.settings.filter(
      (setting) => valueAt(profile, setting.path.join('.')) !== undefined,
    );
    const { path, makeValue } = this.random.pick(existingSettings);
    return this.storage.withChanges(slot, image, profileWith(path, makeValue(this.random)));
  }

  /**
   * Notes a change, and returns where the changed values lie in the image. Returns undefined if the player can't make
   * this change: nothing would change, or its result would depend on whether an earlier change has arrived already.
   */
  #noteChange(
    slot: Slot,
    before: readonly number[],
    after: readonly number[],
    isOnPage: boolean,
  ): readonly Range[] | undefined {
    const now = performance.now();
    const changed = differingOffsets(before, after);
    const values = this.#valuesAt(slot, changed);
    const notArrived = differingOffsets(this.storage.readImage(slot), this.#expectedImages.get(slot)!);

    const isInConflict = (earlier: Change, [begin, end]: Range): boolean => {
      const isInValue = (offset: number): boolean => offset >= begin && offset < end;
      const isSameValue = earlier.values.some((value) => value[0] === begin);
      const isSetBack = changed.some(
        (offset) => isInValue(offset) && earlier.imageBefore[offset] === after[offset],
      );
      const isOnOtherSide = earlier.isOnPage !== isOnPage;
      // The page may not show yet what was changed on the controller.
      const isTooSoon = isOnPage || now - earlier.time < TIME_TO_SWITCH_SIDES || notArrived.some(isInValue);
      return isSameValue && (isSetBack || (isOnOtherSide && isTooSoon));
    };

    const recentChanges = this.#changes.filter(
      (change) => change.slot === slot && now - change.time < SET_BACK_TIME,
    );
    const hasConflict = recentChanges.some((change) => values.some((value) => isInConflict(change, value)));
    if (!values.length || hasConflict) return undefined;
    this.#changes.push({ slot, imageBefore: before, values, isOnPage, time: now });
    this.changeCount++;
    return values;
  }

  /** The values of an image to which these offsets belong. */
  #valuesAt(slot: Slot, offsets: readonly number[]): Range[] {
    let valueStart = 0;
    return this.storage
      .valueLengths(slot)
      .map((length): Range => [valueStart, (valueStart += length)])
      .filter(([begin, end]) => offsets.some((offset) => offset >= begin && offset < end));
  }

  async #switchSlot(): Promise<void> {
    const profileIndex = this.random.pick(this.#slots);
    // Only the page can open the Shift layer.
    const isOnPage = profileIndex === 'Shift' || this.random.boolean();
    // A player doesn't switch on the controller before it has followed the page.
    const isControllerReady = this.#activeSlot === this.#openSlot;
    if (profileIndex === this.#openSlot || (!isOnPage && !isControllerReady)) return;
    this.#openSlot = profileIndex;
    this.changeCount++;
    if (isOnPage) rendererIpc.send('ProfileSlotRequest', { deviceId: this.#path, profileIndex });
    else this.#ask('change', { slot: String(profileIndex) });
    // No player switches again within this time.
    await passTime(10);
  }

  /** Begins an activity on the page, such as a calibration, or ends it if it's running. */
  #toggleActivity(): void {
    const begin = this.random.pick(activities);
    const end = this.#runningActivities.get(begin);
    if (!end) return void this.#runningActivities.set(begin, begin(this.#path, this.model, this.random));
    end();
    this.#runningActivities.delete(begin);
  }

  /**
   * Resets a part of the profile that the page shows. An image must have arrived completely before. Records needn't, as
   * the program reads them again for a reset.
   */
  async #reset(): Promise<void> {
    if (this.#controller.nativeMemory) await passTime(REPORT_TIME);
    else await this.#check();
    const type = this.random.pick(Object.keys(this.storage.resets));
    const openSlot = findDevice(appStore.state.AppModel, this.#path)!.currentProfileIndex;
    const { slot = openSlot, changes } = this.storage.resets[type]!;
    const profile = this.#storedProfile(slot);
    const isUnreported = (change: unknown, current: unknown): boolean =>
      isPlainObject(change) &&
      (!isPlainObject(current) ||
        Object.keys(change).some((name) => isUnreported(change[name], current[name])));
    // If the controller hasn't reported a value, the test can't know which of its bytes the reset leaves.
    if (isUnreported(changes(profile), profile)) return;
    const image = this.#expectedImages.get(slot)!;
    this.#expectedImages.set(slot, await this.storage.withChanges(slot, image, changes(profile), 'reset'));
    this.changeCount++;
    const result = rendererIpc.resetProfile({ deviceId: this.#path, slot: openSlot }, [type]);
    await passTime(this.random.pick([0, 300]));
    clearFaults();
    await passTime(SETTLE_TIME);
    expect(await result).toEqual({ success: true });
  }

  async #replug(): Promise<void> {
    if (this.random.boolean()) await this.#check();
    this.#runningActivities.clear();
    unplug(this.#entry.id);
    await passTime(this.random.pick([150, 500, 3000]));
    await this.#plugIn();
  }

  /** Lets the controller sleep while the player goes on using the page, and another program changes the controller. */
  async #sleepAlone(): Promise<void> {
    this.#ask('sleep', {});
    await passTime(ABSENCE);
    const actions = [
      () => this.#editOnPage(),
      () => this.#changeOnController(),
      () => this.#toggleActivity(),
      () => this.#switchSlot(),
    ];
    for (const act of this.random.listOf(5, () => this.random.pick(actions))) {
      await act();
      await passTime(this.random.pick([1, 50, 1000, 30_000]));
    }
    // Any input wakes the controller.
    this.#ask('input', {});
  }

  /** Ends all activities and faults, and waits until every change has arrived. */
  async #settle(): Promise<void> {
    for (const end of this.#runningActivities.values()) end();
    this.#runningActivities.clear();
    clearFaults();
    this.#openOnPage();
    await passTime(SETTLE_TIME);
  }

  /**
   * Accepts what the controller stores after it was away: changes since the last check may have got lost. All other
   * values must be as expected.
   */
  async #acceptImages(): Promise<void> {
    await this.#settle();
    for (const [slot, expected] of this.#expectedImages) {
      const stored = this.storage.readImage(slot);
      const changedValues = this.#changes
        .filter((change) => change.slot === slot)
        .flatMap(({ values }) => values);
      const wrong = differingOffsets(expected, stored).filter(
        (offset) => !changedValues.some(([begin, end]) => offset >= begin && offset < end),
      );
      expect({ slot, wrong }).toEqual({ slot, wrong: [] });
      this.#expectedImages.set(slot, stored);
    }
    this.#openSlot = this.#activeSlot;
  }

  async #plugIn(): Promise<void> {
    const { model, isPlain } = this;
    const { mode } = this.random.pick(deviceVariants.filter((variant) => variant.model === model));
    // Input reports would take most of the test's time. With 50 a second, the program can still tell equal controllers
    // apart.
    this.#entry = plugIn({ model, mode, reportRate: 50, isPlain });
    if (!this.#expectedImages.size)
      for (const slot of this.storage.slots) this.#expectedImages.set(slot, this.storage.readImage(slot));
    clearFaults();
    while (!findDevice(store.state.AppModel, this.#path)) {
      // The player already uses the controller while the program still reads it.
      await this.#changeOnController();
      await passTime(this.random.below(100));
    }
    await this.#acceptImages();
  }

  /**
   * The part of the stored values that the program can know. A plain controller with a native library reports only some
   * of them, so `shown` decides what is compared.
   */
  #reportedPart(stored: unknown, shown: unknown): unknown {
    if (shown === null) return null;
    const reportsAll = !this.isPlain || !this.#controller.nativeMemory;
    if (reportsAll || !isPlainObject(stored) || !isPlainObject(shown)) return stored;
    return Object.fromEntries(
      Object.keys(shown).map((name) => [name, this.#reportedPart(stored[name], shown[name])]),
    );
  }

  /** Expects that the controller, the main side's store and the page all have what the player has set. */
  async #check(): Promise<void> {
    await this.#settle();
    expect(messages.splice(0)).toEqual([]);
    expect(this.#controller.goingOn).toEqual(
      this.#openSlot === 'Shift' && !this.#isShiftClosing ? ['Shift'] : [],
    );
    if (this.#isShiftClosing) this.#openSlot = this.#activeSlot;
    this.#isShiftClosing = false;
    const { x, y } = currentControllerInput().ls;
    expect([Math.round(x), Math.round(y)]).toEqual([this.#stickPosition.x, this.#stickPosition.y]);
    for (const [slot, expected] of this.#expectedImages) {
      const stored = this.storage.readImage(slot);
      const wrong = differingOffsets(expected, stored).map(
        (offset) => `${offset}: ${stored[offset]} for ${expected[offset]}`,
      );
      expect({ slot, wrong }).toEqual({ slot, wrong: [] });
      const inStore = this.#storedProfile(slot);
      const profile = this.#reportedPart(await this.storage.toProfile(slot, stored), inStore) as PlainObject;
      expect(inStore).toEqual(profile);
      const place = { deviceId: this.#path, slot };
      const onPage = Object.keys(profile).map((section) => [
        section,
        toPlain(shownAt(place, section)) ?? null,
      ]);
      expect(Object.fromEntries(onPage)).toEqual(profile);
    }
    const { currentProfileIndex } = findDevice(appStore.state.AppModel, this.#path)!;
    expect([currentProfileIndex, this.#activeSlot]).toEqual([this.#openSlot, this.#openSlot]);
    this.#changes = [];
  }
}
