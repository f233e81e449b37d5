import { highByteFirst } from '../bytes.ts';
import type { LightState } from '../family.ts';
import { effects, rgb, cyclesAt, type Colour, type Effect } from './light-effects.ts';

/**
 * Light images have a part for each slot: the number of its effect, bytes that only this family stores, the settings of
 * all effects, and a colour for each light zone. Settings of the whole controller follow.
 */
export interface LightLayout {
  /** The effects that the family has, in the order of their numbers. */
  effects: readonly Effect[];
  /** The bytes of a slot that only this family stores, after a factory reset. */
  familyBytes?: readonly number[];
  /** The number of light zones. */
  zones: number;
  /** After a factory reset, this many zones have a colour, and the others are white. */
  colouredZones: number;
  /** The settings of the whole controller after a factory reset. */
  deviceSettings: readonly number[];
}

/** The settings of all effects after a factory reset, in per cent. */
const EFFECT_SETTINGS = [100, 100, 100, 100, 100, 50, 50, 50, 50, 30, 0];
/** The positions of each effect's brightness and speed in `EFFECT_SETTINGS`. */
const BRIGHTNESS_AT: Partial<Record<Effect, number>> = {
  still: 0,
  breathing: 1,
  colourful: 2,
  rainbow: 3,
  radar: 4,
};
const SPEED_AT: Partial<Record<Effect, number>> = { breathing: 5, colourful: 6, rainbow: 7, radar: 8 };
const HUE_RANGE_AT = 9;

/** A colour has two bytes for the hue, and one each for saturation and brightness. */
const COLOUR_LENGTH = 4;
const WHITE = [0, 0, 0, 100];
/** The effect and the hue of each slot after a factory reset. They differ, so that players see when a slot opens. */
const factorySlots: readonly { effect: Effect; hue: number }[] = [
  { effect: 'still', hue: 200 },
  { effect: 'colourful', hue: 320 },
  { effect: 'rainbow', hue: 120 },
  { effect: 'still', hue: 20 },
  { effect: 'still', hue: 270 },
];

/** Returns the image of the lights after a factory reset. `SlotLights` reads the same bytes. */
export function factoryLightImage(layout: LightLayout): number[] {
  const { effects: effectNames, familyBytes = [], colouredZones, zones, deviceSettings } = layout;
  const slots = factorySlots.map(({ effect, hue }) => {
    const [saturation, brightness] = [100, 100];
    const colour = [...highByteFirst(hue), saturation, brightness];
    const zoneColours = Array.from({ length: zones }, (_, zone) => (zone < colouredZones ? colour : WHITE));
    return [effectNames.indexOf(effect), ...familyBytes, ...EFFECT_SETTINGS, ...zoneColours.flat()];
  });
  return [...slots.flat(), ...deviceSettings];
}

/** Calculates the current colours of the lights from the settings of the open slot. All are red, green and blue. */
export class SlotLights {
  /** The bytes that the light image has for the open slot. */
  readonly #slotBytes: Uint8Array;
  /** Where `#slotBytes` has the settings of the effects, and the colours of the zones. */
  readonly #settingsAt: number;
  readonly #coloursAt: number;

  constructor(
    readonly layout: LightLayout,
    image: Uint8Array,
    readonly state: LightState,
  ) {
    // The number of the effect and the family's own bytes come first.
    this.#settingsAt = 1 + (layout.familyBytes?.length ?? 0);
    this.#coloursAt = this.#settingsAt + EFFECT_SETTINGS.length;
    const slotLength = this.#coloursAt + layout.zones * COLOUR_LENGTH;
    const slotAt = (state.slot - 1) * slotLength;
    this.#slotBytes = image.subarray(slotAt, slotAt + slotLength);
  }

  /** The bytes of the open slot that only this family stores. */
  get familyBytes(): Uint8Array {
    return this.#slotBytes.subarray(1, this.#settingsAt);
  }

  /** The colour that the effect gives a light of this zone. `position` is its place along the strip, from 0 to 1. */
  effectColour(zone: number, position: number): number[] {
    const [effectNumber = 0] = this.#slotBytes;
    const effect = this.layout.effects[effectNumber] ?? 'off';
    const settings = this.#slotBytes.subarray(this.#settingsAt, this.#coloursAt);
    /** Returns 0 for a setting that the effect doesn't have. */
    const settingAt = (at: number | undefined): number => (at === undefined ? 0 : settings[at]!);
    const colour = effects[effect]({
      time: this.state.time,
      position,
      colour: this.#readColour(zone),
      brightness: settingAt(BRIGHTNESS_AT[effect]),
      speed: settingAt(SPEED_AT[effect]),
      hueRange: settingAt(HUE_RANGE_AT),
    });
    return rgb(colour);
  }

  /** The colour that is stored for a light zone, without any effect. */
  storedColour(zone: number): number[] {
    return rgb(this.#readColour(zone));
  }

  /** The colour of a light that goes through all hues at this speed, from 0 to 100. */
  cyclingColour(speed: number): number[] {
    return rgb({ h: 360 * cyclesAt(this.state.time, speed), s: 100, v: 100 });
  }

  #readColour(zone: number): Colour {
    const colourAt = this.#coloursAt + zone * COLOUR_LENGTH;
    const [hueHigh = 0, hueLow = 0, s = 0, v = 0] = this.#slotBytes.subarray(colourAt);
    return { h: hueHigh * 256 + hueLow, s, v };
  }
}
