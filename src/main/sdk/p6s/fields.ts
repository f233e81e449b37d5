import type { Side } from '#common/records/profile.ts';
import { codeTable, type CodeTable, type CodeRun } from '../../drivers/encoding/code-table.ts';
import { byte, converted, each, list, record, type Field } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';
import {
  afterPrefix,
  flag,
  indexIn,
  keyName,
  littleEndianWord,
  writeOnlyIfChanged,
} from '../records/fields.ts';
import { keyboardCodes, keyCodes } from '../records/key-codes.ts';
import type { StoredMapping } from '../records/keys.ts';
import { orderedResponse } from '../records/response.ts';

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

/** Indexes in the table below. */
const SHIFT = 4;
const MEDIA = 5;
type OutputKinds = readonly (CodeTable | undefined)[];
/**
 * The codes of each kind of output. Its index is the number that the controller stores. Codes of the keyboard can
 * stand for media keys, too.
 */
const keyOutputs: OutputKinds = [
  undefined,
  keyCodes.build2,
  { ...keyboardCodes, name: (code) => keyboardCodes.name(code) ?? mediaCodes.name(code) },
  mouseCodes,
  codeTable([0, 'Shift']),
  mediaCodes,
];
/** A stick or gyro that presses keys has no Shift, but can turn off the microphone. */
const wheelOutputs = keyOutputs
  .with(SHIFT, undefined)
  .with(MEDIA, codeTable(...mediaRuns, [8, 'KB_NUM_MIC_MUTE']));

/** The output's kind, and its code among those of the kind. */
type Output = readonly number[];
const NOTHING: Output = [0, 0];

const nameOf = ([kind = 0, code = 0]: Output, kinds = keyOutputs): string | undefined =>
  kind === SHIFT ? 'Shift' : kinds[kind]?.name(code);

function outputOf(name: string, kinds = keyOutputs): Output {
  const kind = kinds.findIndex((table) => table?.code(name) !== undefined);
  if (kind > 0) return [kind, kinds[kind]!.code(name)!];
  if (name) log.warn('key without a code left out', name);
  return NOTHING;
}

/** How many outputs a key can have. */
const MAX_OUTPUTS = 3;
const MAX_TURBO = 30;
const outputs = list(list(byte, 2) as Field<Output>, MAX_OUTPUTS);

/** The mapping of a key. If its first output is Shift, that output's code stores whether the key toggles. */
export const mapping: Field<StoredMapping> = afterPrefix(
  1,
  writeOnlyIfChanged(
    converted(record({ count: byte, outputs, turbo: byte, toggle: flag }), {
      toValue: ({ count, outputs, turbo, toggle }) => {
        const [[kind, code] = NOTHING] = outputs;
        const keys = outputs.slice(0, count).flatMap((output) => nameOf(output) ?? []);
        return { keys, turbo, toggleOnPress: kind === SHIFT ? code !== 0 : toggle };
      },
      toStored: ({ keys, turbo, toggleOnPress }) => {
        const known = keys.map((name) => outputOf(name)).filter(([kind]) => kind);
        if (known[0]?.[0] === SHIFT) known[0] = [SHIFT, Number(toggleOnPress)];
        const filled = [...known, NOTHING, NOTHING, NOTHING].slice(0, MAX_OUTPUTS);
        const count = Math.min(known.length, MAX_OUTPUTS);
        return { count, outputs: filled, turbo: Math.min(turbo, MAX_TURBO), toggle: toggleOnPress };
      },
    }),
  ),
);

const bounded = (value: number, max: number): number => Math.min(Math.max(Math.round(value) || 0, 0), max);

const upTo = (max: number, field: Field<number>) =>
  writeOnlyIfChanged(
    converted<number, number>(field, {
      toValue: (stored) => bounded(stored, max),
      toStored: (value) => bounded(value, max),
    }),
  );

