import { models, type ModelName } from '#common/models.ts';
import type { ResponseKind } from './response.ts';

const sliderSteps = { Deadzone: 1, AntiDeadzone: 1 };
const coarse: ResponseKind = { ...models.V6.sticks, sliderSteps };
const fine: ResponseKind = { ...models.Z9CE.sticks, sliderSteps };

/** How each model stores the responses of its sticks, and of the gyro that acts as one. */
export const stickResponses = {
  ...{ V6: coarse, Solvanta: coarse, Z9Pro: coarse, Z8MPro: coarse, Z8M2: coarse },
  V7: { ...models.V7.sticks, sliderSteps: { ...sliderSteps, AntiDeadzone: 10 } },
  ...{ Z9CE: fine, H5ProCE: fine, W4_8K: fine, P6S: fine },
  Z9XS: { ...models.Z9XS.sticks, sliderSteps },
} satisfies Partial<Record<ModelName, ResponseKind>>;
