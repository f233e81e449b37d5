import { rowsFor } from '#common/models.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';
import type { Section } from '#ui/core/tables/products.ts';

/** Which tiles a model's overview shows around the controller. The three in the lower row are always the same. */
interface Board {
  upperLeft: 'rgb' | 'screen';
  upperRight: 'motion' | 'motors';
  /** Replaces the motion tile if that section is hidden for the controller. Without this, the tile is always shown. */
  insteadOfHiddenMotion?: 'motors' | 'nothing';
  /** This section has no settings yet: its tile only shows a preview. */
  comingSoon?: Section;
}

const usual: Board = { upperLeft: 'rgb', upperRight: 'motion' };
const withMotors: Board = { upperLeft: 'rgb', upperRight: 'motors' };

export const boards = rowsFor<ModelWith<'overview'>, Board>({
  V6: usual,
  Solvanta: { ...usual, comingSoon: 'motion' },
  V7: usual,
  Z9CE: { ...usual, insteadOfHiddenMotion: 'nothing' },
  H5ProCE: { ...usual, insteadOfHiddenMotion: 'motors' },
  Z9Pro: usual,
  Z8MPro: usual,
  Z8M2: withMotors,
  P6S: { upperLeft: 'screen', upperRight: 'motion' },
  Z9XS: withMotors,
});

/** The sections that have a tile, row by row. `hiddenMenus` comes from the controller's features. */
export function tilesOf(
  { upperLeft, upperRight, insteadOfHiddenMotion }: Board,
  hiddenMenus: unknown,
): Section[] {
  const isMotionHidden = Array.isArray(hiddenMenus) && hiddenMenus.includes('/motion');
  const shownUpperRight = (isMotionHidden && insteadOfHiddenMotion) || upperRight;
  return [
    upperLeft,
    ...(shownUpperRight === 'nothing' ? [] : [shownUpperRight]),
    'triggers',
    'sticks',
    'mapping',
  ];
}
