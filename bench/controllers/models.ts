import type { KnownModel } from '#common/models.ts';
import { familyA } from './family-a/family.ts';
import { familyB } from './family-b.ts';
import { familyC } from './family-c.ts';
import { familyD } from './family-d.ts';
import type { Family } from './family.ts';
import { nativeModels } from './native/models.ts';
import { z9Lite } from './z9-lite.ts';

/** What can be plugged in, by the catalogue's names. Product ids, editions and firmware come from there. */
export const models: Readonly<Record<KnownModel, Family> & Record<string, Family>> = {
  V6: familyA,
  Z9Lite: z9Lite,
  Z9CE: familyB,
  H5ProCE: familyC,
  W4_8K: familyD,
  ...nativeModels,
};
