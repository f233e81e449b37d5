import type { LightShow } from '../family.ts';
import { effects, rgb, turns, type Colour, type Effect } from './light-effects.ts';

/** What differs between light images. They have a part for each slot, and end with the device's settings. */
export interface LightLayout {
  /** In the order of their numbers. */
  effects: readonly Effect[];
  /** What a slot has between the effect's number and its settings, as it leaves the factory. */
  own?: readonly number[];
  /** How many colours a slot has. */
  zones: number;
  /** How many of them, from the first on, leave the factory coloured. The others are white. */
  coloured: number;
  device: readonly number[];
}

const SETTINGS = [100, 100, 100, 100, 100, 50, 50, 50, 50, 30, 0];
const COLOUR = 4;
/** So that it shows when the slot is switched. */
const factory: readonly { effect: Effect; h: number }[] = [
  { effect: 'still', h: 200 },
  { effect: 'colourful', h: 320 },
  { effect: 'rainbow', h: 120 },
  { effect: 'still', h: 20 },
  { effect: 'still', h: 270 },
];

export const lightImage = ({ effects: order, own = [], zones, coloured, device }: LightLayout): number[] => [
  ...factory.flatMap(({ effect, h }) => [
    order.indexOf(effect),
    ...own,
    ...SETTINGS,
    ...Array(coloured)
      .fill([h >> 8, h & 255, 100, 100])
      .flat(),
    ...Array(zones - coloured)
      .fill([0, 0, 0, 100])
      .flat(),
  ]),
  ...device,
];

/** The lights of the active slot at one moment. */
export class SlotLights {
  readonly #part: Uint8Array;
  readonly #coloursAt: number;

  constructor(
    readonly layout: LightLayout,
    image: Uint8Array,
    readonly show: LightShow,
  ) {
    this.#coloursAt = 1 + (layout.own?.length ?? 0) + SETTINGS.length;
    this.#part = image.subarray((show.slot - 1) * (this.#coloursAt + layout.zones * COLOUR));
  }

  /** What the slot has besides the settings that all have. */
  get own(): Uint8Array {
    return this.#part.subarray(1, this.#coloursAt - SETTINGS.length);
  }

  /** On the strip, where the effect reaches. */
  strip(zone: number, place: number): number[] {
    const effect = effects[this.layout.effects[this.#part[0]!] ?? 'off'];
    const settings = this.#part.subarray(this.#coloursAt - SETTINGS.length);
    return rgb(effect({ time: this.show.time, place, colour: this.#colour(zone), settings }));
  }

  still(zone: number): number[] {
    return rgb(this.#colour(zone));
  }

  /** Goes through all colours. */
  changing(speed: number | undefined): number[] {
    return rgb({ h: 360 * turns(this.show.time, speed), s: 100, v: 100 });
  }

  #colour(zone: number): Colour {
    const at = this.#coloursAt + zone * COLOUR;
    const [high = 0, low = 0, s = 0, v = 0] = this.#part.subarray(at, at + COLOUR);
    return { h: high * 256 + low, s, v };
  }
}
