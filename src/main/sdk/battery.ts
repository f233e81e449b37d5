import { isDeepStrictEqual } from 'node:util';
import type { DeviceLiveState } from '#common/records/device.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { FailureLog } from '../support/failure-log.ts';
import type { DeviceInfo } from './device-info.ts';
import type { Ability, AbilityContext } from './native-model.ts';

/** In milliseconds. */
const READ_INTERVAL = 30_000;

type BatteryState = Pick<DeviceLiveState, 'chargeState' | 'batteryLevel'>;

export const batteryStateIn = ({ isCharging, battery }: DeviceInfo): BatteryState => ({
  chargeState: Number(isCharging),
  batteryLevel: battery,
});

/**
 * Keeps the battery level in the store up to date. Controllers of the native library don't report the level with
 * their input, so it has to be read. That happens only while the program has the focus, as nobody looks at it behind
 * a game.
 */
export function battery({ deviceId, editor, readInfo }: AbilityContext<unknown>): Ability {
  const failures = new FailureLog();

  async function updateLevel(): Promise<void> {
    if (!editor.record) return;
    const { chargeState, batteryLevel } = editor.record.state;
    const state = batteryStateIn(await readInfo());
    if (!isDeepStrictEqual(state, { chargeState, batteryLevel }))
      appStore.dispatch('updateDeviceProperties', { deviceId, state });
  }
  let lastRead = performance.now();
  const onHeartbeat = (): void => {
    if (performance.now() - lastRead < READ_INTERVAL) return;
    lastRead = performance.now();
    updateLevel().then(
      () => failures.end('battery'),
      (error: unknown) => failures.tell('battery', 'battery not read', error),
    );
  };
  deviceEventEmitter.on('profileHeartbeat', onHeartbeat);
  return { requests: {}, end: () => deviceEventEmitter.off('profileHeartbeat', onHeartbeat) };
}
