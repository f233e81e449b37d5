import type { Side } from '#common/records/profile.ts';
import { codeTable, type CodeTable, type CodeRun } from '../../drivers/encoding/code-table.ts';
import { byte, converted, list, sameFieldFor, struct, type Field } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';
import {
  afterId,
  flag,
  storedAsIndexIn,
  keyNameField,
  littleEndianWord,
  writeOnlyIfChanged,
} from '../records/fields.ts';
import { keyboardCodes, keyCodes, NO_KEY } from '../records/key-codes.ts';
import type { StoredMapping } from '../records/keys.ts';
import { responseWithPointsLast } from '../records/response.ts';
import { outputTypes } from '../records/sticks.ts';

const mouseCodes = codeTable(
  [240, 'MS_LEFT_CLICK MS_MID_CLICK MS_RIGHT_CLICK MS_BUTTON4 MS_BUTTON5'],
  [1, 'MS_WHEEL_UP'],
  [255, 'MS_WHEEL_DOWN'],
);
const mediaRuns: CodeRun[] = [
  [226, 'KB_NUM_MUTE'],
  [233, 'KB_NUM_VOL_UP KB_NUM_VOL_DOWN'],
  [205, 'KB_NUM_PLAY'],
  [181, 'KB_NUM_NEXT KB_NUM_PREV KB_NUM_STOP'],
];
const mediaCodes = codeTable(...mediaRuns);

// The kinds of keys that a key can be mapped to. 0 means no key.
const CONTROLLER = 1;
const KEYBOARD = 2;
const MOUSE = 3;
const SHIFT = 4;
const MEDIA = 5;

interface MappedKey {
  kind: number;
  code: number;
}
const NO_MAPPED_KEY: MappedKey = { kind: 0, code: 0 };
const mappedKeyField: Field<MappedKey> = struct({ kind: byte, code: byte });

/** The codes of keys, by kind. If several kinds have a key with the same name, the first kind counts. */
type CodesByKind = ReadonlyMap<number, CodeTable>;
const codesForKeys: CodesByKind = new Map([
  [CONTROLLER, keyCodes.build2],
  // The controller may also store a media key as a keyboard key.
  [KEYBOARD, { ...keyboardCodes, name: (code) => keyboardCodes.name(code) ?? mediaCodes.name(code) }],
  [MOUSE, mouseCodes],
  [SHIFT, codeTable([0, 'Shift'])],
  [MEDIA, mediaCodes],
]);
/** The keys that a wheel can press. Unlike a mapped key, a wheel can't press Shift, but can turn off the microphone. */
const codesForWheels: CodesByKind = new Map([
  [CONTROLLER, keyCodes.build2],
  [KEYBOARD, codesForKeys.get(KEYBOARD)!],
  [MOUSE, mouseCodes],
  [MEDIA, codeTable(...mediaRuns, [8, 'KB_NUM_MIC_MUTE'])],
]);

/** Returns the name of a key. Undefined for `NO_MAPPED_KEY`, or if the code is unknown. */
function nameOf({ kind, code }: MappedKey, codes: CodesByKind): string | undefined {
  // All codes of this kind are the same key: the code only tells whether Shift toggles.
  return kind === SHIFT ? 'Shift' : codes.get(kind)?.name(code);
}

/** Returns a key's kind and code, or `NO_MAPPED_KEY` if the controller doesn't know the key or the name is empty. */
function findMappedKey(name: string, codes: CodesByKind): MappedKey {
  for (const [kind, codesOfKind] of codes) {
    const code = codesOfKind.code(name);
    if (code !== undefined) return { kind, code };
  }
  if (name) log.warn('key without a code left out', name);
  return NO_MAPPED_KEY;
}

const MAX_MAPPED_KEYS = 3;
const MAX_TURBO = 30;
const storedMapping = struct({
  keyCount: byte,
  mappedKeys: list(mappedKeyField, MAX_MAPPED_KEYS),
  turbo: byte,
  toggle: flag,
});

/**
 * Converts a key's mapping. `toggle` means that a press keeps the mapped keys active until the next press. If the first
 * of them is Shift, its code tells that instead.
 */
const mapping = converted<ReturnType<typeof storedMapping.read>, StoredMapping>(storedMapping, {
  toValue({ keyCount, mappedKeys, turbo, toggle }) {
    const names = mappedKeys.slice(0, keyCount).map((mappedKey) => nameOf(mappedKey, codesForKeys));
    const [firstKey = NO_MAPPED_KEY] = mappedKeys;
    const toggleOnPress = firstKey.kind === SHIFT ? firstKey.code !== 0 : toggle;
    return { keys: names.filter((name) => name !== undefined), turbo, toggleOnPress };
  },
  /** Leaves out keys that the controller doesn't know, and those for which there is no room. */
  toStored({ keys, turbo, toggleOnPress }) {
    const mappedKeys = keys
      .map((name) => findMappedKey(name, codesForKeys))
      .filter(({ kind }) => kind !== NO_MAPPED_KEY.kind)
      .slice(0, MAX_MAPPED_KEYS);
    // Shift has two codes: 1 if a press switches its layer on or off, and 0 if the player holds the key.
    if (mappedKeys[0]?.kind === SHIFT) mappedKeys[0] = { kind: SHIFT, code: toggleOnPress ? 1 : 0 };
    const freePlaces = Array<MappedKey>(MAX_MAPPED_KEYS - mappedKeys.length).fill(NO_MAPPED_KEY);
    return {
      keyCount: mappedKeys.length,
      mappedKeys: [...mappedKeys, ...freePlaces],
      turbo: Math.min(turbo, MAX_TURBO),
      toggle: toggleOnPress,
    };
  },
});
export const mappingField = afterId(writeOnlyIfChanged(mapping));

