import type { LightState } from '../family.ts';
import { effects, rgb, cyclesAt, type Colour, type Effect } from './light-effects.ts';

/** How the light images of families differ. All have a part for each slot, and end with the device's own settings. */
export interface LightLayout {
  /** The effects, in the order of their numbers. */
  effects: readonly Effect[];
  /**
   * The bytes of a slot that only this family has, between the effect's number and its settings, after a factory reset.
   */
  familyBytes?: readonly number[];
  /** The number of colours that a slot stores. */
  zones: number;
  /** How many of these colours aren't white after a factory reset. They are the first ones. */
  colouredZones: number;
  deviceSettings: readonly number[];
}

const EFFECT_SETTINGS = [100, 100, 100, 100, 100, 50, 50, 50, 50, 30, 0];
const COLOUR_LENGTH = 4;
/** Each slot has an effect and a colour of its own, so that switching slots is visible. */
const factorySlots: readonly { effect: Effect; h: number }[] = [
  { effect: 'still', h: 200 },
  { effect: 'colourful', h: 320 },
  { effect: 'rainbow', h: 120 },
  { effect: 'still', h: 20 },
  { effect: 'still', h: 270 },
];

/** The light image after a factory reset. */
export const lightImage = ({
  effects: effectNumbers,
  familyBytes = [],
  zones,
  colouredZones,
  deviceSettings,
}: LightLayout): number[] => [
  ...factorySlots.flatMap(({ effect, h }) => [
    effectNumbers.indexOf(effect),
    ...familyBytes,
    ...EFFECT_SETTINGS,
    ...Array(colouredZones)
      .fill([h >> 8, h & 255, 100, 100])
      .flat(),
    ...Array(zones - colouredZones)
      .fill([0, 0, 0, 100])
      .flat(),
  ]),
  ...deviceSettings,
];

/** The colours of the active slot's lights at one moment. */
export class SlotLights {
  readonly #slotBytes: Uint8Array;
  readonly #coloursAt: number;

  constructor(
    readonly layout: LightLayout,
    image: Uint8Array,
    readonly state: LightState,
  ) {
    this.#coloursAt = 1 + (layout.familyBytes?.length ?? 0) + EFFECT_SETTINGS.length;
    this.#slotBytes = image.subarray((state.slot - 1) * (this.#coloursAt + layout.zones * COLOUR_LENGTH));
  }

  /** The bytes of the slot that only this family has. */
  get familyBytes(): Uint8Array {
    return this.#slotBytes.subarray(1, this.#coloursAt - EFFECT_SETTINGS.length);
  }

  /** The colour of a light on the strip, with the slot's effect. */
  effectColour(zone: number, position: number): number[] {
    const effect = effects[this.layout.effects[this.#slotBytes[0]!] ?? 'off'];
    const settings = this.#slotBytes.subarray(this.#coloursAt - EFFECT_SETTINGS.length);
    return rgb(effect({ time: this.state.time, position, colour: this.#colour(zone), settings }));
  }

  /** The colour that is stored for a zone. */
  ownColour(zone: number): number[] {
    return rgb(this.#colour(zone));
  }

  /** A colour that cycles through all hues. */
  cyclingColour(speed: number | undefined): number[] {
    return rgb({ h: 360 * cyclesAt(this.state.time, speed), s: 100, v: 100 });
  }

  #colour(zone: number): Colour {
    const at = this.#coloursAt + zone * COLOUR_LENGTH;
    const [high = 0, low = 0, s = 0, v = 0] = this.#slotBytes.subarray(at, at + COLOUR_LENGTH);
    return { h: high * 256 + low, s, v };
  }
}
