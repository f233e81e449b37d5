import type { Family } from './family.ts';

/** This controller only sends input. L3, R3 and CIR have a second bit for the switch below them. */
export const z9Lite: Family = {
  inputLayout: {
    header: [16, 20],
    keys: {
      Up: [[2, 0x01]],
      Under: [[2, 0x02]],
      Left: [[2, 0x04]],
      Right: [[2, 0x08]],
      Sel: [[2, 0x10]],
      Sta: [[2, 0x20]],
      L3: [
        [2, 0x40],
        [18, 1],
      ],
      R3: [
        [2, 0x80],
        [19, 1],
      ],
      L1: [[3, 0x01]],
      R1: [[3, 0x02]],
      PS: [[3, 0x04]],
      CRO: [[3, 0x10]],
      CIR: [
        [3, 0x20],
        [20, 1],
      ],
      SQU: [[3, 0x40]],
      TRI: [[3, 0x80]],
      M: [[14, 0x01]],
      Camera: [[14, 0x02]],
      FL1: [[14, 0x04]],
      FR1: [[14, 0x08]],
    },
    axes: [
      [7, 6],
      [9, 8],
      [11, 10],
      [13, 12],
    ],
    signed: true,
    triggersAt: [4, 5],
    lightsAt: 15,
  },
  lights: () => [0x00, 0xc8, 0xff],
};