const thousandths = upTo(1000, littleEndianWord);
/** Stored as the distance from the end of the range. */
const fromEnd = converted<number, number>(thousandths, {
  toValue: (stored) => 1000 - stored,
  toStored: (value) => 1000 - value,
});
/** Stored in thousandths, and with a sign. Negative values read as 0. */
const percent = writeOnlyIfChanged(
  converted<number, number>(littleEndianWord, {
    toValue: (stored) => (stored < 0x8000 ? bounded(stored / 10, 100) : 0),
    toStored: (value) => bounded(value * 10, 1000),
  }),
);
const response = orderedResponse(thousandths, fromEnd, percent);

/** What a direction of a stick or gyro presses. */
const target = writeOnlyIfChanged(
  converted<Output, string>(list(byte, 2), {
    toValue: (output) => nameOf(output, wheelOutputs) ?? 'NC',
    toStored: (name) => outputOf(name, wheelOutputs),
  }),
);
/** Stored for each of four directions, but the pages only know one target for the whole outer edge. */
const outline = writeOnlyIfChanged(
  converted<string[], string>(list(target, 4), {
    toValue: (names) => names.find((name) => name !== 'NC') ?? 'NC',
    toStored: (name) => [name, name, name, name],
  }),
);
const directions = each(['up', 'under', 'left', 'right'], target);
/** An unknown number reads as the default: 1 for the left stick, 2 for the right stick and the gyro. */
const outputType = (defaultType: number) => indexIn([1, 2, 4, 3], defaultType);

export const stick = (side: Side) =>
  converted(
    afterPrefix(
      1,
      record({
        output: record({ outputType: outputType(side === 'Left' ? 1 : 2), cross: byte }),
        wheelMapping: record({ outline, ...directions }),
        speeds: record(each(['mouseDpi', 'axisRatio'], byte)),
        response,
        reversed: record(each(['reverseHorizontal', 'reverseVertical'], flag)),
        rawEnabled: flag,
      }),
    ),
    {
      toValue: ({ output, wheelMapping, speeds, response, reversed, rawEnabled }) => ({
        rawEnabled,
        ...response,
        advanceMap: { ...output, ...speeds, ...reversed, wheelMapping },
      }),
      toStored: ({ rawEnabled, deadzone, curve, advanceMap }) => ({
        rawEnabled,
        response: { deadzone, curve },
        wheelMapping: advanceMap.wheelMapping,
        output: advanceMap,
        speeds: advanceMap,
        reversed: advanceMap,
      }),
    },
  );

const MAX_TRIGGER_KEYS = 3;
/** The gyro is on while one of these keys is pressed. */
const triggerKey = converted<string[], string | string[]>(list(keyName(keyCodes.build2), MAX_TRIGGER_KEYS), {
  toValue: (names) => names,
  toStored: (names) => Array.from({ length: MAX_TRIGGER_KEYS }, (_, index) => [names].flat()[index] ?? 'NC'),
});

/** The highest orientation for each use of the gyro: 0 is yaw, 1 is roll, and 2 is both, which only aiming has. */
const lastOrientation = { Aim: 2, Tilt: 1 };

export const motion = (use: keyof typeof lastOrientation) =>
  converted(
    afterPrefix(
      1,
      record({
        activation: record({
          activateBehavior: byte,
          triggerKey,
          orientation: upTo(lastOrientation[use], byte),
        }),
        outputType: outputType(2),
        wheelMapping: record(directions),
        speeds: record(each(['stickSensitivity', 'mouseDpi', 'cross', 'axisRatio'], byte)),
        response,
        reversed: record(each(['reverseHorizontal', 'reverseHorizontal_Yaw', 'reverseVertical'], flag)),
      }),
    ),
    {
      toValue: ({ activation, outputType, wheelMapping, speeds, response, reversed }) => ({
        ...activation,
        ...response,
        advanceMap: { outputType, ...speeds, ...reversed, wheelMapping },
      }),
      toStored: ({ deadzone, curve, advanceMap, ...activation }) => ({
        activation,
        response: { deadzone, curve },
        wheelMapping: advanceMap.wheelMapping,
        outputType: advanceMap.outputType,
        speeds: advanceMap,
        reversed: advanceMap,
      }),
    },
  );
