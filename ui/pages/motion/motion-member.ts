import type { AdvanceMap } from '#common/records/profile.ts';
import { responseRules, rulesFor, activeOutputType, type Rules } from '#ui/core/sections/repair.ts';
import { defaultResponse, type InputResponse, type ResponseKind } from '#ui/core/sections/response.ts';
import type { Member } from '#ui/core/sections/use-section.ts';
import { RIGHT_STICK } from '../settings-frame/options.ts';
import type { Mode, MotionModel } from './motion-models.ts';

export interface MotionSettings extends InputResponse {
  /** The chosen mode, for models whose modes share their settings: 0 aim, 1 tilt. */
  mappingType: number;
  /** The rotation that moves the output sideways: 0 yaw, 1 roll, 2 both. */
  orientation: number;
  activateBehavior: number;
  triggerKey: string | string[];
  advanceMap: AdvanceMap;
}

const repairRulesOf = (row: MotionModel & ResponseKind): Rules => ({
  ...responseRules(row),
  ...rulesFor('orientation', 'activateBehavior'),
  advanceMap: {
    ...rulesFor('outputType', 'axisRatio', 'cross', 'mouseDpi', 'stickSensitivity', 'stickSensitivityX'),
    ...(row.alwaysHasOutput && {
      outputType: (value, defaultValue) => activeOutputType(value || RIGHT_STICK, defaultValue),
    }),
  },
});

const defaultMotion = (row: MotionModel & ResponseKind): MotionSettings => ({
  ...defaultResponse(row, 0),
  mappingType: 0,
  orientation: 0,
  activateBehavior: 0,
  triggerKey: row.hasManyKeys ? [] : 'NC',
  advanceMap: {
    outputType: RIGHT_STICK,
    reverseHorizontal: false,
    reverseVertical: false,
    cross: 50,
    axisRatio: 50,
    mouseDpi: 50,
    stickSensitivity: 50,
    stickSensitivityX: 50,
    wheelMapping: { outline: 'NC', up: 'NC', under: 'NC', left: 'NC', right: 'NC' },
  },
});

/** The part of a profile that holds the gyro's settings for a mode. */
export const motionMember = (mode: Mode, row: MotionModel & ResponseKind): Member<MotionSettings> => ({
  path: row.isShared ? 'Motion' : `Motion.${mode}`,
  defaultValue: defaultMotion(row),
  rules: repairRulesOf(row),
});
