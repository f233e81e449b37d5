import type { PlainRecord } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import { plainOutput } from '../common/stick-packets.ts';

const curve = (): PlainRecord => ({
  type: 0,
  curvature: 100,
  points: [25, 50, 75].map((place) => ({ x: place, y: place })),
});

const deadzone = (beginDeadzone: number, endDeadzone: number): PlainRecord => ({
  beginDeadzone,
  endDeadzone,
  beginAntiDeadzone: 0,
  endAntiDeadzone: 100,
});

const mapValues = (record: object, change: (value: PlainRecord, name: string) => PlainRecord): PlainRecord =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value, name)]));

const unmapped = { keyName: '', keyType: 'Self', turbo: 0, mapKeys: [], toggleOnPress: false };
const noMacro = { cycle: false, cycleTime: 0, isPressToTrigger: false, steps: [] };

const trigger = (): PlainRecord => ({
  curve: curve(),
  deadzone: deadzone(5, 95),
  hairTrigger: { enabled: false, mode: 1, beginRange: 1, endRange: 100 },
});

/** Dead zones are per cent here. */
export const resetsV6 = {
  Mapping: ({ KeyProfiles }: Profile) => ({
    KeyProfiles: mapValues(KeyProfiles, (entry) => ({
      ...(entry.key ? { key: { ...unmapped } } : {}),
      ...(entry.macro ? { macro: { ...noMacro } } : {}),
    })),
  }),
  Sticks: ({ Sticks }: Profile) => ({
    Sticks: mapValues(Sticks, (_stick, side) => ({
      rawEnabled: false,
      advanceMap: plainOutput(side === 'Left' ? 1 : 2),
      curve: curve(),
      deadzone: deadzone(10, 100),
    })),
  }),
  Motion: ({ Motion }: Profile) => ({
    Motion: mapValues(Motion, (_mode, name) => ({
      activateBehavior: 0,
      orientation: 0,
      triggerKey: 'NC',
      activeAxis: 0,
      advanceMap: plainOutput(name === 'Aim' ? 1 : 2),
      curve: curve(),
      deadzone: deadzone(10, 100),
    })),
  }),
  Triggers: () => ({ KeyProfiles: { L2: trigger(), R2: trigger() } }),
  Motors: () => ({ BasicInfo: { motor: { leftMotor: 3, rightMotor: 3, ltMotor: 3, rtMotor: 3 } } }),
};
