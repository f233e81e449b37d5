import { expect, it, vi } from 'vitest';
import type * as Models from '#common/models.ts';
import { reportRates } from './overview/report-rates.ts';
import { stickModels } from './sticks/stick-models.ts';
import { triggerModels } from './triggers/trigger-models.ts';

vi.mock('#common/models.ts', async (importOriginal) => {
  const original = await importOriginal<typeof Models>();
  const coarse = { deadzoneSteps: 1, curvePoints: 3 };
  const W4_8K = { ...original.models.W4_8K, sticks: coarse, triggers: coarse, hertz: [125, 2000] };
  return { ...original, models: { ...original.models, W4_8K } };
});

it('uses the facts of a model itself, even if its other settings come from a related model', () => {
  const coarse = { deadzoneSteps: 1, curvePoints: 3 };
  expect([stickModels.W4_8K, triggerModels.W4_8K]).toMatchObject([coarse, coarse]);
  expect(stickModels.H5ProCE).toMatchObject({ deadzoneSteps: 10, curvePoints: 5 });
  expect(reportRates.W4_8K?.rates.map(({ value }) => value)).toEqual([125, 2000]);
});
