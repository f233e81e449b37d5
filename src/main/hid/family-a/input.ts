import { backKeys, inputParser, usualKeys } from '../common/input-report.ts';
import type { InputModel } from '../common/input-model.ts';

const usual = usualKeys(5);

function recordKeyV6(bits: number): string {
  if (bits & 16) return 'FL1';
  return bits & 32 ? 'FR1' : '';
}

export const inputV6: InputModel = {
  controls: inputParser({
    length: 63,
    ...usual,
    axes: [[1], [2], [3], [4]],
    triggers: [8, 9],
    buttons: { ...usual.buttons, ...backKeys },
  }),
  status: {
    places: [
      [35, 255],
      [36, 255],
      [53, 0x33],
    ],
    liveState: (report) => ({
      chargeState: report[35]!,
      batteryLevel: report[36]!,
      macroRecordState: (report[53]! & 3) !== 0,
      recordKey: recordKeyV6(report[53]!),
    }),
  },
  colours: {
    configIndexAt: 37,
    at: 38,
    zones: ['rgbHome', 'rgbLowerLeft', 'rgbLowerRight', 'rgbUpperLeft', 'rgbUpperRight'],
  },
};

export const inputZ9Lite: InputModel = {
  controls: inputParser({
    length: 21,
    axes: [
      [7, 6],
      [9, 8],
      [11, 10],
      [13, 12],
    ],
    signedAxes: true,
    hat: { at: 2, clockwise: '198a2645' },
    triggers: [4, 5],
    buttons: {
      Share: [2, 16],
      Options: [2, 32],
      L3: [2, 64],
      R3: [2, 128],
      L1: [3, 1],
      R1: [3, 2],
      Home: [3, 4],
      CRO: [3, 16],
      CIR: [3, 32],
      SQU: [3, 64],
      TRI: [3, 128],
      L2: [4, 255],
      R2: [5, 255],
      M: [14, 1],
      Camera: [14, 2],
      FL1: [14, 4],
      FR1: [14, 8],
      RealB: [20, 1],
    },
  }),
  status: {
    places: [
      [14, 16],
      [18, 255],
      [19, 255],
    ],
    liveState: (report) => ({
      l3Raw: report[18] === 1,
      r3Raw: report[19] === 1,
      turboOn: (report[14]! & 16) !== 0,
    }),
  },
  colours: { at: 15, zones: ['rgb'] },
};
