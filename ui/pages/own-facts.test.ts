import { expect, it, vi } from 'vitest';
import type * as Models from '#common/models.ts';
import { rateSettings } from './overview/report-rates.ts';
import { stickModels } from './sticks/stick-models.ts';
import { triggerModels } from './triggers/trigger-models.ts';

vi.mock('#common/models.ts', async (importOriginal) => {
  const original = await importOriginal<typeof Models>();
  const coarse = { stepsPerPercent: 1, curvePointCount: 3 };
  const W4_8K = { ...original.modelFacts.W4_8K, sticks: coarse, triggers: coarse, pollingRates: [125, 2000] };
  return { ...original, modelFacts: { ...original.modelFacts, W4_8K } };
});

it('uses the facts of a model itself, even if its other settings come from a related model', () => {
  const coarse = { stepsPerPercent: 1, curvePointCount: 3 };
  expect([stickModels.W4_8K, triggerModels.W4_8K]).toMatchObject([coarse, coarse]);
  expect(stickModels.H5ProCE).toMatchObject({ stepsPerPercent: 10, curvePointCount: 5 });
  expect(rateSettings.W4_8K?.rates.map(({ value }) => value)).toEqual([125, 2000]);
});
