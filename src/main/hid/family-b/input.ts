import { dualInput } from '../common/dual-input.ts';
import { batteryStatus, recordingStatus, type InputModel } from '../common/input-model.ts';
import { keyCodecs } from '../common/key-codes.ts';

export const inputZ9CE: InputModel = {
  controls: dualInput(
    {
      axes: [
        [54, 50],
        [55, 51],
        [56, 52],
        [57, 53],
      ],
      triggers: [62, 63],
    },
    {
      Ext1: [61, 1],
      Ext2: [61, 2],
      Ext3: [61, 4],
      Ext4: [61, 8],
      Ext5: [61, 16],
      Ext6: [61, 32],
      Ext7: [61, 64],
    },
  ),
  status: recordingStatus(batteryStatus(27, 28), 29, keyCodecs.Z9CE),
  calibrationAt: 25,
  colours: {
    configIndexAt: 30,
    at: 31,
    zones: ['Panel1', 'Panel2', 'Panel3', 'Panel4', 'Panel5', 'Home'],
  },
};
