import type { Family } from './family.ts';
import { dualInput } from './shared/input.ts';
import { lightImage, SlotLights, type LightLayout } from './shared/lights.ts';
import { profileImage } from './shared/profile.ts';

const lights: LightLayout = {
  effects: ['off', 'still', 'breathing', 'colourful', 'rainbow', 'radar'],
  zones: 2,
  colouredZones: 1,
  deviceSettings: [1, 10],
};
const PANEL_POSITIONS = [0, 0.2, 0.4, 0.6, 0.8];
const [PANEL, HOME] = [0, 1];

/** The touch areas can't be pressed on the bench, as they are not in the input report. */
const keys = {
  functionKeys: ['FL1', 'FR1', 'Ext1', 'Ext2', 'Ext3', 'Ext4', 'Ext5', 'Ext6', 'Ext7'],
  functionKeyLength: 169,
  triggerMappingOffset: 11,
};

export const z9ce: Family = {
  input: dualInput({
    furtherKeys: {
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
    triggers: [62, 63],
    calibration: 25,
    battery: [27, 28],
    macro: { at: 29 },
    lights: 30,
  }),
  keys,
  profileImage: (name) => profileImage(name, { keys, motors: [75, 75, 0, 0], touchKeys: [540, 2400] }),
  lightImage: () => lightImage(lights),
  lights(image, state) {
    const slot = new SlotLights(lights, image, state);
    return [
      state.slot - 1,
      ...PANEL_POSITIONS.flatMap((position) => slot.effectColour(PANEL, position)),
      ...slot.ownColour(HOME),
    ];
  },
};
