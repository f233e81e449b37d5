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

/** The order counts: every look-up takes the first match. */
export const modelTable: DeepReadonly<ModelEntry[]> = [
  ...v6,
  z9Pro,
  yqDongle,
  z8MPro,
  z9Lite,
  ...h5se,
  ...z8m2,
  ...p6s,
  z9xs,
  z9ce,
  ...h5ProCE,
  ...w4_8k,
];
