import type { Family } from './family.ts';
import { dualInputLayout } from './shared/input.ts';
import { factoryLightImage, SlotLights, type LightLayout } from './shared/lights.ts';
import { factoryProfileImage } from './shared/profile.ts';

const lightLayout: LightLayout = {
  effects: ['off', 'still', 'breathing', 'colourful', 'rainbow', 'radar'],
  zones: 2,
  colouredZones: 1,
  // Moving the controller wakes it up (1), and it falls asleep after 10 minutes.
  deviceSettings: [1, 10],
};
const [PANEL, HOME] = [0, 1];
/** The places of the panel's five lights along the strip, from 0 to 1. */
const PANEL_POSITIONS = [0, 0.2, 0.4, 0.6, 0.8];

/** The two touch areas aren't among the keys, as input reports don't have them. */
const keys = {
  functionKeys: ['FL1', 'FR1', 'Ext1', 'Ext2', 'Ext3', 'Ext4', 'Ext5', 'Ext6', 'Ext7'],
  functionKeyLength: 169,
  triggerMappingAt: 11,
};

export const z9ce: Family = {
  inputLayout: dualInputLayout({
    extraKeys: {
      Ext1: [[61, 0x01]],
      Ext2: [[61, 0x02]],
      Ext3: [[61, 0x04]],
      Ext4: [[61, 0x08]],
      Ext5: [[61, 0x10]],
      Ext6: [[61, 0x20]],
      Ext7: [[61, 0x40]],
    },
    axes: [
      [54, 50],
      [55, 51],
      [56, 52],
      [57, 53],
    ],
    triggersAt: [62, 63],
    calibrationAt: 25,
    battery: { chargingAt: 27, levelAt: 28 },
    recordedKey: { at: 29 },
    lightsAt: 30,
  }),
  keys,
  factoryProfileImage: (name) =>
    factoryProfileImage(name, { keys, motors: [75, 75, 0, 0], touchThresholds: [540, 2400] }),
  factoryLightImage: () => factoryLightImage(lightLayout),
  lights(image, state) {
    const slotIndex = state.slot - 1;
    const slotLights = new SlotLights(lightLayout, image, state);
    const panel = PANEL_POSITIONS.flatMap((position) => slotLights.effectColour(PANEL, position));
    return [slotIndex, ...panel, ...slotLights.storedColour(HOME)];
  },
};
