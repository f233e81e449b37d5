import type { CDPSession } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import type { ModelName } from '#common/models.ts';
import { isRecord } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { pagesOf, type PageName } from '#ui/core/tables/pages.ts';
import { controllersOf, devices, loaded } from './support/controllers.ts';
import { DataFolder, expectNoErrors, startProgram, type Program } from './support/program.ts';
import { Random } from './random-run/random.ts';

/** A longer run says so in its environment. */
const { SEED = '1', CHANGES } = process.env;
const steps = CHANGES ? Number(CHANGES) / 50 : 30;
const models = ['V6', 'Z9CE', 'H5ProCE', 'W4_8K', 'Z9Pro', 'Z8MPro', 'Z8M2', 'P6S', 'Z9XS'] as const;
const plainModels = ['V6', 'W4_8K', 'Z8M2', 'P6S'] as const;

/** What is pressed most often moves the focus, and presses what has it. */
const CONTROLS = 'CRO CRO CRO CRO CIR CIR Up Under Under Under Left Right Right L1 R1 TRI SQU'.split(' ');
const LETTERS = 'Enter Escape Tab ArrowLeft ArrowUp Backspace 7 a'.split(' ');
/** By then, all that was set has arrived. In milliseconds. */
const CALM = 2500;
const HOLD = 1200;
const CHECK_AFTER = CHANGES ? 20 : steps;
/** A page that is lost again so soon ends the program. */
const SHORTEST_LIFE = 12_000;
const LAST_STEPS = 60;

/** The pages where a controller may be busy with more than its slot. Elsewhere, a dialog must be open. */
const busyOn: Readonly<Record<string, RegExp>> = { vibration: /motors|buttonTest/, preview: /rgb/ };

/** All that a player can set, by slot. */
const profiles = (device: DeviceRecord): object =>
  Object.fromEntries(Object.entries(device).filter(([name]) => /^profile(\d|Shift|Light)$/.test(name)));

/** Without what a plain controller of the native library was told, and doesn't tell. */
function toldOf(shown: unknown, held: unknown): unknown {
  if (held === null) return null;
  if (!isRecord(shown) || !isRecord(held)) return shown;
  return Object.fromEntries(Object.entries(shown).map(([name, value]) => [name, toldOf(value, held[name])]));
}

const isRead = (device?: DeviceRecord): boolean =>
  !!device && !Object.values(device.profileLoadingState ?? {}).includes(true);

