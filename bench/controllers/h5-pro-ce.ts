import type { Family } from './family.ts';
import { dualInput } from './shared/input.ts';
import { lightImage, SlotLights, type LightLayout } from './shared/lights.ts';
import { newer, profileImage } from './shared/profile.ts';

const keys = { functionKeys: ['FL1', 'FR1', 'FL2', 'FR2'], functionLength: 169, triggerMapping: 11 };

const lights: LightLayout = {
  effects: ['off', 'still', 'breathing', 'rainbow', 'colourful', 'radar'],
  zones: 5,
  coloured: 4,
  device: [1, 10, 0, 100, 2],
};
const HOME = 4;
/**
 * The ring's colours are stored from the upper left to the lower right, and reported from the lower left to the upper
 * right. Each with its place on the way round.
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
  profileImage: (name) => profileImage(name, { keys, ...newer }),
  lightImage: () => lightImage(lights),
  lights(image, show) {
    const slot = new SlotLights(lights, image, show);
    const ring = RING.flatMap(([zone, place]) => slot.strip(zone, place));
    return [show.slot - 1, ...slot.still(HOME), ...ring];
  },
};
