import { dualInput, secondBackKeys } from '../common/dual-input.ts';
import { batteryStatus, recordingStatus, type InputModel } from '../common/input-model.ts';
import { keyCodecs } from '../common/key-codes.ts';

export const inputH5ProCE: InputModel = {
  controls: dualInput(
    {
      axes: [
        [54, 26],
        [55, 27],
        [56, 28],
        [57, 29],
      ],
      triggers: [61, 62],
    },
    secondBackKeys,
  ),
  status: recordingStatus(batteryStatus(35, 36), 53, keyCodecs.H5ProCE),
  calibrationAt: 31,
  colours: {
    configIndexAt: 37,
    at: 38,
    zones: ['rgbHome', 'rgbLowerLeft', 'rgbLowerRight', 'rgbUpperLeft', 'rgbUpperRight'],
  },
};
