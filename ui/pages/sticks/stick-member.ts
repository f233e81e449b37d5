import type { Side, StickProfile } from '#common/records/profile.ts';
import { keyName, responseRules, rulesFor, activeOutputType, type Rules } from '#ui/core/sections/repair.ts';
import { defaultResponse } from '#ui/core/sections/response.ts';
import type { Member } from '#ui/core/sections/use-section.ts';
import { LEFT_STICK, RIGHT_STICK } from '../settings-frame/options.ts';
import type { StickModel } from './stick-models.ts';

/** Rules for what the stick acts as in the game. */
const outputRules: Rules = {
  ...rulesFor('axisRatio', 'cross', 'mouseDpi'),
  outputType: activeOutputType,
  wheelMapping: { outline: keyName, up: keyName, under: keyName, left: keyName, right: keyName },
};

const defaultStick = (side: Side, row: StickModel): StickProfile => ({
  ...(row.fallback ?? defaultResponse(row)),
  rawEnabled: false,
  advanceMap: {
    outputType: side === 'Left' ? LEFT_STICK : RIGHT_STICK,
    reverseHorizontal: false,
    reverseVertical: false,
    cross: 50,
    axisRatio: 50,
    mouseDpi: 50,
    wheelMapping: { outline: 'NC', up: 'Up', under: 'Under', left: 'Left', right: 'Right' },
  },
});

/** The part of a profile that holds the settings of a stick. */
export const stickMember = (side: Side, row: StickModel): Member<StickProfile> => ({
  path: `Sticks.${side}`,
  defaultValue: defaultStick(side, row),
  rules: row.fallback && { ...responseRules(row), ...(row.hasOutput && { advanceMap: outputRules }) },
});
