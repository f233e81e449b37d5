import { clamp } from '#common/numbers.ts';
import type { AdvanceMap, MotionProfile, Side, StickProfile } from '#common/records/profile.ts';
import {
  byte,
  converted,
  list,
  readOnly,
  sameFieldFor,
  struct,
  type Field,
  type StoredBytes,
} from '../../drivers/encoding/fields.ts';
import { defaultAdvanceMap } from '../../drivers/plain-settings.ts';
import { deadzoneField, storedCurve, withShownCurve, type CurveRules } from './curves.ts';
import {
  alwaysWritten,
  atFixedOffset,
  flag,
  inPreviousField,
  regrouped,
  storedAsShown,
  switchable,
} from './fields.ts';

export interface StickRules extends CurveRules {
  /** How many keys can activate the gyro. If it's only one, a profile holds the key's name, else a list of names. */
  maxTriggerKeys: 1 | 3;
  /** True if the gyro has two output settings that sticks lack: `reverseHorizontal_Yaw` and `stickSensitivity`. */
  hasGyroExtras: boolean;
  /** True if the pages show what the gyro has last controlled, even while its output settings are off. */
  keepsGyroOutput?: boolean;
  /**
   * The offsets at which an image holds the strength of each stick's jitter filter. Undefined if there is no filter.
   */
  antiJitterAt?: Record<Side, number>;
}

/** The strength of a jitter filter, from -10 to 10. It's stored as 1 to 21. If it was never set, it reads as 0. */
const jitterFilter = converted<number, number>(byte, {
  toValue: (stored) => (stored === 0 ? 0 : Math.min(stored - 11, 10)),
  toStored: (strength) => clamp((Number(strength) || 0) + 11, 1, 21),
});

interface OutputOptions {
  /** The output type that pages show while the output settings are off. By default, they show the stored one. */
  defaultType?: number | undefined;
  hasGyroExtras?: boolean;
}

/** What a stick or the gyro controls, and how. While these settings are off, the pages show default ones. */
function outputField(
  keyNameField: Field<string>,
  { defaultType, hasGyroExtras = false }: OutputOptions,
): Field<AdvanceMap> {
  // The fields are in the order in which they are stored.
  const settings = struct({
    reverseHorizontal: flag,
    reverseVertical: flag,
    ...(hasGyroExtras && { reverseHorizontal_Yaw: flag }),
    axisRatio: byte,
    mouseDpi: byte,
    outputType: byte,
    cross: byte,
    wheelMapping: struct(sameFieldFor(['up', 'under', 'left', 'right', 'outline'], keyNameField)),
    ...(hasGyroExtras && { stickSensitivity: byte }),
  });
  const shownWhileOff = (stored: AdvanceMap): AdvanceMap => {
    const shownType = defaultType ?? stored.outputType;
    return { ...stored, ...defaultAdvanceMap(shownType, hasGyroExtras) };
  };
  return switchable<AdvanceMap>(settings, shownWhileOff);
}

/**
 * Adds the strength of the jitter filter to a stick's output settings. Profiles have both together, but an image stores
 * the filter elsewhere, and it works even while the output settings are off.
 */
function withJitterFilter(outputSettings: Field<AdvanceMap>, filterOffset: number): Field<AdvanceMap> {
  const storedApart = struct({
    output: outputSettings,
    antiJitter: atFixedOffset(filterOffset, jitterFilter),
  });
  return regrouped(storedApart, {
    toValue: ({ output, antiJitter }) => ({ ...output, antiJitter }),
    toStored({ antiJitter, ...output }) {
      // Even an empty `output` would switch the output settings on.
      const hasOutputChanged = Object.keys(output).length > 0;
      return hasOutputChanged ? { output, antiJitter } : { antiJitter };
    },
  });
}

/**
 * True if the controller reports the stick's raw positions, and false if it limits them to a circle. While this setting
 * is off, it reads as true.
 */
const rawEnabled = switchable(
  converted<number, boolean>(byte, { toValue: Boolean, toStored: Number }),
  () => true,
);

/** In games, a stick or gyro with these output types acts as the left or the right stick. */
const [LEFT_STICK, RIGHT_STICK] = [1, 2];

/** The field for all settings of a stick. */
export function stickField(keyNameField: Field<string>, rules: StickRules, side: Side): Field<StickProfile> {
  const output = outputField(keyNameField, { defaultType: side === 'Left' ? LEFT_STICK : RIGHT_STICK });
  const filterOffset = rules.antiJitterAt?.[side];
  // The fields are in the order in which they are stored.
  const stick = struct({
    rawEnabled,
    deadzone: deadzoneField(rules.stepsPerPercent),
    curve: storedCurve,
    advanceMap: filterOffset === undefined ? output : withJitterFilter(output, filterOffset),
  });
  return withShownCurve(stick, rules);
}

/** Stored in place of a key's name if there is no key. */
export const NO_KEY = 'NC';

/** The keys that activate the gyro: a list of names, or a single name (or `NO_KEY`) if `maxKeys` is 1. */
function activationKeysField(keyNameField: Field<string>, maxKeys: number): Field<string | string[]> {
  return converted(list(keyNameField, maxKeys), {
    toValue(names) {
      if (maxKeys === 1) return names[0]!;
      // Names that were never stored read as empty.
      return names.filter((name) => name !== NO_KEY && name !== '');
    },
    toStored(value) {
      const names = [value].flat();
      return Array.from({ length: maxKeys }, (_, index) => names[index] ?? NO_KEY);
    },
  });
}

/** The rotations of the controller that can move the gyro's output sideways. */
const [ROLL, YAW] = [1, 2];
const ORIENTATION_BITS = [YAW, ROLL, YAW | ROLL];
const orientationBits = (bytes: StoredBytes, offset: number): number => bytes[offset]! & (YAW | ROLL);

/**
 * Whether yaw (0), roll (1) or both (2) move the gyro's output sideways. If none was ever stored, this also reads as 0.
 * So it has to be written even if it seems unchanged.
 */
const orientation = alwaysWritten<number>({
  size: 1,
  read(bytes, offset) {
    const value = ORIENTATION_BITS.indexOf(orientationBits(bytes, offset));
    const wasNeverStored = value === -1;
    return wasNeverStored ? 0 : value;
  },
  write(bytes, offset, value) {
    const newBits = ORIENTATION_BITS[value] ?? 0;
    const hasChanged = orientationBits(bytes, offset) !== newBits;
    // The meaning of the byte's other bits is unknown. They are only cleared if the orientation changes.
    if (hasChanged) bytes[offset] = newBits;
  },
});

/** The field for all settings of the gyro in one of its modes, `Aim` or `Tilt`. */
export function gyroField(keyNameField: Field<string>, rules: StickRules): Field<MotionProfile> {
  const defaultType = rules.keepsGyroOutput ? undefined : LEFT_STICK;
  // The fields are in the order in which they are stored.
  const storedGyro = struct({
    activateBehavior: byte,
    triggerKey: activationKeysField(keyNameField, rules.maxTriggerKeys),
    // Copied profiles hold this whole byte. Pages only use a part of it, the orientation.
    activeAxis: readOnly(byte),
    orientation: inPreviousField(orientation),
    deadzone: deadzoneField(rules.stepsPerPercent),
    curve: storedCurve,
    advanceMap: outputField(keyNameField, { defaultType, hasGyroExtras: rules.hasGyroExtras }),
  });
  // If no orientation or output type is stored yet, the pages show a default. Any change stores this default, too.
  const gyro = storedAsShown(storedGyro);
  return withShownCurve(gyro, rules);
}
