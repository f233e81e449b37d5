import { expect, it } from 'vitest';
import { repaired } from '#ui/core/sections/repair.ts';
import { applyChanges } from '#ui/core/utils/plain-objects.ts';
import { motionMember } from './motion-member.ts';
import { motionModels } from './motion-models.ts';

it('replaces values that a controller should not report', () => {
  const read = (model: keyof typeof motionModels, reported: object) => {
    const { defaultValue, rules = {} } = motionMember('Aim', motionModels[model]);
    return repaired(rules, applyChanges(defaultValue, reported), defaultValue);
  };
  const noOutput = { advanceMap: { outputType: 0 } };
  for (const model of ['H5ProCE', 'W4_8K'] as const)
    expect(read(model, noOutput), model).toMatchObject({ advanceMap: { outputType: 2 } });
  for (const model of ['V6', 'V7', 'Z9CE', 'Z9Pro', 'Z9XS'] as const)
    expect(read(model, noOutput), model).toMatchObject(noOutput);

  const invalid = {
    orientation: 7,
    activateBehavior: 255,
    curve: { points: [] },
    advanceMap: { mouseDpi: 130 },
  };
  expect(read('P6S', invalid)).toMatchObject({
    orientation: 2,
    activateBehavior: 3,
    advanceMap: { mouseDpi: 100 },
    curve: { points: [{ x: 7 }, { x: 26 }, { x: 50 }, { x: 74 }, { x: 93 }] },
  });
});
