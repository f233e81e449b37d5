import type { ModelName } from '#common/models.ts';
import type { Section } from '#ui/core/tables/products.ts';

export interface Board {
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
const withMotors: Board = { ...usual, withoutMotion: 'motors' };

export const boards = {
  ...{ V6: usual, V7: usual, Z9Pro: usual, Z8MPro: usual },
  ...{ W4_8K: withMotors, H5ProCE: withMotors, Z9CE: { ...usual, withoutMotion: 'nothing' } },
  ...{ Z8M2: vibrating, Z9XS: vibrating },
  P6S: { first: 'screen', third: 'motion' },
  Solvanta: { ...usual, comingSoon: 'motion' },
} satisfies Partial<Record<ModelName, Board>>;

/** The sections round the controller, from place to place. */
export function tilesOf({ first, third, withoutMotion }: Board, hidden: unknown): Section[] {
  const isHidden = withoutMotion && Array.isArray(hidden) && hidden.includes('/motion');
  const shown = isHidden ? withoutMotion : third;
  return [first, ...(shown === 'nothing' ? [] : [shown]), 'triggers', 'sticks', 'mapping'];
}
