import { modelFacts, modelTableFor, addModelFacts } from '#common/models.ts';
import type { ModelWithPage } from '../tables/pages.ts';
import type { ResponseKind } from './response.ts';

type Sliders = Pick<ResponseKind, 'sliderSteps'>;

const singleSteps: Sliders = { sliderSteps: { Deadzone: 1, AntiDeadzone: 1 } };

/** For each model, what the response of its sticks can be. The same applies to a gyro that works as a stick. */
export const stickResponses = addModelFacts(
  modelTableFor<ModelWithPage<'sticks'>, Sliders>({
    V6: singleSteps,
    V7: { sliderSteps: { Deadzone: 1, AntiDeadzone: 10 } },
    Z9CE: singleSteps,
    H5ProCE: singleSteps,
    Z9Pro: singleSteps,
    Z8MPro: singleSteps,
    Z8M2: singleSteps,
    P6S: singleSteps,
    Z9XS: singleSteps,
  }),
  (name) => modelFacts[name].sticks,
);
