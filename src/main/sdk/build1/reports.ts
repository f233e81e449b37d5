import type { InputModel } from '../../drivers/input/input-model.ts';
import { inputParser } from '../../drivers/input/input-report.ts';
import { beginsWith, type VendorReports } from '../native-model.ts';

/** How a report of the input begins. */
export const INPUT = [6, 26, 10, 3] as const;
const isChange = beginsWith([6, 5, 10, 13]);
const FLAGS_AT = 4;

/** By the bits that tell of them. */
const sections: readonly (readonly [bits: number, name: string])[] = [
  [0x14, 'KeyProfiles'],
  [0x02, 'Sticks'],
  [0x20, 'BasicInfo'],
  [0xc0, 'Light'],
];

export const reportsV1: VendorReports = {
  usagePage: 0xffa0,
  interface: 1,
  isInput: beginsWith(INPUT),
  watch: () => (report) =>
    isChange(report)
      ? { changed: [[1, sections.filter(([bits]) => report[FLAGS_AT]! & bits).map(([, name]) => name)]] }
      : undefined,
  vibrate: (left, right) => [7, 7, 10, 4, left, right, 0, 0],
};

/** With so many lights. */
export const inputV1 = (lights: number): InputModel => ({
  controls: inputParser({
    length: 15,
    axes: [[4], [5], [6], [7]],
    triggers: [8, 9],
    hat: { at: 11, shift: 4, clockwise: '462a8915' },
    buttons: {
      CIR: [10, 1],
      CRO: [10, 2],
      TRI: [10, 4],
      SQU: [10, 8],
      L1: [10, 16],
      L2: [10, 32],
      L3: [10, 64],
      R1: [10, 128],
      R2: [11, 1],
      R3: [11, 2],
      Share: [11, 4],
      Options: [11, 8],
      Home: [12, 1],
      Camera: [12, 2],
      M: [12, 4],
      FL1: [13, 1],
      FR1: [13, 2],
      T1: [13, 4],
      T2: [13, 8],
      T3: [13, 16],
      C1: [13, 32],
      C2: [13, 64],
      C3: [13, 128],
      C4: [14, 1],
    },
  }),
  colours: { at: 27, zones: Array.from({ length: lights }, (_, index) => `rgb${index}`) },
});
