import type { InputLayout } from '../input-report.ts';

export const input: InputLayout = {
  mark: [18],
  keys: {
    SQU: [[5, 0x10]],
    CRO: [[5, 0x20]],
    CIR: [[5, 0x40]],
    TRI: [[5, 0x80]],
    L1: [[6, 0x01]],
    R1: [[6, 0x02]],
    L2: [[6, 0x04]],
    R2: [[6, 0x08]],
    Sel: [[6, 0x10]],
    Sta: [[6, 0x20]],
    L3: [[6, 0x40]],
    R3: [[6, 0x80]],
    PS: [[7, 0x01]],
    Camera: [[7, 0x02]],
    FL1: [[60, 0x08]],
    FR1: [[60, 0x10]],
    M: [[60, 0x20]],
  },
  parts: [{ hat: 5, axes: [[1], [2], [3], [4]], triggers: [8, 9] }],
  battery: [35, 36],
  lights: 37,
  macro: { at: 53, value: (key) => (key === 2 ? 0x21 : 0x11) },
};
