import type { DeviceLiveState } from '#common/records/device.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { FailureLog } from '../support/failure-log.ts';
import type { DeviceInfo } from './device-info.ts';
import type { Ability, AbilityContext } from './native-model.ts';

/** How often the battery level is read, in milliseconds. */
const READ_INTERVAL = 30_000;

type BatteryState = Pick<DeviceLiveState, 'chargeState' | 'batteryLevel'>;

export const batteryStateIn = ({ isCharging, battery }: DeviceInfo): BatteryState => ({
  chargeState: Number(isCharging),
  batteryLevel: battery,
});

/** Reads the battery level while the program has the focus, as controllers of the native library don't report it. */
export function batteryPolling({ deviceId, editor, readInfo }: AbilityContext<unknown>): Ability {
  const failures = new FailureLog();

  async function updateBattery(): Promise<void> {
    if (!editor.deviceRecord) return;
    const { chargeState, batteryLevel } = editor.deviceRecord.state;
    const newState = batteryStateIn(await readInfo());
    const hasChanged = newState.chargeState !== chargeState || newState.batteryLevel !== batteryLevel;
    if (hasChanged) appStore.dispatch('updateDeviceProperties', { deviceId, state: newState });
  }

  // The driver also reads the level when it loads the controller, so the first interval begins now.
  let lastRead = performance.now();
  /** Handles an event that comes every second while the program has the focus. */
  const onHeartbeat = (): void => {
    const isDue = performance.now() - lastRead >= READ_INTERVAL;
    if (!isDue) return;
    lastRead = performance.now();
    updateBattery().then(
      () => failures.noteSuccess('battery'),
      (error: unknown) => failures.logOnce('battery', 'battery not read', error),
    );
  };
  deviceEventEmitter.on('profileHeartbeat', onHeartbeat);
  return { requests: {}, end: () => deviceEventEmitter.off('profileHeartbeat', onHeartbeat) };
}
