import { models, rowsFor, withFacts } from '#common/models.ts';
import type { ModelWith } from '../tables/pages.ts';
import type { ResponseKind } from './response.ts';

type Sliders = Pick<ResponseKind, 'sliderSteps'>;

const whole: Sliders = { sliderSteps: { Deadzone: 1, AntiDeadzone: 1 } };

/** How each model stores the responses of its sticks, and of the gyro that acts as one. */
export const stickResponses = withFacts(
  rowsFor<ModelWith<'sticks'>, Sliders>({
    V6: whole,
    V7: { sliderSteps: { Deadzone: 1, AntiDeadzone: 10 } },
    Z9CE: whole,
    H5ProCE: whole,
    Z9Pro: whole,
    Z8MPro: whole,
    Z8M2: whole,
    P6S: whole,
    Z9XS: whole,
  }),
  (name) => models[name].sticks,
);
