import { models, rowsFor, withFacts } from '#common/models.ts';
import type { ModelWith } from '../tables/pages.ts';
import type { ResponseKind } from './response.ts';

type Sliders = Pick<ResponseKind, 'sliderSteps'>;

const singleSteps: Sliders = { sliderSteps: { Deadzone: 1, AntiDeadzone: 1 } };

/** How each model stores the responses of its sticks. They also hold for a gyro that works as a stick. */
export const stickResponses = withFacts(
  rowsFor<ModelWith<'sticks'>, Sliders>({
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
  (name) => models[name].sticks,
);
