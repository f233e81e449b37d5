import type { AdvanceMap, MotionProfile, Side, StickProfile } from '#common/records/profile.ts';
import { byte, converted, each, list, readOnly, record, type Field } from '../../drivers/encoding/fields.ts';
import { plainOutput } from '../../drivers/plain-settings.ts';
import { deadzoneField, storedCurve, withCurve, type CurveRules } from './curves.ts';
import { asShown, elsewhere, flag, regrouped, sameAsBefore, switched } from './fields.ts';

export interface StickRules extends CurveRules {
  /** How many keys can switch the gyro on. The profile has a single key as a name, several as a list. */
  triggerKeys: 1 | 3;
  /** Whether the gyro's yaw can be reversed. Such a gyro also has a sensitivity. */
  gyroYaw: boolean;
  /** The gyro's stored output is shown even while its mapping is off. */
  keepsGyroOutput?: boolean;
  /** The offsets in the image of each stick's jitter filter. */
  antiJitterAt?: Record<Side, number>;
}

/** Stored as 1 to 21 for -10 to 10. The stored value 0 counts as 0, too. */
const antiJitter = converted<number, number>(
  byte,
  (stored) => Math.min((stored || 11) - 11, 10),
  (value) => Math.min(Math.max((Number(value) || 0) + 11, 1), 21),
);

/**
 * What a stick or the gyro acts as. While this mapping is off, all settings read as their defaults. The output type is
 * then `defaultOutput`, or without one the stored type.
 */
const advanceMapField = (
  key: Field<string>,
  defaultOutput: number | undefined,
  yaw = false,
): Field<AdvanceMap> =>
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
    (stored) => ({ ...stored, ...plainOutput(defaultOutput ?? stored.outputType, yaw) }),
  );

/** Adds the jitter filter to the mapping. It works even while the mapping is off, and has a place of its own. */
const withJitterFilter = (advanceMap: Field<AdvanceMap>, offset: number): Field<AdvanceMap> =>
  regrouped(
    record({ map: advanceMap, antiJitter: elsewhere(offset, antiJitter) }),
    ({ map, antiJitter }) => ({ ...map, antiJitter }),
    // `map` is left out if only the filter changes. Writing it would switch the mapping on.
    ({ antiJitter, ...map }) => ({ ...(Object.keys(map).length && { map }), antiJitter }),
  );

const rawEnabled = switched(converted<number, boolean>(byte, Boolean, Number), () => true);

export function stickField(key: Field<string>, rules: StickRules, side: Side): Field<StickProfile> {
  const advanceMap = advanceMapField(key, side === 'Left' ? 1 : 2);
  const filterOffset = rules.antiJitterAt?.[side];
  return withCurve(
    record({
      rawEnabled,
      deadzone: deadzoneField(rules.deadzoneSteps),
      curve: storedCurve,
      advanceMap: filterOffset ? withJitterFilter(advanceMap, filterOffset) : advanceMap,
    }),
    rules,
  );
}

/** The keys that switch the gyro on. "NC" stands for no key. */
const triggerKeyField = (key: Field<string>, count: number): Field<string | string[]> =>
  converted(
    list(key, count),
    (names) => (count === 1 ? names[0]! : names.filter((name) => name && name !== 'NC')),
    (value) => Array.from({ length: count }, (_, index) => [value].flat()[index] ?? 'NC'),
  );

/** The stored gyro axes for the orientations 0, 1 and 2. */
const AXES = [2, 1, 3];
/** If no axis is stored, the orientation reads as 0. */
const orientation: Field<number> = {
  size: 1,
  takesChanges: true,
  read: (image, at) => Math.max(AXES.indexOf(image[at]! & 3), 0),
  write(image, at, value) {
    const axis = AXES[value] ?? 0;
    if ((image[at]! & 3) !== axis) image[at] = axis;
  },
};

export function motionField(key: Field<string>, rules: StickRules): Field<MotionProfile> {
  const field = record({
    activateBehavior: byte,
    triggerKey: triggerKeyField(key, rules.triggerKeys),
    activeAxis: readOnly(byte),
    orientation: sameAsBefore(orientation),
    deadzone: deadzoneField(rules.deadzoneSteps),
    curve: storedCurve,
    advanceMap: advanceMapField(key, rules.keepsGyroOutput ? undefined : 1, rules.gyroYaw),
  });
  // Without a stored axis and output, the gyro does nothing. So any change also stores the ones that are shown.
  return withCurve(asShown(field), rules);
}
