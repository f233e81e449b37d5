import type { ControlsLayout, InputLayout } from '../input-report.ts';

/** The bits of the keys that games see, too. They are in three bytes, of which the first is at `at`. */
const gameKeys = (at: number): ControlsLayout['keys'] => ({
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
/** The bits of the keys that games don't see. Reports only have them once, as they are before the player's mappings. */
const backKeys: ControlsLayout['keys'] = { FL1: [[60, 0x08]], FR1: [[60, 0x10]], M: [[60, 0x20]] };

const REPORT_ID = 18;
/** Where reports have the keys before and after the player's mappings. The first byte also has the D-pad. */
const HELD_KEYS_AT = 58;
const MAPPED_KEYS_AT = 5;

/** What differs between families with dual input. Its sticks and triggers are those before the player's mappings. */
interface FamilyInput extends Omit<InputLayout, 'header' | 'keys' | 'hatAt' | 'mapped'> {
  /** The bits of the keys that only some of the families have. */
  extraKeys?: ControlsLayout['keys'];
}

/** Returns the layout of dual input: of the controls as the player holds them, and in `mapped` as games see them. */
export const dualInputLayout = ({ extraKeys, ...familyInput }: FamilyInput): InputLayout => ({
  header: [REPORT_ID],
  // Has the places of the held sticks and triggers.
  ...familyInput,
  keys: { ...gameKeys(HELD_KEYS_AT), ...backKeys, ...extraKeys },
  // The D-pad is in the lower half of the first byte of the keys.
  hatAt: HELD_KEYS_AT,
  mapped: {
    keys: gameKeys(MAPPED_KEYS_AT),
    hatAt: MAPPED_KEYS_AT,
    // Each axis of the sticks has one byte.
    axes: [[1], [2], [3], [4]],
    triggersAt: [8, 9],
  },
});
