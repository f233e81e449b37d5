import type { Family } from '../family.ts';
import { dualInputLayout } from '../shared/input.ts';
import { factoryLightImage, reportedLights } from './lights.ts';
import { factoryProfileImage } from './profile.ts';

/** Unlike other families, the V6 has light animations that players edit frame by frame. */
export const v6: Family = {
  inputLayout: dualInputLayout({
    axes: [[54], [55], [56], [57]],
    triggersAt: [61, 62],
    battery: { chargingAt: 35, levelAt: 36 },
    lightsAt: 37,
    recordedKey: { at: 53, functionKeyValues: [0x11, 0x21] },
  }),
  keys: { functionKeys: ['FL1', 'FR1'], functionKeyLength: 159, triggerMappingAt: 7 },
  factoryProfileImage,
  factoryLightImage,
  lights: reportedLights,
};
