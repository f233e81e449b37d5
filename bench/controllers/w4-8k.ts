import type { Family } from './family.ts';
import { dualInput } from './shared/input.ts';
import { lightImage, SlotLights, type LightLayout } from './shared/lights.ts';
import { newerDefaults, profileImage } from './shared/profile.ts';

const keys = {
  functionKeys: ['FL1', 'FR1', 'FL2', 'FR2', 'FL3', 'FR3'],
  functionKeyLength: 169,
  triggerMappingOffset: 11,
};

const lights: LightLayout = {
  effects: ['off', 'still', 'breathing', 'rainbow', 'colourful', 'radar'],
  // The effects of the home button and the profile's number, and then their speeds.
  familyBytes: [1, 1, 50, 50],
  zones: 7,
  colouredZones: 4,
  deviceSettings: [1, 10, 0, 100, 2, 0x57, 0x34, 0x08, 0x01],
};
const NUMBER = { zone: 5, effectAt: 1, speedAt: 3 };
const HOME = { zone: 6, effectAt: 0, speedAt: 2 };
/** The effect that cycles through all colours. */
const CYCLING = 4;
const DARK = [0, 0, 0];
/** Five lights show the slot's number like a die. Shift has all five. */
const DICE = [[2], [1, 3], [0, 2, 4], [0, 1, 3, 4], [0, 1, 2, 3, 4]];

export const w4_8K: Family = {
  input: dualInput({
    furtherKeys: { FL2: [[63, 0x01]], FR2: [[63, 0x02]], FL3: [[63, 0x04]], FR3: [[63, 0x08]] },
    axes: [[54], [55], [56], [57]],
    triggers: [61, 62],
    calibration: 31,
    battery: [35, 36],
  }),
  keys,
  profileImage: (name) => profileImage(name, { keys, ...newerDefaults }),
  lightImage: () => lightImage(lights),
  lights(image, state) {
    const slot = new SlotLights(lights, image, state);
    const colourOf = ({ zone, effectAt, speedAt }: typeof HOME): number[] =>
      slot.familyBytes[effectAt] === CYCLING
        ? slot.cyclingColour(slot.familyBytes[speedAt])
        : slot.ownColour(zone);
    const [lowerLeft, lowerRight, upperLeft, upperRight] = [0, 0.75, 0.25, 0.5].map((position, zone) =>
      slot.effectColour(zone, position),
    );
    const number = colourOf(NUMBER);
    return [
      state.slot - 1,
      ...colourOf(HOME),
      ...upperLeft!,
      ...upperRight!,
      ...[0, 1, 2, 3, 4].flatMap((light) => (DICE[state.slot - 1]!.includes(light) ? number : DARK)),
      ...lowerLeft!,
      ...lowerRight!,
    ];
  },
};
