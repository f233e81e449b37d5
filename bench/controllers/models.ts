import type { KnownModel } from '#common/models.ts';
import { v6 } from './v6/family.ts';
import { z9ce } from './z9ce.ts';
import { h5ProCE } from './h5-pro-ce.ts';
import { w4_8K } from './w4-8k.ts';
import type { Family } from './family.ts';
import { nativeModels } from './native/models.ts';
import { z9Lite } from './z9-lite.ts';

/** The family as which each model is simulated. `devices.ts` has the same names of models. */
export const models: Readonly<Record<KnownModel, Family> & Record<string, Family>> = {
  V6: v6,
  Z9Lite: z9Lite,
  Z9CE: z9ce,
  H5ProCE: h5ProCE,
  W4_8K: w4_8K,
  ...nativeModels,
};