/** Returns the nearest whole number from 0 to `max`. What is no number counts as 0. */
function clamp(value: number, max: number): number {
  const wholeNumber = Math.round(value) || 0;
  return Math.min(Math.max(wholeNumber, 0), max);
}

/** Limits a field to numbers from 0 to `max`. Other stored numbers stay as they are until a new one is written. */
function limitedTo(max: number, field: Field<number>): Field<number> {
  const clampedField = converted<number, number>(field, {
    toValue: (stored) => clamp(stored, max),
    toStored: (value) => clamp(value, max),
  });
  return writeOnlyIfChanged(clampedField);
}

/** A limit of a dead zone, in thousandths of the travel. */
const thousandths = limitedTo(1000, littleEndianWord);
const distanceFrom1000 = converted<number, number>(thousandths, {
  toValue: (stored) => 1000 - stored,
  toStored: (value) => 1000 - value,
});
/** The x or y of a curve's point, in percent. It's stored in thousandths and with a sign. Negative values read as 0. */
const coordinate = writeOnlyIfChanged(
  converted<number, number>(littleEndianWord, {
    toValue: (stored) => (stored < 0x8000 ? clamp(stored / 10, 100) : 0),
    toStored: (value) => clamp(value * 10, 1000),
  }),
);
const responseField = responseWithPointsLast({ begin: thousandths, end: distanceFrom1000, coordinate });

/** The key that a wheel presses in one direction. */
const pressedKeyField = writeOnlyIfChanged(
  converted<MappedKey, string>(mappedKeyField, {
    toValue: (storedKey) => nameOf(storedKey, codesForWheels) ?? NO_KEY,
    toStored: (name) => findMappedKey(name, codesForWheels),
  }),
);
/** The controller stores a key for each direction of a wheel's outer edge, but the pages set only one for all four. */
const outlineField = writeOnlyIfChanged(
  converted<string[], string>(list(pressedKeyField, 4), {
    toValue: (names) => names.find((name) => name !== NO_KEY) ?? NO_KEY,
    toStored: (name) => [name, name, name, name],
  }),
);
const directionFields = sameFieldFor(['up', 'under', 'left', 'right'], pressedKeyField);

/** What a stick or the gyro can control. The controller stores the index in this list, so 0 is the left stick. */
const storedOutputTypes = [
  outputTypes.leftStick,
  outputTypes.rightStick,
  outputTypes.mouse,
  outputTypes.wheel,
];

export function stickField(side: Side) {
  const ownOutputType = side === 'Left' ? outputTypes.leftStick : outputTypes.rightStick;
  // The members are in the order in which the record stores them.
  const settingsField = struct({
    outputType: storedAsIndexIn(storedOutputTypes, { defaultValue: ownOutputType }),
    cross: byte,
    wheelMapping: struct({ outline: outlineField, ...directionFields }),
    ...sameFieldFor(['mouseDpi', 'axisRatio'], byte),
    response: responseField,
    ...sameFieldFor(['reverseHorizontal', 'reverseVertical', 'rawEnabled'], flag),
  });
  return converted(afterId(settingsField), {
    toValue: ({ rawEnabled, response, ...output }) => ({ rawEnabled, ...response, advanceMap: output }),
    // `advanceMap` can have further members, which the record doesn't store.
    toStored: ({ rawEnabled, deadzone, curve, advanceMap }) => ({
      ...advanceMap,
      rawEnabled,
      response: { deadzone, curve },
    }),
  });
}

const MAX_TRIGGER_KEYS = 3;
const noTriggerKeys = Array<string>(MAX_TRIGGER_KEYS).fill(NO_KEY);
/** The keys that activate the gyro. A single name, as other models have it, becomes the first key. */
const triggerKeyField = converted<string[], string | string[]>(
  list(keyNameField(keyCodes.build2), MAX_TRIGGER_KEYS),
  {
    toValue: (names) => names,
    toStored: (names) => [...[names].flat(), ...noTriggerKeys].slice(0, MAX_TRIGGER_KEYS),
  },
);

/** The orientation is 0 for yaw, 1 for roll, and 2 for both, which only aiming has. */
const highestOrientation = { Aim: 2, Tilt: 1 };

/** The settings of the gyro for aiming or for tilting. */
export function gyroUseField(use: 'Aim' | 'Tilt') {
  // The members are in the order in which the record stores them.
  const settingsField = struct({
    activateBehavior: byte,
    triggerKey: triggerKeyField,
    orientation: limitedTo(highestOrientation[use], byte),
    outputType: storedAsIndexIn(storedOutputTypes, { defaultValue: outputTypes.rightStick }),
    wheelMapping: struct(directionFields),
    ...sameFieldFor(['stickSensitivity', 'mouseDpi', 'cross', 'axisRatio'], byte),
    response: responseField,
    ...sameFieldFor(['reverseHorizontal', 'reverseHorizontal_Yaw', 'reverseVertical'], flag),
  });
  return converted(afterId(settingsField), {
    toValue: ({ activateBehavior, triggerKey, orientation, response, ...output }) => ({
      activateBehavior,
      triggerKey,
      orientation,
      ...response,
      advanceMap: output,
    }),
    // `advanceMap` can have further members, which the record doesn't store.
    toStored: ({ deadzone, curve, advanceMap, ...activation }) => ({
      ...advanceMap,
      ...activation,
      response: { deadzone, curve },
    }),
  });
}
