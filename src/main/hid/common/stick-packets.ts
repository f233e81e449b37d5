import type { AdvanceMap, MotionProfile, StickProfile } from '#common/records/profile.ts';
import { deadzoneOf, storedCurve, withCurve, type CurveRules } from './curves.ts';
import { byte, converted, each, flag, list, record, switched, type Field } from './fields.ts';

export interface StickRules extends CurveRules {
  /** Keys that switch the gyro on. A single one is a name, several are a list. */
  triggerKeys: 1 | 3;
  /** The gyro's yaw can be reversed, and it has a sensitivity. */
  gyroYaw: boolean;
}

/** Acts as `outputType` and nothing else. */
export const plainOutput = (outputType: number): AdvanceMap => ({
  outputType,
  reverseHorizontal: false,
  reverseVertical: false,
  cross: 0,
  axisRatio: 50,
  mouseDpi: 50,
  wheelMapping: { outline: '', up: '', under: '', left: '', right: '' },
});

const advanceMapOf = (key: Field<string>, outputType: number, yaw: boolean): Field<AdvanceMap> =>
  switched<AdvanceMap>(
    record({
      reverseHorizontal: flag,
      reverseVertical: flag,
      ...(yaw && { reverseHorizontal_Yaw: flag }),
      axisRatio: byte,
      mouseDpi: byte,
      outputType: byte,
      cross: byte,
      wheelMapping: record(each(['up', 'under', 'left', 'right', 'outline'], key)),
      ...(yaw && { stickSensitivity: byte }),
    }),
    () => ({
      ...plainOutput(outputType),
      ...(yaw && { reverseHorizontal_Yaw: false, stickSensitivity: 50 }),
    }),
  );

const rawEnabled = switched(converted<number, boolean>(byte, Boolean, Number), () => true);

export const stickPacket = (key: Field<string>, rules: StickRules, outputType: number): Field<StickProfile> =>
  withCurve(
    record({
      rawEnabled,
      deadzone: deadzoneOf(rules.deadzoneSteps),
      curve: storedCurve,
      advanceMap: advanceMapOf(key, outputType, false),
    }),
    rules,
  );

const triggerKeyOf = (key: Field<string>, count: number): Field<string | string[]> =>
  converted(
    list(key, count),
    (names) => (count === 1 ? names[0]! : names.filter((name) => name && name !== 'NC')),
    (value) => Array.from({ length: count }, (_, index) => [value].flat()[index] ?? 'NC'),
  );

/** What is stored for the orientations 0, 1 and 2. */
const AXES = [2, 1, 3];

export const motionPacket = (key: Field<string>, rules: StickRules): Field<MotionProfile> =>
  converted(
    withCurve(
      record({
        activateBehavior: byte,
        triggerKey: triggerKeyOf(key, rules.triggerKeys),
        activeAxis: byte,
        deadzone: deadzoneOf(rules.deadzoneSteps),
        curve: storedCurve,
        advanceMap: advanceMapOf(key, 1, rules.gyroYaw),
      }),
      rules,
    ),
    (stored) => ({ ...stored, orientation: Math.max(AXES.indexOf(stored.activeAxis & 3), 0) }),
    (value) => ({ ...value, activeAxis: AXES[value.orientation] }),
  );
