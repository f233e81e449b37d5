import { isDeepStrictEqual } from 'node:util';
import type { DeviceLiveState } from '#common/records/device.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import type { DeviceInfo } from './device-info.ts';
import type { Ability, Served } from './native-model.ts';

/** In milliseconds. */
const PACE = 30_000;

type BatteryState = Pick<DeviceLiveState, 'chargeState' | 'batteryLevel'>;

export const batteryOf = ({ isCharging, battery }: DeviceInfo): BatteryState => ({
  chargeState: Number(isCharging),
  batteryLevel: battery,
});

/** Unlike other controllers, these don't tell with their input how full they are. */
export function battery({ deviceId, editor, readInfo }: Served<unknown>): Ability {
  async function follow(): Promise<void> {
    const { chargeState, batteryLevel } = editor.record?.state ?? {};
    const state = batteryOf(await readInfo());
    if (!isDeepStrictEqual(state, { chargeState, batteryLevel }))
      appStore.dispatch('updateDeviceProperties', { deviceId, state });
  }
  const timer = setInterval(() => follow().catch((error) => log.warn('battery not read', error)), PACE);
  return { requests: {}, end: () => clearInterval(timer) };
}
