import { rowsFor } from '#common/models.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';
import type { Section } from '#ui/core/tables/products.ts';

interface Board {
  /** The controller's lights or its screen, on the left of its picture. */
  first: 'rgb' | 'screen';
  /** On the right of it. */
  third: 'motion' | 'motors';
  /** What stands there when the controller hides its motion. Otherwise that makes no difference. */
  withoutMotion?: 'motors' | 'nothing';
  /** It can't be set yet. */
  comingSoon?: Section;
}

const usual: Board = { first: 'rgb', third: 'motion' };
const vibrating: Board = { first: 'rgb', third: 'motors' };

export const boards = rowsFor<ModelWith<'overview'>, Board>({
  V6: usual,
  Solvanta: { ...usual, comingSoon: 'motion' },
  V7: usual,
  Z9CE: { ...usual, withoutMotion: 'nothing' },
  H5ProCE: { ...usual, withoutMotion: 'motors' },
  Z9Pro: usual,
  Z8MPro: usual,
  Z8M2: vibrating,
  P6S: { first: 'screen', third: 'motion' },
  Z9XS: vibrating,
});

/** The sections round the controller, from place to place. */
export function tilesOf({ first, third, withoutMotion }: Board, hidden: unknown): Section[] {
  const isHidden = withoutMotion && Array.isArray(hidden) && hidden.includes('/motion');
  const shown = isHidden ? withoutMotion : third;
  return [first, ...(shown === 'nothing' ? [] : [shown]), 'triggers', 'sticks', 'mapping'];
}
