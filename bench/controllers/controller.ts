import { atRest, type Controls } from './controls.ts';
import type { Family } from './family.ts';
import { Faults } from './faults.ts';
import { InputReport } from './input-report.ts';

/** The numbers under which a controller keeps its images. */
export const slots: Readonly<Record<string, number>> = { 1: 1, 2: 2, 3: 3, 4: 4, Shift: 5, Light: 32 };

export interface Firmware {
  controller: string;
  /** Only while it is connected through a dongle. */
  dongle?: string;
}

const BATTERY = 80;
const MOST_LOGGED = 10_000;

/** Keeps when its entries came, and forgets the oldest. */
class Log<Entry extends object> {
  readonly entries: (Entry & { time: number })[] = [];

  add(entry: Entry): void {
    if (this.entries.push({ time: Date.now(), ...entry }) > MOST_LOGGED) this.entries.shift();
  }
}

/** Keeps the newest numbers. */
class Recent {
  readonly #values = new Float64Array(MOST_LOGGED);
  #count = 0;

  add(value: number): void {
    this.#values[this.#count++ % MOST_LOGGED] = value;
  }

  values(): number[] {
    return Array.from(this.#values.subarray(0, this.#count));
  }
}

/** The thing itself. Unplugged, it keeps its memory and its faults. */
export class Controller {
  readonly images = new Map<number, Uint8Array>();
  readonly input: InputReport;
  readonly reports = new Log<{ bytes: Uint8Array }>();
  readonly vibrations = new Log<{ left: number; right: number }>();
  /** How many microseconds the program took with each input report. */
  readonly deliveries = new Recent();
  activeSlot = 1;
  /** Of the light animation, counted from 1, or 0 while it plays. */
  heldFrame = 0;
  faults = new Faults();
  firmware: Firmware = { controller: '' };
  #controls = atRest;

  constructor(
    readonly id: string,
    /** Model and colour, such as V6/White. */
    readonly edition: string,
    readonly family: Family,
  ) {
    this.input = new InputReport(family.input);
    this.controls = atRest;
    for (const [slot, number] of Object.entries(slots)) {
      const name = slot === 'Shift' ? slot : `Profile ${slot}`;
      const image = slot === 'Light' ? family.lightImage?.() : family.profileImage?.(name);
      if (image) this.images.set(number, Uint8Array.from(image));
    }
  }

  get controls(): Controls {
    return this.#controls;
  }

  set controls(controls: Controls) {
    this.#controls = controls;
    this.input.show(controls);
  }

  connect(firmware: Firmware): void {
    this.firmware = firmware;
    const [charging, level] = this.family.input.battery ?? [];
    if (charging) this.input.put(charging, [firmware.dongle ? 0 : 1]);
    if (level) this.input.put(level, [BATTERY]);
  }

  /** What the lights show at this moment. */
  lights(): number[] {
    const image = this.images.get(slots.Light!) ?? new Uint8Array();
    return this.family.lights(image, { time: performance.now(), heldFrame: this.heldFrame });
  }

  recordMacro(key: number, isRecording: boolean): void {
    const { macro } = this.family.input;
    if (macro) this.input.put(macro.at, [isRecording ? macro.value(key) : 0]);
  }
}
