import type { InputModel } from '../../drivers/input/input-model.ts';
import { inputParser } from '../../drivers/input/input-report.ts';
import { startsWithBytes, type VendorReports } from '../native-model.ts';

/** The first bytes of an input report. */
export const INPUT_START = [6, 26, 10, 3] as const;
/** The controller sends such a report when the player has changed a setting there. */
const isChangeReport = startsWithBytes([6, 5, 10, 13]);
const CHANGED_SECTIONS_AT = 4;

/** The sections that have changed if one of these bits is set. */
const sectionBits: readonly (readonly [bits: number, name: string])[] = [
  [0x14, 'KeyProfiles'],
  [0x02, 'Sticks'],
  [0x20, 'BasicInfo'],
  [0xc0, 'Light'],
];
const changedSections = (flags: number): string[] =>
  sectionBits.filter(([bits]) => flags & bits).map(([, name]) => name);

export const reportsBuild1: VendorReports = {
  usagePage: 0xffa0,
  interface: 1,
  isInput: startsWithBytes(INPUT_START),
  createChangeDetector: () => (report) =>
    isChangeReport(report) ? { sections: [[1, changedSections(report[CHANGED_SECTIONS_AT]!)]] } : undefined,
  vibrate: (left, right) => [7, 7, 10, 4, left, right, 0, 0],
};

export const inputBuild1 = (lightCount: number): InputModel => ({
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
  colours: { at: 27, zones: Array.from({ length: lightCount }, (_, index) => `rgb${index}`) },
});
