import { expect, it } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import type { DeviceInfo } from '../device-info.ts';
import { z8m2 } from './z8m2.ts';

const current = [0x82, 0x00] as const;
const international = [0x82, 0x01] as const;
const oldest = [0x26, 0x00] as const;

interface Case {
  firmware: DeviceInfo['firmware'];
  isWireless?: boolean;
  isCharging?: boolean;
  /** The length of an input report. Old firmware sends shorter ones. */
  length?: number;
  reportedVersion?: [number, number];
  /** The stored types of the sticks' curves. */
  curveTypes?: [number, number];
}

const device = 'PleaseUpdateDeviceFirst';
const dongle = 'PleaseUpdateDongleFirst';

it.each<[Case, type: string, obstacle?: string, mustUpdate?: boolean]>([
  [{ firmware: current }, 'Internal'],
  [{ firmware: international }, 'International'],
  [{ firmware: oldest }, 'Internal', undefined, true],
  [{ firmware: current, length: 22 }, 'Internal', undefined, true],
  [{ firmware: current, isCharging: false }, 'Internal', dongle],
  [{ firmware: oldest, isCharging: false }, 'Internal', device, true],
  [{ firmware: international, isWireless: true }, 'Internal'],
  [{ firmware: current, isWireless: true, curveTypes: [249, 250] }, 'Internal', device],
  [{ firmware: current, isWireless: true, isCharging: true, curveTypes: [249, 250] }, 'Internal'],
  [{ firmware: current, isWireless: true, length: 22 }, 'Internal', device],
  // A controller that was updated from its first firmware still stores that firmware's curves.
  [
    { firmware: current, isWireless: true, reportedVersion: [0x82, 0x00], curveTypes: [249, 250] },
    'Internal',
  ],
  [
    { firmware: current, isWireless: true, reportedVersion: [0x26, 0x00], curveTypes: [249, 250] },
    'Internal',
    device,
  ],
])(
  'with %o the edition is %s, and the obstacle %s',
  async (controller, type, obstacle, mustUpdate = false) => {
    const { firmware, isWireless = false, isCharging = !isWireless, length = 38 } = controller;
    const { curveTypes = [0, 0], reportedVersion = [] } = controller;
    const GetStickCurveHSV = async (_: number, stick: number) =>
      new Uint8Array(22).fill(curveTypes[stick]!, 20, 21);
    const snapshot = {
      device: { library: { GetStickCurveHSV } as never, handle: 1 },
      info: { firmware, isCharging, battery: 100, edition: 0, mac: '' },
      isWireless,
      inputReport: Uint8Array.of(244, 0, length, ...Array<number>(17).fill(0), ...reportedVersion),
    };
    expect(z8m2.firmwareType(snapshot, { vendorId: 0x7a1e, productId: 0x100f })).toBe(type);
    expect(await z8m2.findObstacle!(snapshot)).toBe(obstacle);
    const record = { dfuPackageInfo: { mustUpdateFirst: false } };
    z8m2.completeRecord!(record as DeviceRecord, snapshot);
    expect(record.dfuPackageInfo.mustUpdateFirst).toBe(mustUpdate);
  },
);
