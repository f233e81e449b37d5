import type { ModelName } from '#common/models.ts';
import { H5ProCE } from './h5-pro-ce.ts';
import type { LightModel } from './light-model.ts';
import { V7 } from './v7.ts';
import { W4_8K } from './w4-8k.ts';
import { Z9CE } from './z9ce.ts';

/** They keep lights for each slot. */
export const slotLightModels = { Z9CE, H5ProCE, W4_8K, V7 } satisfies Partial<Record<ModelName, LightModel>>;
