import type { InputModel } from '../../drivers/input/input-model.ts';
import { inputParser } from '../../drivers/input/input-report.ts';
import { startsWithBytes, type VendorReports } from '../native-model.ts';

export const INPUT_START = [6, 26, 10, 3] as const;
/** A change report tells that the player has changed settings on the controller. */
const isChangeReport = startsWithBytes([6, 5, 10, 13]);
const CHANGED_SECTIONS_AT = 4;

/** The bits of each section in a change report. The section has changed if at least one of them is set. */
const bitsBySection = { KeyProfiles: 0x14, Sticks: 0x02, BasicInfo: 0x20, Light: 0xc0 };

function changedSectionsIn(changeReport: Uint8Array): string[] {
  const changedBits = changeReport[CHANGED_SECTIONS_AT]!;
  const sections = Object.entries(bitsBySection).filter(([, bits]) => (changedBits & bits) !== 0);
  return sections.map(([name]) => name);
}

/** Controllers of this build have a single slot. */
const ONLY_SLOT = 1;

export const reportsBuild1: VendorReports = {
  usagePage: 0xffa0,
  interface: 1,
  isInput: startsWithBytes(INPUT_START),
  createChangeDetector: () => (report) =>
    isChangeReport(report) ? { sections: [[ONLY_SLOT, changedSectionsIn(report)]] } : undefined,
  vibrate: (left, right) => [7, 7, 10, 4, left, right, 0, 0],
};

export const inputBuild1 = ({ lightCount }: { lightCount: number }): InputModel => ({
  controls: inputParser({
    length: 15,
    axes: [[4], [5], [6], [7]],
    triggers: [8, 9],
    hat: { at: 11, shift: 4, clockwise: '462a8915' },
    // For each button, the offset of its byte, and its bit in that byte.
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
