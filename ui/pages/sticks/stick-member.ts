import type { StickProfile } from '#common/records/profile.ts';
import { keyName, repaired, responseRules, within, type Rules } from '#ui/core/sections/repair.ts';
import { defaultResponse, withFormulaPoints } from '#ui/core/sections/response.ts';
import type { Side } from '#ui/core/sections/side.ts';
import type { Member } from '#ui/core/sections/use-section.ts';
import type { StickModel } from './stick-models.ts';

const percent = within(0, 100);
const outputRules: Rules = {
  outputType: within(1, 4),
  ...{ axisRatio: percent, cross: percent, mouseDpi: percent },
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

/** One stick of the profile. The points of a formula's curve follow it while it is on screen. */
export function stickMember(side: Side, row: StickModel, isShown: () => boolean): Member<StickProfile> {
  const otherwise = defaultStick(side, row);
  const rules = { ...responseRules(row), ...(row.hasOutput && { advanceMap: outputRules }) };
  return {
    at: `Sticks.${side}`,
    otherwise,
    follows(read, hasChanged) {
      const stick = row.standIn ? repaired(rules, read, otherwise) : read;
      return hasChanged && isShown() ? { ...stick, ...withFormulaPoints(stick, row) } : stick;
    },
  };
}
