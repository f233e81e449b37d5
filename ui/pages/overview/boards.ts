import { modelTableFor } from '#common/models.ts';
import type { ModelWithPage } from '#ui/core/tables/pages.ts';
import type { SettingsPage } from '#ui/core/tables/products.ts';

/** The tiles around the controller's picture. Those in the lower row are the same for all models. */
interface Board {
  upperLeft: 'rgb' | 'screen';
  upperRight: 'motion' | 'motors';
  /** Replaces the motion tile if the controller's features hide the motion page. By default, the tile stays. */
  insteadOfHiddenMotion?: 'motors' | 'nothing';
  /** The settings of this page don't exist yet. Its tile only shows a preview of them. */
  comingSoon?: SettingsPage;
}

const usual: Board = { upperLeft: 'rgb', upperRight: 'motion' };
const withMotors: Board = { upperLeft: 'rgb', upperRight: 'motors' };

export const boards = modelTableFor<ModelWithPage<'overview'>, Board>({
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

/** The pages that have a tile on the overview, the upper row first. `hiddenMenus` are paths such as "/motion". */
export function pagesWithTile(board: Board, hiddenMenus: readonly string[] = []): SettingsPage[] {
  const isMotionHidden = hiddenMenus.includes('/motion');
  const upperRight = (isMotionHidden && board.insteadOfHiddenMotion) || board.upperRight;
  const upperRow = upperRight === 'nothing' ? [board.upperLeft] : [board.upperLeft, upperRight];
  return [...upperRow, 'triggers', 'sticks', 'mapping'];
}
