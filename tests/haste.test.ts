import type { CDPSession } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import type { ModelName } from '#common/models.ts';
import { isPlainObject } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { pagesOf, type PageName } from '#ui/core/tables/pages.ts';
import { controllersOf, devices, waitForDevices } from './support/controllers.ts';
import { DataFolder, expectNoErrors, startProgram, type Program } from './support/program.ts';
import { Random } from './random-run/random.ts';

/** `npm run endurance` sets both: the seed of all random choices, and how many changes to make. */
const { SEED = '1', CHANGES } = process.env;
/** How many random steps each test takes. */
const stepCount = CHANGES ? Number(CHANGES) / 50 : 30;
const models = ['V6', 'Z9CE', 'H5ProCE', 'W4_8K', 'Z9Pro', 'Z8MPro', 'Z8M2', 'P6S', 'Z9XS'] as const;
const plainModels = ['V6', 'W4_8K', 'Z8M2', 'P6S'] as const;

/** Keys of the controller to press. Those that come several times here are pressed more often. */
const CONTROLLER_KEYS = 'CRO CRO CRO CRO CIR CIR Up Under Under Under Left Right Right L1 R1 TRI SQU'.split(
  ' ',
);
const KEYBOARD_KEYS = 'Enter Escape Tab ArrowLeft ArrowUp Backspace 7 a'.split(' ');
/** After this time, every change has arrived. In milliseconds. */
const SETTLE_TIME = 2500;
/** How long a key is held so that the program takes it for a long press, in ms. */
const HOLD_TIME = 1200;
/** How many steps there are between two checks. */
const STEPS_PER_CHECK = CHANGES ? 20 : stepCount;
/** If the page crashes again within this time, in ms, the program ends. */
const MIN_TIME_BETWEEN_CRASHES = 12_000;
/** How many of the last steps a failed test prints. */
const PRINTED_STEPS = 60;

/**
 * The pages that may have an activity running on the controller, by the name of that activity. Others, such as
 * calibrations, only run while a dialog is open.
 */
const pagesWithActivity: Readonly<Record<string, RegExp>> = {
  vibration: /motors|buttonTest/,
  preview: /rgb/,
};

/** The profiles of a device, by slot. They contain everything that a player can set. */
const profilesOf = (device: DeviceRecord): object =>
  Object.fromEntries(Object.entries(device).filter(([name]) => /^profile(\d|Shift|Light)$/.test(name)));

/**
 * Replaces values of `shown` by null where `reread` has null. A plain controller with a native library doesn't report
 * all of its values, so the page forgets what the player has set there when it reads the controller again.
 */
function withoutUnreported(shown: unknown, reread: unknown): unknown {
  if (reread === null) return null;
  if (!isPlainObject(shown) || !isPlainObject(reread)) return shown;
  return Object.fromEntries(
    Object.entries(shown).map(([name, value]) => [name, withoutUnreported(value, reread[name])]),
  );
}

/** Whether the program has read all slots of the device. */
const isRead = (device?: DeviceRecord): boolean =>
  !!device && !Object.values(device.profileLoadingState ?? {}).includes(true);

