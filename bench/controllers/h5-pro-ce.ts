import type { Family } from './family.ts';
import { dualInput } from './shared/input.ts';
import { lightImage, SlotLights, type LightLayout } from './shared/lights.ts';
import { newerDefaults, profileImage } from './shared/profile.ts';

const keys = { functionKeys: ['FL1', 'FR1', 'FL2', 'FR2'], functionKeyLength: 169, triggerMappingOffset: 11 };

const lights: LightLayout = {
  effects: ['off', 'still', 'breathing', 'rainbow', 'colourful', 'radar'],
  zones: 5,
  colouredZones: 4,
  deviceSettings: [1, 10, 0, 100, 2],
};
const HOME = 4;
/**
 * The zones of the ring in the order in which they are reported, from the lower left to the upper right, each with its
 * position around the ring. The image stores them from the upper left to the lower right.
 */
const RING = [
  [2, 0.75],
  [3, 0.5],
  [0, 0],
  [1, 0.25],
] as const;

export const h5ProCE: Family = {
  input: dualInput({
    furtherKeys: { FL2: [[63, 0x01]], FR2: [[63, 0x02]] },
    axes: [
      [54, 26],
      [55, 27],
      [56, 28],
      [57, 29],
    ],
    triggers: [61, 62],
    calibration: 31,
    battery: [35, 36],
    lights: 37,
    macro: { at: 53 },
  }),
  keys,
  profileImage: (name) => profileImage(name, { keys, ...newerDefaults }),
  lightImage: () => lightImage(lights),
  lights(image, state) {
    const slot = new SlotLights(lights, image, state);
    const ring = RING.flatMap(([zone, position]) => slot.effectColour(zone, position));
    return [state.slot - 1, ...slot.ownColour(HOME), ...ring];
  },
};
