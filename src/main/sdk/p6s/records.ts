import type { Side } from '#common/records/profile.ts';
import { codeTable, type CodeTable, type Run } from '../../drivers/encoding/code-table.ts';
import { byte, converted, each, list, record, type Field } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';
import { after, isOn, keyName, kept, lowWord, oneOf } from '../records/fields.ts';
import { keyboardCodes, keyCodes } from '../records/key-codes.ts';
import type { StoredMapping } from '../records/keys.ts';
import { orderedResponse } from '../records/response.ts';

const mouseCodes = codeTable(
  [240, 'MS_LEFT_CLICK MS_MID_CLICK MS_RIGHT_CLICK MS_BUTTON4 MS_BUTTON5'],
  [1, 'MS_WHEEL_UP'],
  [255, 'MS_WHEEL_DOWN'],
);
const mediaRuns: Run[] = [
  [226, 'KB_NUM_MUTE'],
  [233, 'KB_NUM_VOL_UP KB_NUM_VOL_DOWN'],
  [205, 'KB_NUM_PLAY'],
  [181, 'KB_NUM_NEXT KB_NUM_PREV KB_NUM_STOP'],
];
const mediaCodes = codeTable(...mediaRuns);

const SHIFT = 4;
const MEDIA = 5;
type Kinds = readonly (CodeTable | undefined)[];
/** What an output can be, by the number of its kind. A keyboard's codes can mean media keys, too. */
const kinds: Kinds = [
  undefined,
  keyCodes.build2,
  { ...keyboardCodes, name: (code) => keyboardCodes.name(code) ?? mediaCodes.name(code) },
  mouseCodes,
  codeTable([0, 'Shift']),
  mediaCodes,
];
/** A wheel can't press Shift, but turn off the microphone. */
const wheelKinds = kinds.with(SHIFT, undefined).with(MEDIA, codeTable(...mediaRuns, [8, 'KB_NUM_MIC_MUTE']));

type Output = readonly number[];
const NOTHING: Output = [0, 0];

const nameOf = ([kind = 0, code = 0]: Output, tables = kinds): string | undefined =>
  kind === SHIFT ? 'Shift' : tables[kind]?.name(code);

function outputOf(name: string, tables = kinds): Output {
  const kind = tables.findIndex((table) => table?.code(name) !== undefined);
  if (kind > 0) return [kind, tables[kind]!.code(name)!];
  if (name) log.warn('key without a code left out', name);
  return NOTHING;
}

const MOST_OUTPUTS = 3;
const FASTEST = 30;
const outputs = list(list(byte, 2) as Field<Output>, MOST_OUTPUTS);

/** A key with up to three outputs. When Shift is the first one, that tells whether it toggles. */
export const mapping: Field<StoredMapping> = after(
  1,
  kept(
    converted(
      record({ count: byte, outputs, turbo: byte, toggle: isOn }),
      ({ count, outputs, turbo, toggle }) => {
        const [[kind, code] = NOTHING] = outputs;
        const keys = outputs.slice(0, count).flatMap((output) => nameOf(output) ?? []);
        return { keys, turbo, toggleOnPress: kind === SHIFT ? code !== 0 : toggle };
      },
      ({ keys, turbo, toggleOnPress }) => {
        const known = keys.map((name) => outputOf(name)).filter(([kind]) => kind);
        if (known[0]?.[0] === SHIFT) known[0] = [SHIFT, Number(toggleOnPress)];
        const filled = [...known, NOTHING, NOTHING, NOTHING].slice(0, MOST_OUTPUTS);
        const count = Math.min(known.length, MOST_OUTPUTS);
        return { count, outputs: filled, turbo: Math.min(turbo, FASTEST), toggle: toggleOnPress };
      },
    ),
  ),
);

const bounded = (value: number, most: number): number => Math.min(Math.max(Math.round(value) || 0, 0), most);

const upTo = (most: number, field: Field<number>) =>
  kept(
    converted<number, number>(
      field,
      (stored) => bounded(stored, most),
      (value) => bounded(value, most),
    ),
  );

const thousandths = upTo(1000, lowWord);
const fromEnd = converted<number, number>(
  thousandths,
  (stored) => 1000 - stored,
  (value) => 1000 - value,
);
/** Stored in thousandths, and with a sign. */
const percent = kept(
  converted<number, number>(
    lowWord,
    (stored) => (stored < 0x8000 ? bounded(stored / 10, 100) : 0),
    (value) => bounded(value * 10, 1000),
  ),
);
const response = orderedResponse(thousandths, fromEnd, percent);

const target = kept(
  converted<Output, string>(
    list(byte, 2),
    (output) => nameOf(output, wheelKinds) ?? 'NC',
    (name) => outputOf(name, wheelKinds),
  ),
);
/** The whole outline has one target. */
const outline = kept(
  converted<string[], string>(
    list(target, 4),
    (names) => names.find((name) => name !== 'NC') ?? 'NC',
    (name) => [name, name, name, name],
  ),
);
const directions = each(['up', 'under', 'left', 'right'], target);
/** What it doesn't know is the output that is usual there: 1 for the left stick, 2 for all else. */
const outputType = (usual: number) => oneOf([1, 2, 4, 3], usual);

export const stick = (side: Side) =>
  converted(
    after(
      1,
      record({
        output: record({ outputType: outputType(side === 'Left' ? 1 : 2), cross: byte }),
        wheelMapping: record({ outline, ...directions }),
        speeds: record(each(['mouseDpi', 'axisRatio'], byte)),
        response,
        reversed: record(each(['reverseHorizontal', 'reverseVertical'], isOn)),
        rawEnabled: isOn,
      }),
    ),
    ({ output, wheelMapping, speeds, response, reversed, rawEnabled }) => ({
      rawEnabled,
      ...response,
      advanceMap: { ...output, ...speeds, ...reversed, wheelMapping },
    }),
    ({ rawEnabled, deadzone, curve, advanceMap }) => ({
      rawEnabled,
      response: { deadzone, curve },
      wheelMapping: advanceMap.wheelMapping,
      output: advanceMap,
      speeds: advanceMap,
      reversed: advanceMap,
    }),
  );

const MOST_KEYS = 3;
/** The gyro is on while one of them is pressed. */
const triggerKey = converted<string[], string | string[]>(
  list(keyName(keyCodes.build2), MOST_KEYS),
  (names) => names,
  (names) => Array.from({ length: MOST_KEYS }, (_, index) => [names].flat()[index] ?? 'NC'),
);

/** 0 is yaw, 1 is roll, and only aiming knows both together. */
const lastOrientation = { Aim: 2, Tilt: 1 };

export const motion = (use: keyof typeof lastOrientation) =>
  converted(
    after(
      1,
      record({
        use: record({ activateBehavior: byte, triggerKey, orientation: upTo(lastOrientation[use], byte) }),
        outputType: outputType(2),
        wheelMapping: record(directions),
        speeds: record(each(['stickSensitivity', 'mouseDpi', 'cross', 'axisRatio'], byte)),
        response,
        reversed: record(each(['reverseHorizontal', 'reverseHorizontal_Yaw', 'reverseVertical'], isOn)),
      }),
    ),
    ({ use, outputType, wheelMapping, speeds, response, reversed }) => ({
      ...use,
      ...response,
      advanceMap: { outputType, ...speeds, ...reversed, wheelMapping },
    }),
    ({ deadzone, curve, advanceMap, ...use }) => ({
      use,
      response: { deadzone, curve },
      wheelMapping: advanceMap.wheelMapping,
      outputType: advanceMap.outputType,
      speeds: advanceMap,
      reversed: advanceMap,
    }),
  );
