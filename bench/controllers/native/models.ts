import type { Family } from '../family.ts';
import type { ControlsLayout, InputLayout } from '../input-report.ts';
import { NativeMemory, type NativeModel } from './memory.ts';
import * as records from './records.ts';

/** The input reports of build 1: one byte for each axis, and from the tenth byte on one bit for each key. */
const inputOfBuild1: InputLayout = {
  header: [6, 26, 10, 3],
  axes: [[4], [5], [6], [7]],
  triggers: [8, 9],
  keys: Object.fromEntries(
    [
      'CIR CRO TRI SQU L1 L2 L3 R1',
      'R2 R3 Sel Sta Left Right Up Under',
      'PS Camera M',
      'FL1 FR1 T1 T2 T3 C1 C2 C3',
      'C4',
    ].flatMap((names, byte) =>
      names.split(' ').map((name, bit) => [name, [[10 + byte, 1 << bit] as const]] as const),
    ),
  ),
  lights: 27,
};

const controlsOfBuild2 = (axesAt: number, triggersAt: number, keysAt: number): ControlsLayout => ({
  signed: true,
  axes: [
    [axesAt + 1, axesAt],
    [axesAt + 3, axesAt + 2],
    [axesAt + 5, axesAt + 4],
    [axesAt + 7, axesAt + 6],
  ],
  triggers: [triggersAt, triggersAt + 1],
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
  ...controlsOfBuild2(22, 30, 32),
  mapped: controlsOfBuild2(8, 16, 4),
};

const familyOf = (model: NativeModel): Family => ({
  input: model.build === 1 ? inputOfBuild1 : inputOfBuild2,
  lights: () => [],
  native: {
    ...(model.build === 1 ? { usagePage: 65440, interface: 1 } : { usagePage: 65402, interface: 2 }),
    create: (controller) => new NativeMemory(controller, model),
  },
});

/** How the models convert a firmware version into two bytes. Their versions look like 2.0.6, or like 8200. */
const versionFromNumbers = (version: string): number[] => {
  const [major = 0, minor = 0, patch = 0] = version.split('.').map(Number);
  return [major, minor * 10 + patch];
};
const versionFromHex = (version: string): number[] => [...Buffer.from(version, 'hex')];
const versionFromDigits = (version: string): number[] => version.match(/../g)?.map(Number) ?? [];

export const nativeModels = {
  Z9Pro: familyOf({ build: 1, records: records.build1(12), version: versionFromNumbers, lightCount: 5 }),
  Z8MPro: familyOf({
    build: 1,
    records: records.build1(32),
    version: versionFromNumbers,
    lightCount: 10,
    macroUnit: 8,
  }),
  Z8M2: familyOf({
    build: 2,
    records: records.z8m2,
    version: versionFromHex,
    changeCounterAt: 18,
    returnsDongleVersion: true,
  }),
  Z9XS: familyOf({
    build: 2,
    records: records.z9xs,
    hiddenIfPlain: Object.keys(records.z9xs).filter((kind) => !['KeyMappingHSV', 'Macro'].includes(kind)),
    version: versionFromDigits,
    changeCounterAt: 18,
    reportsLevelWhileCharging: true,
  }),
  P6S: familyOf({
    build: 2,
    records: records.p6s,
    slotRecords: records.p6sSlot,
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
    version: (version) => versionFromHex(version).reverse(),
    reportsLevelWhileCharging: true,
    returnsDongleVersion: true,
  }),
};
