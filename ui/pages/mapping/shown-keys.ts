import { modelTableFor } from '#common/models.ts';
import type { ModelWithPage } from '#ui/core/tables/pages.ts';

interface ShownKeys {
  /** The names of the keys, separated by spaces. The tile shows the keys in two columns, row by row. */
  keys: string;
  hasShiftButton?: boolean;
  /** X must be held to open the Shift layer. Otherwise, a press is enough. */
  mustHoldX?: boolean;
}

const faceKeys = 'CRO CIR SQU TRI';
const twoKeys: ShownKeys = { keys: 'FL1 FR1' };
const V6: ShownKeys = { keys: `FL1 FR1 ${faceKeys}`, hasShiftButton: true, mustHoldX: true };

export const shownKeys = modelTableFor<ModelWithPage<'mapping'>, ShownKeys>({
  V6,
  Solvanta: { ...V6, mustHoldX: false },
  H5ProCE: { ...V6, keys: `FL1 FR1 FL2 FR2 ${faceKeys}` },
  W4_8K: { ...V6, keys: `FL1 FL2 FR2 FR1 FL3 FR3 ${faceKeys}` },
  Z9CE: { keys: 'FL1 FR1 Ext1 Ext2 Ext3 Ext4 Ext5 Ext6 Ext7', mustHoldX: true },
  Z9Pro: { keys: 'FL1 FR1 C1 C2 C3 C4 T1 T2 T3' },
  Z8MPro: { keys: V6.keys },
  Z8M2: twoKeys,
  P6S: V6,
  Z9XS: twoKeys,
});
