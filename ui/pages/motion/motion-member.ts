import type { AdvanceMap } from '#common/records/profile.ts';
import { responseRules, rulesFor, someOutput, type Rules } from '#ui/core/sections/repair.ts';
import { defaultResponse, type InputResponse, type ResponseKind } from '#ui/core/sections/response.ts';
import type { Member } from '#ui/core/sections/use-section.ts';
import type { Mode, MotionModel } from './motion-models.ts';

export interface MotionSettings extends InputResponse {
  /** Of shared settings: 0 to aim, 1 to tilt. */
  mappingType: number;
  /** What moves the output to the side: 0 yaw, 1 roll, 2 both. */
  orientation: number;
  activateBehavior: number;
  triggerKey: string | string[];
  advanceMap: AdvanceMap;
}

const right = 2;

const rulesOf = (row: MotionModel & ResponseKind): Rules => ({
  ...responseRules(row),
  ...rulesFor('orientation', 'activateBehavior'),
  advanceMap: {
    ...rulesFor('outputType', 'axisRatio', 'cross', 'mouseDpi', 'stickSensitivity', 'stickSensitivityX'),
    ...(row.hasOutput && {
      outputType: (value, otherwise) => someOutput(value || right, otherwise),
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
    outputType: right,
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

/** What the gyro does in a mode. */
export const motionMember = (mode: Mode, row: MotionModel & ResponseKind): Member<MotionSettings> => ({
  at: row.isShared ? 'Motion' : `Motion.${mode}`,
  otherwise: defaultMotion(row),
  rules: rulesOf(row),
});
