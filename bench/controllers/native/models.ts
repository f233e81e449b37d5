import type { Family } from '../family.ts';
import type { ControlsLayout, InputLayout } from '../input-report.ts';
import { NativeMemory, type NativeModel } from './memory.ts';
import * as records from './records.ts';

/** A byte for each stick's direction; eight keys in each byte from the tenth on. */
const inputOfBuild1: InputLayout = {
  mark: [6, 26, 10, 3],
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

const controlsOfBuild2 = (axes: number, triggers: number, keys: number): ControlsLayout => ({
  signed: true,
  axes: [
    [axes + 1, axes],
    [axes + 3, axes + 2],
    [axes + 5, axes + 4],
    [axes + 7, axes + 6],
  ],
  triggers: [triggers, triggers + 1],
  keys: {
    CRO: [[keys, 0x01]],
    CIR: [[keys, 0x02]],
    SQU: [[keys, 0x08]],
    TRI: [[keys, 0x10]],
    L1: [[keys, 0x40]],
    R1: [[keys, 0x80]],
    Sel: [[keys + 1, 0x04]],
    Sta: [[keys + 1, 0x08]],
    PS: [[keys + 1, 0x10]],
    L3: [[keys + 1, 0x20]],
    R3: [[keys + 1, 0x40]],
    Camera: [[keys + 1, 0x80]],
    Up: [[keys + 2, 0x01]],
    Under: [[keys + 2, 0x02]],
    Left: [[keys + 2, 0x04]],
    Right: [[keys + 2, 0x08]],
    FL1: [[keys + 2, 0x80]],
    FR1: [[keys + 3, 0x01]],
    M: [[keys + 3, 0x40]],
  },
});
const inputOfBuild2: InputLayout = {
  mark: [244, 0, 38],
  ...controlsOfBuild2(22, 30, 32),
  mapped: controlsOfBuild2(8, 16, 4),
};

const family = (model: NativeModel): Family => ({
  input: model.build === 1 ? inputOfBuild1 : inputOfBuild2,
  lights: () => [],
  native: {
    ...(model.build === 1 ? { usagePage: 65440, interface: 1 } : { usagePage: 65402, interface: 2 }),
    create: (controller) => new NativeMemory(controller, model),
  },
});

/** 2.0.6 */
const dotted = (version: string): number[] => {
  const [major = 0, minor = 0, patch = 0] = version.split('.').map(Number);
  return [major, minor * 10 + patch];
};
const hexadecimal = (version: string): number[] => [...Buffer.from(version, 'hex')];
const decimal = (version: string): number[] => version.match(/../g)?.map(Number) ?? [];

export const nativeModels = {
  Z9Pro: family({ build: 1, records: records.build1(12), version: dotted, zones: 5 }),
  Z8MPro: family({ build: 1, records: records.build1(32), version: dotted, zones: 10, macroUnit: 8 }),
  Z8M2: family({ build: 2, records: records.z8m2, version: hexadecimal, checksumAt: 18, tellsDongle: true }),
  Z9XS: family({
    build: 2,
    records: records.z9xs,
    untold: Object.keys(records.z9xs).filter((kind) => !['KeyMappingHSV', 'Macro'].includes(kind)),
    version: decimal,
    checksumAt: 18,
    hasRichCharging: true,
  }),
  P6S: family({
    build: 2,
    records: records.p6s,
    slotRecords: records.p6sSlot,
    untold: [
      'StandLight',
      'ScreenThemeColor',
      'ScreenBrightness',
      'ScreenSleepTime',
      'ReportRate',
      'ProfileName',
      'StickAdvanceConfig',
      'MotionAdvanceConfig',
    ],
    checksumAt: 36,
    slotAt: 18,
    version: (version) => hexadecimal(version).reverse(),
    hasRichCharging: true,
    tellsDongle: true,
  }),
};
