import type { Family } from '../family.ts';
import { dualInput } from '../shared/input.ts';
import { lightImage, lights } from './lights.ts';
import { profileImage } from './profile.ts';

export const v6: Family = {
  input: dualInput({
    axes: [[54], [55], [56], [57]],
    triggers: [61, 62],
    battery: [35, 36],
    lights: 37,
    macro: { at: 53, values: [0x11, 0x21] },
  }),
  keys: { functionKeys: ['FL1', 'FR1'], functionKeyLength: 159, triggerMappingOffset: 7 },
  profileImage,
  lightImage,
  lights,
};
