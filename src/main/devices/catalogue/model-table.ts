import type { KnownModel } from '#common/models.ts';
import { h5ProCE } from './models/h5-pro-ce.ts';
import { h5se } from './models/h5se.ts';
import { p6s } from './models/p6s.ts';
import { v6 } from './models/v6.ts';
import { w4_8k } from './models/w4-8k.ts';
import { yqDongle } from './models/yq-dongle.ts';
import { z8MPro } from './models/z8m-pro.ts';
import { z8m2 } from './models/z8m2.ts';
import { z9Lite } from './models/z9-lite.ts';
import { z9Pro } from './models/z9-pro.ts';
import { z9ce } from './models/z9ce.ts';
import { z9xs } from './models/z9xs.ts';
import type { DeepReadonly } from './read-only.ts';
import type { ModelEntry } from './types.ts';

/** The entries by model. The compiler reports a model without an entry. */
const entriesByModel = {
  V6: v6,
  Z9Pro: z9Pro,
  yqDongle,
  Z8MPro: z8MPro,
  Z9Lite: z9Lite,
  h5se,
  Z8M2: z8m2,
  P6S: p6s,
  Z9XS: z9xs,
  Z9CE: z9ce,
  H5ProCE: h5ProCE,
  W4_8K: w4_8k,
} satisfies Record<KnownModel | 'yqDongle' | 'h5se', ModelEntry | ModelEntry[]>;

/** The catalogue: all models and receivers. Their order matters, as every look-up takes the first match. */
export const modelTable: DeepReadonly<ModelEntry[]> = Object.values(entriesByModel).flat();
