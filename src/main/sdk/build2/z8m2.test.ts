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
  /** The length that the input report tells. */
  length?: number;
  /** The version that it tells there. */
  told?: [number, number];
  /** The kinds of the sticks' curves. */
  curves?: [number, number];
}

const device = 'PleaseUpdateDeviceFirst';
const dongle = 'PleaseUpdateDongleFirst';

it.each<[Case, type: string, told?: string, mustUpdate?: boolean]>([
  [{ firmware: current }, 'Internal'],
  [{ firmware: international }, 'International'],
  [{ firmware: oldest }, 'Internal', undefined, true],
  [{ firmware: current, length: 22 }, 'Internal', undefined, true],
  [{ firmware: current, isCharging: false }, 'Internal', dongle],
  [{ firmware: oldest, isCharging: false }, 'Internal', device, true],
  [{ firmware: international, isWireless: true }, 'Internal'],
  [{ firmware: current, isWireless: true, curves: [249, 250] }, 'Internal', device],
  [{ firmware: current, isWireless: true, isCharging: true, curves: [249, 250] }, 'Internal'],
  [{ firmware: current, isWireless: true, length: 22 }, 'Internal', device],
  // Updated from its first firmware, it still has that one's curves.
  [{ firmware: current, isWireless: true, told: [0x82, 0x00], curves: [249, 250] }, 'Internal'],
  [{ firmware: current, isWireless: true, told: [0x26, 0x00], curves: [249, 250] }, 'Internal', device],
])('with %o it is %s, and tells %s', async (one, type, told, mustUpdate = false) => {
  const { firmware, isWireless = false, isCharging = !isWireless, length = 38, curves = [0, 0] } = one;
  const GetStickCurveHSV = async (_: number, stick: number) =>
    new Uint8Array(22).fill(curves[stick]!, 20, 21);
  const situation = {
    device: { library: { GetStickCurveHSV } as never, handle: 1 },
    info: { firmware, isCharging, battery: 100, type: 0, mac: '' },
    isWireless,
    report: Uint8Array.of(244, 0, length, ...Array<number>(17).fill(0), ...(one.told ?? [])),
  };
  expect(z8m2.firmwareType(situation, { vendorId: 0x7a1e, productId: 0x100f })).toBe(type);
  expect(await z8m2.obstacle!(situation)).toBe(told);
  const record = { dfuPackageInfo: { mustUpdateFirst: false } };
  z8m2.complete!(record as DeviceRecord, situation);
  expect(record.dfuPackageInfo.mustUpdateFirst).toBe(mustUpdate);
});
