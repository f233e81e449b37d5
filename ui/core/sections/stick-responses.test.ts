import { expect, it } from 'vitest';
import { models, type ModelFacts, type ModelName } from '#common/models.ts';
import { reportRates } from '#ui/pages/overview/report-rates.ts';
import { stickResponses } from './stick-responses.ts';

it.each(Object.entries(models) as [ModelName, ModelFacts][])(
  'shows a %s as it stores its settings',
  (name, { sticks, hertz }) => {
    const responses: Partial<Record<ModelName, object>> = stickResponses;
    if (responses[name]) expect(responses[name]).toMatchObject(sticks);
    if (hertz) expect(reportRates[name]?.rates.map((rate) => rate.hertz)).toEqual(hertz);
  },
);
