import { models, type ModelName } from '#common/models.ts';
import { ByThemes, type EditionLayout } from '#ui/widgets/pictures/edition-layouts.ts';
import type { ResponseKind } from '#ui/core/sections/response.ts';
import type { Side } from '#ui/core/sections/side.ts';

export interface StickModel extends ResponseKind {
  /** The parts of the picture that show the sticks, for editions that don't name their own. */
  views: EditionLayout['Sticks'];
  /** The tabs where the points of a custom curve can be typed, too. */
  pointFields?: readonly Side[];
  /** How finely the controller reports its sticks can be chosen. */
  hasResolution?: boolean;
  /** Where a stick rests can be corrected. */
  hasCentre?: boolean;
  /** Also the advanced settings, and the dead zone among them, explain themselves. */
  hasMoreTips?: boolean;
}

const coarse: StickModel = {
  ...models.V6.sticks,
  sliderStep: 1,
  views: { Left: { ViewBox: '282 158 230 230' }, Right: { ViewBox: '463 230 230 230' } },
};

const fine: StickModel = {
  ...coarse,
  ...models.Z9CE.sticks,
  minGap: 100,
  pointFields: ['Left', 'Right'],
  hasResolution: true,
  hasCentre: true,
};

export const stickModels = {
  V6: coarse,
  Z9CE: {
    ...fine,
    views: { Left: { ViewBox: '325 214 232 232' }, Right: { ViewBox: '472 214 232 232' } },
    hasMoreTips: true,
  },
  H5ProCE: { ...fine, views: ByThemes['H5ProCE/H5Pro']!.Sticks },
  W4_8K: { ...fine, views: ByThemes['W4_8K/Black']!.Sticks, pointFields: ['Left'], hasCentre: false },
} satisfies Partial<Record<ModelName, StickModel>>;
