import type { Side, StickProfile } from '#common/records/profile.ts';
import { keyName, responseRules, rulesFor, someOutput, type Rules } from '#ui/core/sections/repair.ts';
import { defaultResponse } from '#ui/core/sections/response.ts';
import type { Member } from '#ui/core/sections/use-section.ts';
import type { StickModel } from './stick-models.ts';

const outputRules: Rules = {
  ...rulesFor('axisRatio', 'cross', 'mouseDpi'),
  outputType: someOutput,
  wheelMapping: { outline: keyName, up: keyName, under: keyName, left: keyName, right: keyName },
};

const defaultStick = (side: Side, row: StickModel): StickProfile => ({
  ...(row.standIn ?? defaultResponse(row)),
  rawEnabled: false,
  advanceMap: {
    outputType: side === 'Left' ? 1 : 2,
    reverseHorizontal: false,
    reverseVertical: false,
    cross: 50,
    axisRatio: 50,
    mouseDpi: 50,
    wheelMapping: { outline: 'NC', up: 'Up', under: 'Under', left: 'Left', right: 'Right' },
  },
});

export const stickMember = (side: Side, row: StickModel): Member<StickProfile> => ({
  at: `Sticks.${side}`,
  otherwise: defaultStick(side, row),
  rules: row.standIn && { ...responseRules(row), ...(row.hasOutput && { advanceMap: outputRules }) },
});
