import type { Family } from './family.ts';
import { dualInputLayout } from './shared/input.ts';
import { factoryLightImage, SlotLights, type LightLayout } from './shared/lights.ts';
import { newerDefaults, factoryProfileImage } from './shared/profile.ts';

const keys = { functionKeys: ['FL1', 'FR1', 'FL2', 'FR2'], functionKeyLength: 169, triggerMappingAt: 11 };

const lightLayout: LightLayout = {
  effects: ['off', 'still', 'breathing', 'rainbow', 'colourful', 'radar'],
  zones: 5,
  colouredZones: 4,
  // Moving the controller wakes it up (1), and it falls asleep after 10 minutes. Then come the mode and the brightness
  // of the dock's light, and the report rate.
  deviceSettings: [1, 10, 0, 100, 2],
};
const HOME = 4;
/** The ring's zones and positions, in the order of reports: lower left, lower right, upper left, upper right. */
const RING = [
  [2, 0.75],
  [3, 0.5],
  [0, 0],
  [1, 0.25],
] as const;

export const h5ProCE: Family = {
  inputLayout: dualInputLayout({
    extraKeys: { FL2: [[63, 0x01]], FR2: [[63, 0x02]] },
    axes: [
      [54, 26],
      [55, 27],
      [56, 28],
      [57, 29],
    ],
    triggersAt: [61, 62],
    calibrationAt: 31,
    battery: { chargingAt: 35, levelAt: 36 },
    lightsAt: 37,
    recordedKey: { at: 53 },
  }),
  keys,
  factoryProfileImage: (name) => factoryProfileImage(name, { keys, ...newerDefaults }),
  factoryLightImage: () => factoryLightImage(lightLayout),
  lights(image, state) {
    const slotIndex = state.slot - 1;
    const slotLights = new SlotLights(lightLayout, image, state);
    const ring = RING.flatMap(([zone, position]) => slotLights.effectColour(zone, position));
    return [slotIndex, ...slotLights.storedColour(HOME), ...ring];
  },
};
