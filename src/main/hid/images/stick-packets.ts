import type { AdvanceMap, MotionProfile, Side, StickProfile } from '#common/records/profile.ts';
import { byte, converted, each, list, readOnly, record, type Field } from '../../drivers/encoding/fields.ts';
import { plainOutput } from '../../drivers/plain-settings.ts';
import { deadzoneOf, storedCurve, withCurve, type CurveRules } from './curves.ts';
import { asShown, elsewhere, flag, regrouped, sameAsBefore, switched } from './fields.ts';

export interface StickRules extends CurveRules {
  /** Keys that switch the gyro on. A single one is a name, several are a list. */
  triggerKeys: 1 | 3;
  /** The gyro's yaw can be reversed, and it has a sensitivity. */
  gyroYaw: boolean;
  /** The gyro's output is read even while its mapping is off. */
  keepsGyroOutput?: boolean;
  /** Where the image has the jitter filter of each stick. */
  antiJitterAt?: Record<Side, number>;
}

/** 1 to 21 are -10 to 10, and 0 is none as well. */
const antiJitter = converted<number, number>(
  byte,
  (stored) => Math.min((stored || 11) - 11, 10),
  (value) => Math.min(Math.max((Number(value) || 0) + 11, 1), 21),
);

/** Without an output of its own, the stored one holds even while the mapping is off. */
const advanceMapOf = (key: Field<string>, outputType: number | undefined, yaw = false): Field<AdvanceMap> =>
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
    (stored) => ({ ...stored, ...plainOutput(outputType ?? stored.outputType, yaw) }),
  );

/** The filter works whether the mapping is on or off. */
const withFilter = (advanceMap: Field<AdvanceMap>, at: number): Field<AdvanceMap> =>
  regrouped(
    record({ map: advanceMap, antiJitter: elsewhere(at, antiJitter) }),
    ({ map, antiJitter }) => ({ ...map, antiJitter }),
    ({ antiJitter, ...map }) => ({ ...(Object.keys(map).length && { map }), antiJitter }),
  );

const rawEnabled = switched(converted<number, boolean>(byte, Boolean, Number), () => true);

export function stickPacket(key: Field<string>, rules: StickRules, side: Side): Field<StickProfile> {
  const advanceMap = advanceMapOf(key, side === 'Left' ? 1 : 2);
  const filterAt = rules.antiJitterAt?.[side];
  return withCurve(
    record({
      rawEnabled,
      deadzone: deadzoneOf(rules.deadzoneSteps),
      curve: storedCurve,
      advanceMap: filterAt ? withFilter(advanceMap, filterAt) : advanceMap,
    }),
    rules,
  );
}

const triggerKeyOf = (key: Field<string>, count: number): Field<string | string[]> =>
  converted(
    list(key, count),
    (names) => (count === 1 ? names[0]! : names.filter((name) => name && name !== 'NC')),
    (value) => Array.from({ length: count }, (_, index) => [value].flat()[index] ?? 'NC'),
  );

/** What is stored for the orientations 0, 1 and 2. */
const AXES = [2, 1, 3];
/** Also shown as 0 where no axis is stored. */
const orientation: Field<number> = {
  size: 1,
  takesChanges: true,
  read: (image, at) => Math.max(AXES.indexOf(image[at]! & 3), 0),
  write(image, at, value) {
    const axes = AXES[value] ?? 0;
    if ((image[at]! & 3) !== axes) image[at] = axes;
  },
};

export function motionPacket(key: Field<string>, rules: StickRules): Field<MotionProfile> {
  const packet = record({
    activateBehavior: byte,
    triggerKey: triggerKeyOf(key, rules.triggerKeys),
    activeAxis: readOnly(byte),
    orientation: sameAsBefore(orientation),
    deadzone: deadzoneOf(rules.deadzoneSteps),
    curve: storedCurve,
    advanceMap: advanceMapOf(key, rules.keepsGyroOutput ? undefined : 1, rules.gyroYaw),
  });
  // Without an axis or an output the gyro does nothing.
  return withCurve(asShown(packet), rules);
}