/** Uses the program without looking, on a PC that is slow at times. */
class HastyPlay {
  readonly #window: Program['window'];
  readonly #bench: ReturnType<typeof controllersOf>;
  readonly #way: string[] = [];
  #processor: CDPSession | undefined;
  #id = '';
  #slots: string[] = [];
  #lostAt = -Infinity;
  readonly #actions: readonly (readonly [share: number, act: () => Promise<unknown>])[] = [
    [40, () => this.#press()],
    [4, () => this.#hold()],
    [30, () => this.#click()],
    [20, () => this.#drag()],
    [5, () => this.#type()],
    [8, () => this.#switchSlot()],
    [4, () => this.#slowDown(this.random.of([1, 1, 4, 10]))],
    [4, () => this.#visitAny()],
    [2, () => this.#losePage()],
    [2, () => this.#rest()],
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
    onTestFinished(() => this.#tellWay());
    const dice = this.#actions.flatMap(([share, act]) => Array<typeof act>(share).fill(act));
    await this.#plugIn();
    for (let step = 1; step <= steps; step++) {
      // Once for certain, also in a short run.
      if (step === steps / 2) await this.#losePage();
      else if (step === steps / 3) await this.#rest();
      else await this.random.of(dice)();
      await this.#window.waitForTimeout(this.random.of([0, 20, 100, 200, 400]));
      if (step % CHECK_AFTER === 0) await this.#check();
    }
  }

  /** For a test that failed. The same steps can take another time, and then lead elsewhere. */
  async #tellWay(): Promise<void> {
    const only = `a ${this.isPlain ? 'plain ' : ''}${this.model} holds`;
    const again = `npm run endurance -- --seed ${SEED} --changes ${steps * 50} --only "${only}"`;
    const shown = await this.#window.locator('body').ariaSnapshot();
    console.log([...this.#way.slice(-LAST_STEPS), shown, `Again: ${again}`].join('\n'));
  }

  #note(step: string): void {
    this.#way.push(`${this.#window.url().split('#')[1]} ${step}`);
  }

  async #plugIn(): Promise<DeviceRecord> {
    const { model, mode, isPlain } = this;
    this.#id = (await this.#bench.plugIn(model, { mode, isPlain })).id;
    await this.#untilRead();
    await this.#window.waitForURL(/profileInfo$/);
    const [device] = (await devices(this.program)) as [DeviceRecord];
    this.#slots = Object.entries(profiles(device)).flatMap(([name, profile]) =>
      Object.keys((profile as object | null) ?? {}).length ? (/\d/.exec(name) ?? []) : [],
    );
    await this.#visitAny();
    return device;
  }

  #untilRead(): Promise<void> {
    return expect.poll(async () => isRead((await devices(this.program))[0])).toBe(true);
  }

  /** The computer sleeps with all that is plugged in, or the controller behind its receiver while the page goes on. */
  async #rest(): Promise<void> {
    const isAlone = this.mode === 'Wireless' && this.random.isHeads();
    this.#note(isAlone ? 'controller sleeps' : 'computer sleeps');
    if (isAlone) {
      await this.#bench.sleep(this.#id);
      await this.#click();
      await this.#drag();
      await this.#window.waitForTimeout(this.random.of([0, 1000, 4000]));
      await this.#bench.input(this.#id, {});
    } else await this.program.control('/sleep', {});
    await this.#untilRead();
  }

  async #slowDown(rate: number): Promise<void> {
    this.#note(`slower by ${rate}`);
    this.#processor ??= await this.#window.context().newCDPSession(this.#window);
    await this.#processor.send('Emulation.setCPUThrottlingRate', { rate });
  }

  async #press(): Promise<void> {
    const tap = [this.random.of(CONTROLS), ...this.random.listOf(4, () => this.random.of(CONTROLS))];
    this.#note(`presses ${tap.join()}`);
    await this.#bench.input(this.#id, { tap });
  }

  /** Long enough for what asks for that. */
  async #hold(): Promise<void> {
    const key = this.random.of(CONTROLS);
    this.#note(`holds ${key}`);
    await this.#bench.input(this.#id, { press: [key] });
    await this.#window.waitForTimeout(HOLD);
    await this.#bench.input(this.#id, { release: [key] });
  }

  async #type(): Promise<void> {
    const letter = this.random.of(LETTERS);
    this.#note(`types ${letter}`);
    await this.#window.keyboard.press(letter);
  }

  async #switchSlot(): Promise<void> {
    if (this.#slots.length < 2) return;
    const slot = this.random.of(this.#slots);
    this.#note(`slot ${slot}`);
    await this.#bench.change(this.#id, { slot });
  }

  async #visitAny(): Promise<void> {
    const page = this.random.of(pagesOf(this.model));
    this.#note(`goes to ${page}`);
    await this.#visit(page);
  }

  #pathOf(page: PageName): string {
    const home = `#/${this.model}/profileInfo`;
    return { overview: home, buttonTest: `#/${this.model}/buttonTest` }[page as string] ?? `${home}/${page}`;
  }

  /** Unless a dialog is over the way there. From the list of controllers, only one leads on. */
  async #visit(page: PageName): Promise<void> {
    await this.#window.evaluate((hash) => {
      const item = document.querySelector<HTMLElement>('.device-item.connected');
      if (document.querySelector('[role=dialog]')) return;
      if (item) item.click();
      else location.hash = hash;
    }, this.#pathOf(page));
  }

  /** What a page shows when it is opened anew. */
  async #pictureOf(page: PageName): Promise<string> {
    for (const next of ['buttonTest', page] as const)
      await expect
        .poll(async () => {
          if (await this.#window.getByRole('dialog').count()) await this.#window.keyboard.press('Escape');
          await this.#visit(next);
          return this.#window.url().endsWith(this.#pathOf(next));
        })
        .toBe(true);
    const main = this.#window.getByRole('main');
    let picture = '';
    await expect
      .poll(async () => picture === (picture = await main.ariaSnapshot()), { interval: 300 })
      .toBe(true);
    return picture;
  }

  async #losePage(): Promise<void> {
    if (performance.now() - this.#lostAt < SHORTEST_LIFE) return;
    this.#note('loses the page');
    const isLoaded = this.#window.waitForEvent('load');
    await this.program.control('/desktop/page', undefined, 'DELETE');
    await isLoaded;
    await this.#window.getByRole('main').waitFor();
    this.#lostAt = performance.now();
  }

  /** In the dialog on top, or else mostly on the page, and never in the window's frame. */
  #place(selector: string): Promise<{ name: string; x: number; y: number } | undefined> {
    const area = this.random.below(8) ? 'main' : '.entry-page';
    return this.#window.evaluate(
      ([around, wanted, number]) => {
        const dialog = [...document.querySelectorAll('[role=dialog]')].at(-1);
        const all = [...(dialog ?? document.querySelector(around)!).querySelectorAll(wanted)];
        const seen = all.filter((one) => one.checkVisibility());
        const control = seen[number % (seen.length || 1)];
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
    const clickCount = this.random.of([1, 1, 2]);
    const place = await this.#place('.focusable');
    if (!place) return;
    this.#note(`clicks ${clickCount} ${place.name}`);
    await this.#window.mouse.click(place.x, place.y, { clickCount });
  }

  async #drag(): Promise<void> {
    const [way, isSlotSwitched] = [this.random.below(200) - 100, this.random.below(4) === 0];
    const place = await this.#place('[role=slider]');
    if (!place) return;
    this.#note(`drags by ${way} ${place.name}`);
    const { mouse } = this.#window;
    await mouse.move(place.x, place.y);
    await mouse.down();
    await mouse.move(place.x + way, place.y + way / 2, { steps: 4 });
    if (isSlotSwitched) await this.#switchSlot();
    await mouse.move(place.x + way / 2, place.y, { steps: 2 });
    await mouse.up();
  }

  async #goingOn(): Promise<string[]> {
    const log = `/controllers/${encodeURIComponent(this.#id)}/log`;
    return (await this.program.control<{ goingOn: string[] }>(log)).goingOn;
  }

  /** Where the focus is. Some dialogs only show how far something is, and have nothing that could get it. */
  #focused(): Promise<string> {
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

  /** Gives back what was shown when it is plugged in again. */
  async #check(): Promise<void> {
    await this.#slowDown(1);
    await this.#window.waitForTimeout(CALM);
    const [shown] = await devices(this.program);
    const page = this.#window.url();
    const hasDialog = (await this.#window.getByRole('dialog').count()) > 0;
    const goingOn = (await this.#goingOn()).filter((matter) =>
      matter === 'Shift'
        ? shown!.currentProfileIndex !== 'Shift'
        : !(busyOn[matter]?.test(page) ?? hasDialog),
    );
    expect(goingOn).toEqual([]);
    expect(await this.#focused()).toBe('in sight');
    const opened = this.random.of(pagesOf(this.model).filter((name) => name !== 'buttonTest'));
    const picture = await this.#pictureOf(opened);
    this.#note(`unplugs at ${opened}`);
    await this.#bench.unplug(this.#id);
    await loaded(this.program, 0);
    const held = await this.#plugIn();
    expect(profiles(held)).toEqual(toldOf(profiles(shown!), profiles(held)));
    // Its pages go, and so does the Shift layer.
    if (shown!.currentProfileIndex !== 'Shift') {
      expect(held.currentProfileIndex).toBe(shown!.currentProfileIndex);
      expect(await this.#pictureOf(opened)).toBe(picture);
    }
    expectNoErrors(this.#window);
  }
}

it.each([
  ...(CHANGES ? models : (['W4_8K'] as const)).map((model) => [model, model, false] as const),
  ...(CHANGES ? plainModels : []).map((model) => [`plain ${model}`, model, true] as const),
])(
  `shows what a %s holds, however hastily it is used (seed ${SEED})`,
  async (_, model, isPlain) => {
    const program = await startProgram(new DataFolder());
    const random = new Random(Number(SEED));
    const mode = model !== 'Z9CE' && random.isHeads() ? 'Wireless' : 'Wired';
    await new HastyPlay(program, random, model, mode, isPlain).play();
  },
  3_600_000,
);
