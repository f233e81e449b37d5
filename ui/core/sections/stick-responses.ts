import { models, rowsFor } from '#common/models.ts';
import type { ModelWith } from '../tables/pages.ts';
import type { ResponseKind } from './response.ts';

const sliderSteps = { Deadzone: 1, AntiDeadzone: 1 };
const coarse: ResponseKind = { ...models.V6.sticks, sliderSteps };
const fine: ResponseKind = { ...models.Z9CE.sticks, sliderSteps };

/** How each model stores the responses of its sticks, and of the gyro that acts as one. */
export const stickResponses = rowsFor<ModelWith<'sticks'>, ResponseKind>({
  V6: coarse,
  V7: { ...models.V7.sticks, sliderSteps: { ...sliderSteps, AntiDeadzone: 10 } },
  Z9CE: fine,
  H5ProCE: fine,
  Z9Pro: coarse,
  Z8MPro: coarse,
  Z8M2: coarse,
  P6S: fine,
  Z9XS: { ...models.Z9XS.sticks, sliderSteps },
});
