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
  for (const model of ['H5ProCE', 'W4_8K'] as const)
    expect(read(model, none), model).toMatchObject({ advanceMap: { outputType: 2 } });
  for (const model of ['V6', 'V7', 'Z9CE', 'Z9Pro', 'Z9XS'] as const)
    expect(read(model, none), model).toMatchObject(none);

  const odd = { orientation: 7, activateBehavior: 255, curve: { points: [] }, advanceMap: { mouseDpi: 130 } };
  expect(read('P6S', odd)).toMatchObject({
    orientation: 2,
    activateBehavior: 3,
    advanceMap: { mouseDpi: 100 },
    curve: { points: [{ x: 7 }, { x: 26 }, { x: 50 }, { x: 74 }, { x: 93 }] },
  });
});
