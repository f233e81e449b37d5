import type { Side, StickProfile } from '#common/records/profile.ts';
import {
  keyNameRule,
  responseRules,
  inSettingRanges,
  activeOutputTypeRule,
  type Rules,
} from '#ui/core/sections/repair.ts';
import { defaultResponse } from '#ui/core/sections/response.ts';
import type { ProfileMember } from '#ui/core/sections/use-section.ts';
import { LEFT_STICK, NO_KEY, RIGHT_STICK } from '../settings-frame/options.ts';
import type { StickModel } from './stick-models.ts';

const outputRules: Rules = {
  ...inSettingRanges('axisRatio', 'cross', 'mouseDpi'),
  outputType: activeOutputTypeRule,
  wheelMapping: {
    outline: keyNameRule,
    up: keyNameRule,
    under: keyNameRule,
    left: keyNameRule,
    right: keyNameRule,
  },
};

/** The default settings of a stick. In games, it works as the stick on the same side. */
const defaultStick = (side: Side, stickModel: StickModel): StickProfile => ({
  ...(stickModel.ownDefaultResponse ?? defaultResponse(stickModel)),
  rawEnabled: false,
  advanceMap: {
    outputType: side === 'Left' ? LEFT_STICK : RIGHT_STICK,
    reverseHorizontal: false,
    reverseVertical: false,
    cross: 50,
    axisRatio: 50,
    mouseDpi: 50,
    // "Under" is the D-pad's lower key. The wheel's outer ring, `outline`, has no key.
    wheelMapping: { outline: NO_KEY, up: 'Up', under: 'Under', left: 'Left', right: 'Right' },
  },
});

/** Undefined for models that only report valid values. */
function repairRulesOf(stickModel: StickModel): Rules | undefined {
  const mayReportInvalidValues = stickModel.ownDefaultResponse !== undefined;
  if (!mayReportInvalidValues) return undefined;
  const rules = responseRules(stickModel);
  return stickModel.hasOutput ? { ...rules, advanceMap: outputRules } : rules;
}

/** For `useSection`: the settings of one stick. */
export const stickMember = (side: Side, stickModel: StickModel): ProfileMember<StickProfile> => ({
  path: `Sticks.${side}`,
  defaultValue: defaultStick(side, stickModel),
  rules: repairRulesOf(stickModel),
});
