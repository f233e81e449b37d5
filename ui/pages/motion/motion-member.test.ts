import { expect, it } from 'vitest';
import { stickResponses } from '#ui/core/sections/stick-responses.ts';
import { repaired } from '#ui/core/sections/repair.ts';
import { merged } from '#ui/core/utils/plain-records.ts';
import { motionMember } from './motion-member.ts';
import { motionModels } from './motion-models.ts';

it('makes sense of what a controller gives', () => {
  const read = (model: keyof typeof motionModels, held: object) => {
    const row = { ...motionModels[model], ...stickResponses[model] };
    const { otherwise, rules = {} } = motionMember('Aim', row);
    return repaired(rules, merged(otherwise, held), otherwise);
  };
  const none = { advanceMap: { outputType: 0 } };
  expect(read('W4_8K', none)).toMatchObject({ advanceMap: { outputType: 2 } });
  expect(read('Z9Pro', none)).toMatchObject(none);

  const odd = { orientation: 7, activateBehavior: 255, curve: { points: [] }, advanceMap: { mouseDpi: 130 } };
  expect(read('P6S', odd)).toMatchObject({
    orientation: 2,
    activateBehavior: 3,
    advanceMap: { mouseDpi: 100 },
    curve: { points: [{ x: 7 }, { x: 26 }, { x: 50 }, { x: 74 }, { x: 93 }] },
  });
});
