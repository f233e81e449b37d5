import { beforeEach, expect, it, vi } from 'vitest';
import { openHid, type HidDevice } from '../devices/hid-port.ts';
import { registerDriver } from '../devices/live-drivers.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import { deviceCommander } from './device-commander.ts';
import { hidTransport } from './protocol/hid-transport.ts';

vi.mock('../devices/hid-port.ts', () => ({ openHid: vi.fn(), sendOnce: vi.fn() }));
log.transports.console.level = false;

/** The paths of two interfaces of one controller, and of one interface of another controller. */
const [CONFIGURATION, GAMEPAD, OTHER_GAMEPAD] = [
  '02&Col01#7&1a2b3c4d&0',
  '02&Col02#7&1a2b3c4d&1',
  '02&Col02#7&5e6f7a8b&1',
];
const written: Record<string, (readonly number[])[]> = {};
const closed: string[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  vi.mocked(openHid).mockImplementation(async (path) => ({
    write: async (bytes) => (written[path] ??= []).push(bytes),
    close: () => closed.push(path),
  }));
});

it('uses the right interface of the controller for each command', async () => {
  registerDriver('V6', () => undefined);
  for (const path of [OTHER_GAMEPAD, GAMEPAD]) await deviceCommander.loadGamePad({ path } as HidDevice);
  await hidTransport.addDevice({ path: CONFIGURATION } as HidDevice);
  const driver = vi.fn();
  for (const event of ['reqSetLightStatus', 'reqSetCalibrationState'] as const)
    deviceEventEmitter.onDevice(event, CONFIGURATION, driver);
  deviceCommander.setLightStatus(CONFIGURATION, true, 4);
  deviceCommander.setCalibrationState(CONFIGURATION, 1);
  expect(driver.mock.calls).toEqual([
    [{ deviceId: CONFIGURATION, isPlaying: true, frameIndex: 4 }],
    [{ deviceId: CONFIGURATION, state: 1 }],
  ]);

  await deviceCommander.vibrate(CONFIGURATION, 50, 60, 300);
  vi.advanceTimersByTime(200);
  await deviceCommander.vibrate(CONFIGURATION, 70, 80, 300);
  vi.advanceTimersByTime(200);
  expect(written[GAMEPAD]).toEqual([
    [15, 32, 102, 85, 50, 60],
    [15, 32, 102, 85, 70, 80],
  ]);
  vi.advanceTimersByTime(100);
  expect(written[GAMEPAD]!.slice(2)).toEqual([[15, 32, 102, 85, 0, 0]]);

  deviceEventEmitter.emit('disconnected', CONFIGURATION);
  expect(closed).toEqual([GAMEPAD]);
  await deviceCommander.vibrate(CONFIGURATION, 1, 1, 1);
  expect(written[GAMEPAD]).toHaveLength(3);
  expect(written[OTHER_GAMEPAD]).toBeUndefined();
});
