import type { AdvanceMap, MotionProfile, Side, StickProfile } from '#common/records/profile.ts';
import {
  byte,
  converted,
  each,
  list,
  readOnly,
  record,
  type Field,
  type StoredBytes,
} from '../../drivers/encoding/fields.ts';
import { plainOutput } from '../../drivers/plain-settings.ts';
import { deadzoneField, storedCurve, withCurve, type CurveRules } from './curves.ts';
import { atFixedOffset, flag, overPreviousField, regrouped, switchable, writeWhole } from './fields.ts';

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

/** The strength of the jitter filter, from -10 to 10. It's stored as 1 to 21, and 0 stands for a filter never set. */
const antiJitter = converted<number, number>(byte, {
  toValue: (stored) => (stored === 0 ? 0 : Math.min(stored - 11, 10)),
  toStored: (strength) => Math.min(Math.max((Number(strength) || 0) + 11, 1), 21),
});

/**
 * What a stick or the gyro acts as, such as a mouse. While this mapping is off, all settings read as their defaults.
 * The output type is then `defaultOutput`, or without one the stored type.
 */
const advanceMapField = (
  keyName: Field<string>,
  defaultOutput: number | undefined,
  hasYaw = false,
): Field<AdvanceMap> =>
  switchable<AdvanceMap>(
    record({
      reverseHorizontal: flag,
      reverseVertical: flag,
      ...(hasYaw && { reverseHorizontal_Yaw: flag }),
      axisRatio: byte,
      mouseDpi: byte,
      outputType: byte,
      cross: byte,
      wheelMapping: record(each(['up', 'under', 'left', 'right', 'outline'], keyName)),
      ...(hasYaw && { stickSensitivity: byte }),
    }),
    (stored) => ({ ...stored, ...plainOutput(defaultOutput ?? stored.outputType, hasYaw) }),
  );

/**
 * Adds the strength of the jitter filter to the settings of a mapping. The image stores it elsewhere, at `offset`: the
 * filter works even while the mapping is off.
 */
const withJitterFilter = (advanceMap: Field<AdvanceMap>, offset: number): Field<AdvanceMap> =>
  regrouped(record({ map: advanceMap, antiJitter: atFixedOffset(offset, antiJitter) }), {
    toValue: ({ map, antiJitter }) => ({ ...map, antiJitter }),
    // `map` is left out if only the filter changes. Writing it would switch the mapping on.
    toStored: ({ antiJitter, ...map }) => (Object.keys(map).length ? { map, antiJitter } : { antiJitter }),
  });

/** Whether the corners of the stick's range are kept instead of cut off. */
const rawEnabled = switchable(
  converted<number, boolean>(byte, { toValue: Boolean, toStored: Number }),
  () => true,
);

/** All settings of a stick. `keyName` is the field that stores the name of a key. */
export function stickField(keyName: Field<string>, rules: StickRules, side: Side): Field<StickProfile> {
  const ownOutputType = side === 'Left' ? 1 : 2;
  const advanceMap = advanceMapField(keyName, ownOutputType);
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

/** The keys that switch the gyro on: one name, or a list if there can be several. "NC" stands for no key. */
const triggerKeyField = (keyName: Field<string>, maxKeys: number): Field<string | string[]> =>
  converted(list(keyName, maxKeys), {
    toValue: (names) => (maxKeys === 1 ? names[0]! : names.filter((name) => name && name !== 'NC')),
    toStored: (value) => {
      const names = [value].flat();
      return Array.from({ length: maxKeys }, (_, index) => names[index] ?? 'NC');
    },
  });

/** The stored gyro axes for the orientations 0, 1 and 2. */
const AXES = [2, 1, 3];
const storedAxis = (bytes: StoredBytes, offset: number): number => bytes[offset]! & 3;

/**
 * Which rotation of the controller moves the output sideways. It's stored as an axis of the gyro. If none is stored,
 * the orientation reads as 0.
 */
const orientation: Field<number> = {
  size: 1,
  acceptsPartialChanges: true,
  read: (bytes, offset) => Math.max(AXES.indexOf(storedAxis(bytes, offset)), 0),
  write(bytes, offset, value) {
    const axis = AXES[value] ?? 0;
    if (storedAxis(bytes, offset) !== axis) bytes[offset] = axis;
  },
};

/** All settings of one use of the gyro. `keyName` is the field that stores the name of a key. */
export function motionField(keyName: Field<string>, rules: StickRules): Field<MotionProfile> {
  const defaultOutput = rules.keepsGyroOutput ? undefined : 1;
  const field = record({
    activateBehavior: byte,
    triggerKey: triggerKeyField(keyName, rules.triggerKeys),
    activeAxis: readOnly(byte),
    orientation: overPreviousField(orientation),
    deadzone: deadzoneField(rules.deadzoneSteps),
    curve: storedCurve,
    advanceMap: advanceMapField(keyName, defaultOutput, rules.gyroYaw),
  });
  // Without a stored axis and output, the gyro does nothing. So any change also stores the ones that are shown.
  return withCurve(writeWhole(field), rules);
}
