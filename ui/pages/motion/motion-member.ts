import type { AdvanceMap } from '#common/records/profile.ts';
import {
  responseRules,
  inSettingRanges,
  activeOutputTypeRule,
  type Rules,
} from '#ui/core/sections/repair.ts';
import { defaultResponse, type InputResponse } from '#ui/core/sections/response.ts';
import type { ProfileMember } from '#ui/core/sections/use-section.ts';
import type { Changes } from '#ui/core/utils/plain-objects.ts';
import { NO_KEY, RIGHT_STICK } from '../settings-frame/options.ts';
import type { Mode, MotionModel } from './motion-models.ts';
import { AIM, OFF, YAW } from './motion-options.ts';

/** The settings of the gyro in one mode, such as "Aim". */
export interface MotionSettings extends InputResponse {
  /** The mode that is used: 0 for Aim, 1 for Tilt. Only for models whose modes share their settings. */
  mappingType: number;
  /** Which rotation moves the output sideways: 0 for yaw, 1 for roll, 2 for both. */
  orientation: number;
  /** A value from `activations`. */
  activateBehavior: number;
  /** The keys that activate the gyro: a list for models that can have several keys. */
  triggerKey: string | string[];
  advanceMap: AdvanceMap;
}

/** True if the gyro is no longer off after these changes. It may still wait for a key. */
export function isActivating({ activateBehavior = OFF }: Changes<MotionSettings>): boolean {
  return activateBehavior !== OFF;
}

/** For a gyro that always has an output: 0, which stands for none, becomes the right stick. */
const replaceMissingOutput: Rules = (value, defaultValue) =>
  activeOutputTypeRule(value || RIGHT_STICK, defaultValue);

/** How settings are corrected if the controller reports invalid ones. */
const repairRulesOf = (motionModel: MotionModel): Rules => ({
  ...responseRules(motionModel),
  ...inSettingRanges('orientation', 'activateBehavior'),
  advanceMap: {
    ...inSettingRanges(
      'outputType',
      'axisRatio',
      'cross',
      'mouseDpi',
      'stickSensitivity',
      'stickSensitivityX',
    ),
    ...(motionModel.alwaysHasOutput && { outputType: replaceMissingOutput }),
  },
});

const DEADZONE_PERCENT = 0;
const defaultMotion = (motionModel: MotionModel): MotionSettings => ({
  ...defaultResponse(motionModel, DEADZONE_PERCENT),
  mappingType: AIM,
  orientation: YAW,
  activateBehavior: OFF,
  triggerKey: motionModel.allowsSeveralKeys ? [] : NO_KEY,
  advanceMap: {
    outputType: RIGHT_STICK,
    reverseHorizontal: false,
    reverseVertical: false,
    cross: 50,
    axisRatio: 50,
    mouseDpi: 50,
    stickSensitivity: 50,
    stickSensitivityX: 50,
    wheelMapping: { outline: NO_KEY, up: NO_KEY, under: NO_KEY, left: NO_KEY, right: NO_KEY },
  },
});

/** For `useSection`: the settings of one mode. */
export const motionMember = (mode: Mode, motionModel: MotionModel): ProfileMember<MotionSettings> => ({
  path: motionModel.modesShareSettings ? 'Motion' : `Motion.${mode}`,
  defaultValue: defaultMotion(motionModel),
  rules: repairRulesOf(motionModel),
});
