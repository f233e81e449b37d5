import { modelTableFor } from '#common/models.ts';
import type { ModelWithPage } from '../../tables/pages.ts';
import { H5ProCE } from './h5-pro-ce.ts';
import { Solvanta, V6, type KeyFrameModel } from './key-frame-lights.ts';
import type { LightModel } from './light-model.ts';
import { Z8M2, Z8MPro, Z9Pro, Z9XS } from './section-lights.ts';
import { V7 } from './v7.ts';
import { W4_8K } from './w4-8k.ts';
import { Z9CE } from './z9ce.ts';

/** Some models store animations, which the player can edit. The others have fixed modes, such as breathing. */
export const lightModels = modelTableFor<ModelWithPage<'rgb'>, KeyFrameModel | LightModel>({
  V6,
  Solvanta,
  V7,
  Z9CE,
  H5ProCE,
  W4_8K,
  Z9Pro,
  Z8MPro,
  Z8M2,
  Z9XS,
});
