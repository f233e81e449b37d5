import { dualInput, secondBackKeys } from '../common/dual-input.ts';
import { batteryStatus, type InputModel } from '../common/input-model.ts';

export const inputW4_8K: InputModel = {
  controls: dualInput({ axes: [[54], [55], [56], [57]], triggers: [61, 62] }, secondBackKeys),
  status: batteryStatus(35, 36),
  calibrationAt: 31,
  usesReplies: true,
  colours: {
    configIndexAt: 2,
    at: 3,
    zones: [
      'rgbHome',
      'rgbUpperLeft',
      'rgbUpperRight',
      'rgbProfileSideLeft',
      'rgbProfileMiddleLeft',
      'rgbProfileMiddle',
      'rgbProfileMiddleRight',
      'rgbProfileSideRight',
      'rgbLowerLeft',
      'rgbLowerRight',
    ],
  },
};
