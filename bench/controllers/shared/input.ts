import type { ControlsLayout, InputLayout } from '../input-report.ts';

/**
 * The positions of the keys that are reported both as they are held and as games see them: in three bytes from this one
 * on.
 */
const commonKeys = (at: number): ControlsLayout['keys'] => ({
  SQU: [[at, 0x10]],
  CRO: [[at, 0x20]],
  CIR: [[at, 0x40]],
  TRI: [[at, 0x80]],
  L1: [[at + 1, 0x01]],
  R1: [[at + 1, 0x02]],
  L2: [[at + 1, 0x04]],
  R2: [[at + 1, 0x08]],
  Sel: [[at + 1, 0x10]],
  Sta: [[at + 1, 0x20]],
  L3: [[at + 1, 0x40]],
  R3: [[at + 1, 0x80]],
  PS: [[at + 2, 0x01]],
  Camera: [[at + 2, 0x02]],
});
const backKeys: ControlsLayout['keys'] = { FL1: [[60, 0x08]], FR1: [[60, 0x10]], M: [[60, 0x20]] };

/**
 * The layout of input reports with two sets of controls: as games see them, and as they are held. The further keys are
 * only in the second one.
 */
export const dualInput = ({
  furtherKeys,
  ...layout
}: Omit<InputLayout, 'header' | 'keys' | 'hat' | 'mapped'> & {
  furtherKeys?: ControlsLayout['keys'];
}): InputLayout => ({
  header: [18],
  keys: { ...commonKeys(58), ...backKeys, ...furtherKeys },
  hat: 58,
  mapped: { keys: commonKeys(5), hat: 5, axes: [[1], [2], [3], [4]], triggers: [8, 9] },
  ...layout,
});
