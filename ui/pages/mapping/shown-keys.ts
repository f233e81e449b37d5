import { rowsFor } from '#common/models.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';

/** The keys that the overview shows for a model, and how it opens the Shift layer. */
interface ShownKeys {
  /** Shown in two columns, row by row. */
  keys: readonly string[];
  /** There is a button that opens the Shift layer. */
  hasShiftButton?: boolean;
  /** X opens the Shift layer only when it is held, as the bottom bar says. Otherwise, a press is enough. */
  mustHoldX?: boolean;
}

const namesIn = (names: string): readonly string[] => names.split(' ');
const faceKeys = 'CRO CIR SQU TRI';

const twoKeys: ShownKeys = { keys: namesIn('FL1 FR1') };
const V6: ShownKeys = { keys: namesIn(`FL1 FR1 ${faceKeys}`), hasShiftButton: true, mustHoldX: true };

export const shownKeys = rowsFor<ModelWith<'mapping'>, ShownKeys>({
  V6,
  Solvanta: { ...V6, mustHoldX: false },
  H5ProCE: { ...V6, keys: namesIn(`FL1 FR1 FL2 FR2 ${faceKeys}`) },
  W4_8K: { ...V6, keys: namesIn(`FL1 FL2 FR2 FR1 FL3 FR3 ${faceKeys}`) },
  Z9CE: { keys: namesIn('FL1 FR1 Ext1 Ext2 Ext3 Ext4 Ext5 Ext6 Ext7'), mustHoldX: true },
  Z9Pro: { keys: namesIn('FL1 FR1 C1 C2 C3 C4 T1 T2 T3') },
  Z8MPro: { keys: V6.keys },
  Z8M2: twoKeys,
  P6S: V6,
  Z9XS: twoKeys,
});
