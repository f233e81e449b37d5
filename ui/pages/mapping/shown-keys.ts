import { rowsFor } from '#common/models.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';

/** What the overview shows of a model's keys. */
interface ShownKeys {
  /** In lines of two. */
  keys: readonly string[];
  /** A button leads to the Shift layer. */
  hasShiftButton?: boolean;
  /** X leads there when it is held, which the bottom bar tells. Elsewhere a press is enough. */
  isXHeld?: boolean;
}

const keys = (names: string): readonly string[] => names.split(' ');
const face = 'CRO CIR SQU TRI';

const lone: ShownKeys = { keys: keys('FL1 FR1') };
const V6: ShownKeys = { keys: keys(`FL1 FR1 ${face}`), hasShiftButton: true, isXHeld: true };

export const shownKeys = rowsFor<ModelWith<'mapping'>, ShownKeys>({
  V6,
  Solvanta: { ...V6, isXHeld: false },
  H5ProCE: { ...V6, keys: keys(`FL1 FR1 FL2 FR2 ${face}`) },
  W4_8K: { ...V6, keys: keys(`FL1 FL2 FR2 FR1 FL3 FR3 ${face}`) },
  Z9CE: { keys: keys('FL1 FR1 Ext1 Ext2 Ext3 Ext4 Ext5 Ext6 Ext7'), isXHeld: true },
  Z9Pro: { keys: keys('FL1 FR1 C1 C2 C3 C4 T1 T2 T3') },
  Z8MPro: { keys: V6.keys },
  Z8M2: lone,
  P6S: V6,
  Z9XS: lone,
});
