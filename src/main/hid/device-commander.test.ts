import { beforeEach, expect, it, vi } from 'vitest';
import { openHid, type HidDevice } from '../devices/hid-port.ts';
import { registerDriver } from '../devices/live-drivers.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import { deviceCommander } from './device-commander.ts';
import { hidTransport } from './protocol/hid-transport.ts';

vi.mock('../devices/hid-port.ts', () => ({ openHid: vi.fn(), sendOnce: vi.fn() }));
log.transports.console.level = false;

/** Two interfaces of one controller, and one of another. */
const [SETTINGS, GAMES, OTHER] = ['02&Col01#7&1a2b3c4d&0', '02&Col02#7&1a2b3c4d&1', '02&Col02#7&5e6f7a8b&1'];
const written: Record<string, (readonly number[])[]> = {};
const closed: string[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  vi.mocked(openHid).mockImplementation(async (path) => ({
    write: async (bytes) => (written[path] ??= []).push(bytes),
    close: () => closed.push(path),
  }));
});

it('reaches each of the interfaces that a controller has', async () => {
  registerDriver('V6', () => undefined);
  for (const path of [OTHER, GAMES]) await deviceCommander.loadGamePad({ path } as HidDevice);
  await hidTransport.addDevice({ path: SETTINGS } as HidDevice);
  const driver = vi.fn();
  for (const event of ['reqSetLightStatus', 'reqSetCalibrationState'] as const)
    deviceEventEmitter.onDevice(event, SETTINGS, driver);
  deviceCommander.setLightStatus(SETTINGS, true, 4);
  deviceCommander.setCalibrationState(SETTINGS, 1);
  expect(driver.mock.calls).toEqual([
    [{ deviceId: SETTINGS, isPlaying: true, frameIndex: 4 }],
    [{ deviceId: SETTINGS, state: 1 }],
  ]);

  await deviceCommander.vibrate(SETTINGS, 50, 60, 300);
  vi.advanceTimersByTime(200);
  await deviceCommander.vibrate(SETTINGS, 70, 80, 300);
  vi.advanceTimersByTime(200);
  expect(written[GAMES]).toEqual([
    [15, 32, 102, 85, 50, 60],
    [15, 32, 102, 85, 70, 80],
  ]);
  vi.advanceTimersByTime(100);
  expect(written[GAMES]!.slice(2)).toEqual([[15, 32, 102, 85, 0, 0]]);

  deviceEventEmitter.emit('disconnected', SETTINGS);
  expect(closed).toEqual([GAMES]);
  await deviceCommander.vibrate(SETTINGS, 1, 1, 1);
  expect(written[GAMES]).toHaveLength(3);
  expect(written[OTHER]).toBeUndefined();
});