/** Uses the window and the controller at random, without waiting for the program. The PC is slow at times. */
class HastyPlayer {
  readonly #window: Program['window'];
  readonly #bench: ReturnType<typeof controllersOf>;
  readonly #steps: string[] = [];
  #session: CDPSession | undefined;
  #id = '';
  #slots: string[] = [];
  #crashedAt = -Infinity;
  readonly #actions: readonly (readonly [weight: number, act: () => Promise<unknown>])[] = [
    [40, () => this.#pressKeys()],
    [4, () => this.#holdKey()],
    [30, () => this.#click()],
    [20, () => this.#drag()],
    [5, () => this.#typeKey()],
    [8, () => this.#switchSlot()],
    [4, () => this.#slowDown(this.random.pick([1, 1, 4, 10]))],
    [4, () => this.#visitRandomPage()],
    [2, () => this.#crashPage()],
    [2, () => this.#sleepAndWake()],
  ];

  constructor(
    private readonly program: Program,
    private readonly random: Random,
    private readonly model: ModelName,
    private readonly mode: 'Wired' | 'Wireless',
    private readonly isPlain: boolean,
  ) {
    this.#window = program.window;
    this.#bench = controllersOf(program);
  }

  async play(): Promise<void> {
    onTestFinished(() => this.#printSteps());
    const weightedActions = this.#actions.flatMap(([weight, act]) => Array<typeof act>(weight).fill(act));
    await this.#plugIn();
    for (let step = 1; step <= stepCount; step++) {
      // Even a short run crashes the page and sleeps at least once.
      if (step === stepCount / 2) await this.#crashPage();
      else if (step === stepCount / 3) await this.#sleepAndWake();
      else await this.random.pick(weightedActions)();
      await this.#window.waitForTimeout(this.random.pick([0, 20, 100, 200, 400]));
      if (step % STEPS_PER_CHECK === 0) await this.#check();
    }
  }

  /**
   * Prints the last steps and how to repeat them, which helps if the test has failed. The same steps can still lead
   * elsewhere, as they may take another time.
   */
  async #printSteps(): Promise<void> {
    const only = `a ${this.isPlain ? 'plain ' : ''}${this.model} holds`;
    const repeatCommand = `npm run endurance -- --seed ${SEED} --changes ${stepCount * 50} --only "${only}"`;
    const shown = await this.#window.locator('body').ariaSnapshot();
    console.log([...this.#steps.slice(-PRINTED_STEPS), shown, `Again: ${repeatCommand}`].join('\n'));
  }

  #noteStep(step: string): void {
    this.#steps.push(`${this.#window.url().split('#')[1]} ${step}`);
  }

  async #plugIn(): Promise<DeviceRecord> {
    const { model, mode, isPlain } = this;
    this.#id = (await this.#bench.plugIn(model, { mode, isPlain })).id;
    await this.#waitUntilRead();
    await this.#window.waitForURL(/profileInfo/);
    const [device] = (await devices(this.program)) as [DeviceRecord];
    this.#slots = Object.entries(profilesOf(device)).flatMap(([name, profile]) =>
      Object.keys((profile as object | null) ?? {}).length ? (/\d/.exec(name) ?? []) : [],
    );
    await this.#visitRandomPage();
    return device;
  }

  #waitUntilRead(): Promise<void> {
    return expect.poll(async () => isRead((await devices(this.program))[0])).toBe(true);
  }

  /** Lets the computer sleep, or only a wireless controller while the player goes on using the page. */
  async #sleepAndWake(): Promise<void> {
    const isAlone = this.mode === 'Wireless' && this.random.boolean();
    this.#noteStep(isAlone ? 'controller sleeps' : 'computer sleeps');
    if (isAlone) {
      await this.#bench.sleep(this.#id);
      await this.#click();
      await this.#drag();
      await this.#window.waitForTimeout(this.random.pick([0, 1000, 4000]));
      await this.#bench.input(this.#id, {});
    } else await this.program.control('/sleep', {});
    await this.#waitUntilRead();
  }

  async #slowDown(rate: number): Promise<void> {
    this.#noteStep(`slower by ${rate}`);
    this.#session ??= await this.#window.context().newCDPSession(this.#window);
    await this.#session.send('Emulation.setCPUThrottlingRate', { rate });
  }

  async #pressKeys(): Promise<void> {
    const tap = [
      this.random.pick(CONTROLLER_KEYS),
      ...this.random.listOf(4, () => this.random.pick(CONTROLLER_KEYS)),
    ];
    this.#noteStep(`presses ${tap.join()}`);
    await this.#bench.input(this.#id, { tap });
  }

  /** Holds a key long enough for controls that ask for that, such as "Hold to calibrate". */
  async #holdKey(): Promise<void> {
    const key = this.random.pick(CONTROLLER_KEYS);
    this.#noteStep(`holds ${key}`);
    await this.#bench.input(this.#id, { press: [key] });
    await this.#window.waitForTimeout(HOLD_TIME);
    await this.#bench.input(this.#id, { release: [key] });
  }

  async #typeKey(): Promise<void> {
    const key = this.random.pick(KEYBOARD_KEYS);
    this.#noteStep(`types ${key}`);
    await this.#window.keyboard.press(key);
  }

  async #switchSlot(): Promise<void> {
    if (this.#slots.length < 2) return;
    const slot = this.random.pick(this.#slots);
    this.#noteStep(`slot ${slot}`);
    await this.#bench.change(this.#id, { slot });
  }

  async #visitRandomPage(): Promise<void> {
    const page = this.random.pick(pagesOf(this.model));
    this.#noteStep(`goes to ${page}`);
    await this.#visit(page);
  }

  #pathOf(page: PageName): string {
    const home = `#/${this.model}/profileInfo`;
    return { overview: home, buttonTest: `#/${this.model}/buttonTest` }[page as string] ?? `${home}/${page}`;
  }

  /**
   * Opens a page, unless a dialog is open. From the list of controllers, only a click on a connected one opens its
   * pages.
   */
  async #visit(page: PageName): Promise<void> {
    await this.#window.evaluate((hash) => {
      const item = document.querySelector<HTMLElement>('.device-item.connected');
      if (document.querySelector('[role=dialog]')) return;
      if (item) item.click();
      else location.hash = hash;
    }, this.#pathOf(page));
  }

  /** Opens a page again, and returns its content as text once that no longer changes. */
  async #readPage(page: PageName): Promise<string> {
    for (const next of ['buttonTest', page] as const)
      await expect
        .poll(async () => {
          if (await this.#window.getByRole('dialog').count()) await this.#window.keyboard.press('Escape');
          await this.#visit(next);
          return this.#window.url().endsWith(this.#pathOf(next));
        })
        .toBe(true);
    const main = this.#window.getByRole('main');
    let content = '';
    await expect
      .poll(async () => content === (content = await main.ariaSnapshot()), { interval: 300 })
      .toBe(true);
    return content;
  }

  async #crashPage(): Promise<void> {
    if (performance.now() - this.#crashedAt < MIN_TIME_BETWEEN_CRASHES) return;
    this.#noteStep('loses the page');
    const isLoaded = this.#window.waitForEvent('load');
    await this.program.control('/desktop/page', undefined, 'DELETE');
    await isLoaded;
    await this.#window.getByRole('main').waitFor();
    this.#crashedAt = performance.now();
  }

  /**
   * Picks a control that matches the selector: in the dialog on top, or else mostly on the page. Those in the window's
   * frame could close it, and never count.
   */
  #pickControl(selector: string): Promise<{ name: string; x: number; y: number } | undefined> {
    const area = this.random.below(8) ? 'main' : '.entry-page';
    return this.#window.evaluate(
      ([around, wanted, number]) => {
        const dialog = [...document.querySelectorAll('[role=dialog]')].at(-1);
        const matches = [...(dialog ?? document.querySelector(around)!).querySelectorAll(wanted)];
        const visible = matches.filter((element) => element.checkVisibility());
        const control = visible[number % (visible.length || 1)];
        if (!control) return undefined;
        control.scrollIntoView({ block: 'nearest', behavior: 'instant' });
        const { x, y, width, height } = control.getBoundingClientRect();
        const name = control.ariaLabel ?? control.textContent.trim();
        return { name: `${control.className} ${name.slice(0, 30)}`, x: x + width / 2, y: y + height / 2 };
      },
      [area, selector, this.random.below(1000)] as const,
    );
  }

  async #click(): Promise<void> {
    const clickCount = this.random.pick([1, 1, 2]);
    const control = await this.#pickControl('.focusable');
    if (!control) return;
    this.#noteStep(`clicks ${clickCount} ${control.name}`);
    await this.#window.mouse.click(control.x, control.y, { clickCount });
  }

  async #drag(): Promise<void> {
    const [distance, isSlotSwitched] = [this.random.below(200) - 100, this.random.below(4) === 0];
    const control = await this.#pickControl('[role=slider]');
    if (!control) return;
    this.#noteStep(`drags by ${distance} ${control.name}`);
    const { mouse } = this.#window;
    await mouse.move(control.x, control.y);
    await mouse.down();
    await mouse.move(control.x + distance, control.y + distance / 2, { steps: 4 });
    if (isSlotSwitched) await this.#switchSlot();
    await mouse.move(control.x + distance / 2, control.y, { steps: 2 });
    await mouse.up();
  }

  async #runningActivities(): Promise<string[]> {
    const log = `/controllers/${encodeURIComponent(this.#id)}/log`;
    return (await this.program.control<{ goingOn: string[] }>(log)).goingOn;
  }

  /** Says where the focus is. Dialogs that only show progress have nothing to focus, so they count as fine. */
  #focusState(): Promise<string> {
    return this.#window.evaluate(() => {
      const focused = document.activeElement;
      const dialog = [...document.querySelectorAll('[role=dialog]')].at(-1);
      if (dialog && !dialog.querySelector('.focusable')) return 'in sight';
      if (!focused || focused === document.body) return 'nowhere';
      if (!focused.checkVisibility({ visibilityProperty: true })) return 'hidden';
      if (dialog && !dialog.contains(focused)) return 'under a dialog';
      const { left, right, top, bottom } = focused.getBoundingClientRect();
      const isInSight = right > 0 && bottom > 0 && left < innerWidth && top < innerHeight;
      return isInSight ? 'in sight' : 'out of sight';
    });
  }

  /** Expects that the controller, plugged in again, still has everything that the page showed. */
  async #check(): Promise<void> {
    await this.#slowDown(1);
    await this.#window.waitForTimeout(SETTLE_TIME);
    // A new polling rate can have restarted the controller.
    await this.#waitUntilRead();
    const [shown] = await devices(this.program);
    const page = this.#window.url();
    const hasDialog = (await this.#window.getByRole('dialog').count()) > 0;
    // Activities that must have ended, as neither their page nor a dialog is open.
    const leftRunning = (await this.#runningActivities()).filter((activity) =>
      activity === 'Shift'
        ? shown!.currentProfileIndex !== 'Shift'
        : !(pagesWithActivity[activity]?.test(page) ?? hasDialog),
    );
    expect(leftRunning).toEqual([]);
    expect(await this.#focusState()).toBe('in sight');
    const openedPage = this.random.pick(pagesOf(this.model).filter((name) => name !== 'buttonTest'));
    const content = await this.#readPage(openedPage);
    this.#noteStep(`unplugs at ${openedPage}`);
    await this.#bench.unplug(this.#id);
    await waitForDevices(this.program, 0);
    const reread = await this.#plugIn();
    expect(profilesOf(reread)).toEqual(withoutUnreported(profilesOf(shown!), profilesOf(reread)));
    // The Shift layer closes with the pages of the controller.
    if (shown!.currentProfileIndex !== 'Shift') {
      expect(reread.currentProfileIndex).toBe(shown!.currentProfileIndex);
      expect(await this.#readPage(openedPage)).toBe(content);
    }
    expectNoErrors(this.#window);
  }
}

it.each([
  ...(CHANGES ? models : (['W4_8K'] as const)).map((model) => [model, model, false] as const),
  ...(CHANGES ? plainModels : []).map((model) => [`plain ${model}`, model, true] as const),
])(
  `always shows the player what a %s holds, however hastily both are used (seed ${SEED})`,
  async (_, model, isPlain) => {
    const program = await startProgram(new DataFolder());
    const random = new Random(Number(SEED));
    const mode = model !== 'Z9CE' && random.boolean() ? 'Wireless' : 'Wired';
    await new HastyPlayer(program, random, model, mode, isPlain).play();
  },
  3_600_000,
);
