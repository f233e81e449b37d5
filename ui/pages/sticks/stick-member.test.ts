import { expect, it } from 'vitest';
import { repaired } from '#ui/core/sections/repair.ts';
import { applyChanges } from '#ui/core/utils/plain-objects.ts';
import { stickMember } from './stick-member.ts';
import { stickModels } from './stick-models.ts';

const points = (...coordinates: [x: number, y: number][]) => coordinates.map(([x, y]) => ({ x, y }));

it('replaces invalid values for models that may report them', () => {
  const invalid = {
    deadzone: { beginDeadzone: 'abc', endDeadzone: 1500 },
    curve: { type: 5, curvature: 37.5, points: [...points([5, 5], [120, 30], [50, 50], [60, 60]), null] },
    advanceMap: { outputType: 9, wheelMapping: { up: '' } },
  };
  const read = (model: 'P6S' | 'V6') => {
    const { defaultValue, rules = {} } = stickMember('Left', stickModels[model]);
    return repaired(rules, applyChanges(defaultValue, invalid), defaultValue);
  };
  expect(read('P6S')).toMatchObject({
    deadzone: { beginDeadzone: 50, endDeadzone: 1000, endAntiDeadzone: 1000 },
    curve: { type: 3, curvature: 37.5, points: points([5, 5], [100, 30], [50, 50], [60, 60], [93, 93]) },
    advanceMap: { outputType: 4, wheelMapping: { up: 'NC', left: 'Left' } },
  });
  invalid.curve.points.pop();
  expect(read('P6S')).toMatchObject({
    curve: { points: points([17, 7], [33, 26], [55, 50], [77, 74], [93, 93]) },
  });
  expect(read('V6')).toMatchObject(invalid);
});
