import type { Family } from '../family.ts';
import type { ControlsLayout, InputLayout } from '../input-report.ts';
import { NativeMemory, type NativeModel } from './memory.ts';
import { recordsOfBuild1, recordsOfP6S, recordsOfZ8M2, recordsOfZ9XS, slotRecordsOfP6S } from './records.ts';

/** Each text names the bits of one byte, from the lowest bit on. */
const keysOfBuild1 = [
  'CIR CRO TRI SQU L1 L2 L3 R1',
  'R2 R3 Sel Sta Left Right Up Under',
  'PS Camera M',
  'FL1 FR1 T1 T2 T3 C1 C2 C3',
  'C4',
];
const KEYS_OF_BUILD1_AT = 10;

const inputOfBuild1: InputLayout = {
  header: [6, 26, 10, 3],
  axes: [[4], [5], [6], [7]],
  triggersAt: [8, 9],
  keys: Object.fromEntries(
    keysOfBuild1.flatMap((names, byte) =>
      names.split(' ').map((name, bit) => [name, [[KEYS_OF_BUILD1_AT + byte, 1 << bit] as const]]),
    ),
  ),
  lightsAt: 27,
};

interface ControlsPositions {
  axesAt: number;
  triggersAt: number;
  keysAt: number;
}

/** Returns the layout of one of the two sets of controls in the input reports of build 2. */
const controlsOfBuild2 = ({ axesAt, triggersAt, keysAt }: ControlsPositions): ControlsLayout => ({
  signed: true,
  // The low byte of each axis comes first.
  axes: [
    [axesAt + 1, axesAt],
    [axesAt + 3, axesAt + 2],
    [axesAt + 5, axesAt + 4],
    [axesAt + 7, axesAt + 6],
  ],
  triggersAt: [triggersAt, triggersAt + 1],
  keys: {
    CRO: [[keysAt, 0x01]],
    CIR: [[keysAt, 0x02]],
    SQU: [[keysAt, 0x08]],
    TRI: [[keysAt, 0x10]],
    L1: [[keysAt, 0x40]],
    R1: [[keysAt, 0x80]],
    Sel: [[keysAt + 1, 0x04]],
    Sta: [[keysAt + 1, 0x08]],
    PS: [[keysAt + 1, 0x10]],
    L3: [[keysAt + 1, 0x20]],
    R3: [[keysAt + 1, 0x40]],
    Camera: [[keysAt + 1, 0x80]],
    Up: [[keysAt + 2, 0x01]],
    Under: [[keysAt + 2, 0x02]],
    Left: [[keysAt + 2, 0x04]],
    Right: [[keysAt + 2, 0x08]],
    FL1: [[keysAt + 2, 0x80]],
    FR1: [[keysAt + 3, 0x01]],
    M: [[keysAt + 3, 0x40]],
  },
});
const inputOfBuild2: InputLayout = {
  header: [244, 0, 38],
  ...controlsOfBuild2({ axesAt: 22, triggersAt: 30, keysAt: 32 }),
  mapped: controlsOfBuild2({ axesAt: 8, triggersAt: 16, keysAt: 4 }),
};

const familiesByBuild = {
  1: { inputLayout: inputOfBuild1, programInterface: { usagePage: 65440, interface: 1 } },
  2: { inputLayout: inputOfBuild2, programInterface: { usagePage: 65402, interface: 2 } },
} as const;

const familyOf = (model: NativeModel): Family => ({
  ...familiesByBuild[model.build],
  createNativeMemory: (controller) => new NativeMemory(controller, model),
  // `NativeMemory` returns the lights of these controllers instead.
  lights: () => [],
});

// The native library returns a firmware version as two bytes, which each model converts in its own way.

/** Version 2.0.6 is [2, 6], and 1.1.9 is [1, 19]. */
const bytesFromNumbers = (version: string): number[] => {
  const [major = 0, minor = 0, patch = 0] = version.split('.').map(Number);
  return [major, minor * 10 + patch];
};
/** Version 8200 is [0x82, 0x00]. */
const bytesFromHex = (version: string): number[] => [...Buffer.from(version, 'hex')];
/** Version 4041 is [40, 41]. */
const bytesFromDigitPairs = (version: string): number[] => version.match(/../g)?.map(Number) ?? [];

export const nativeModels = {
  Z9Pro: familyOf({
    build: 1,
    records: recordsOfBuild1({ maxMacroSteps: 12 }),
    versionBytes: bytesFromNumbers,
    lightCount: 5,
  }),
  Z8MPro: familyOf({
    build: 1,
    records: recordsOfBuild1({ maxMacroSteps: 32 }),
    versionBytes: bytesFromNumbers,
    lightCount: 10,
    macroUnit: 8,
  }),
  Z8M2: familyOf({
    build: 2,
    records: recordsOfZ8M2,
    versionBytes: bytesFromHex,
    changeCounterAt: 18,
    returnsReceiverVersion: true,
  }),
  Z9XS: familyOf({
    build: 2,
    records: recordsOfZ9XS,
    hiddenIfPlain: Object.keys(recordsOfZ9XS).filter((kind) => !['KeyMappingHSV', 'Macro'].includes(kind)),
    versionBytes: bytesFromDigitPairs,
    changeCounterAt: 18,
    reportsLevelWhileCharging: true,
  }),
  P6S: familyOf({
    build: 2,
    records: recordsOfP6S,
    slotRecords: slotRecordsOfP6S,
    hiddenIfPlain: [
      'StandLight',
      'ScreenThemeColor',
      'ScreenBrightness',
      'ScreenSleepTime',
      'ReportRate',
      'ProfileName',
      'StickAdvanceConfig',
      'MotionAdvanceConfig',
    ],
    changeCounterAt: 36,
    slotAt: 18,
    versionBytes: (version) => bytesFromHex(version).reverse(),
    reportsLevelWhileCharging: true,
    returnsReceiverVersion: true,
  }),
};
