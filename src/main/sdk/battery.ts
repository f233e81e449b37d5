import { isDeepStrictEqual } from 'node:util';
import type { DeviceLiveState } from '#common/records/device.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { FailureLog } from '../support/failure-log.ts';
import type { DeviceInfo } from './device-info.ts';
import type { Ability, Served } from './native-model.ts';

/** In milliseconds. */
const PACE = 30_000;

type BatteryState = Pick<DeviceLiveState, 'chargeState' | 'batteryLevel'>;

export const batteryOf = ({ isCharging, battery }: DeviceInfo): BatteryState => ({
  chargeState: Number(isCharging),
  batteryLevel: battery,
});

/** Unlike other controllers, these don't tell with their input how full they are. Behind a game, nobody needs to know. */
export function battery({ deviceId, editor, readInfo }: Served<unknown>): Ability {
  const failures = new FailureLog();

  async function follow(): Promise<void> {
    if (!editor.record) return;
    const { chargeState, batteryLevel } = editor.record.state;
    const state = batteryOf(await readInfo());
    if (!isDeepStrictEqual(state, { chargeState, batteryLevel }))
      appStore.dispatch('updateDeviceProperties', { deviceId, state });
  }
  let askedAt = performance.now();
  const beat = (): void => {
    if (performance.now() - askedAt < PACE) return;
    askedAt = performance.now();
    follow().then(
      () => failures.end('battery'),
      (error: unknown) => failures.tell('battery', 'battery not read', error),
    );
  };
  deviceEventEmitter.on('profileHeartbeat', beat);
  return { requests: {}, end: () => deviceEventEmitter.off('profileHeartbeat', beat) };
}
