import { expect, it, vi } from 'vitest';
import { openHid, type HidDevice } from '../devices/hid-port.ts';
import { followDevices } from '../devices/present-devices.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { ProxyZ9Lite } from '../hid/families/z9-lite.ts';

vi.mock('../devices/hid-port.ts', () => ({ openHid: vi.fn() }));

it.each([
  ['the program ends', (driver: ProxyZ9Lite) => driver.destroy(false)],
  ['another page is loaded', () => deviceEventEmitter.emit('pageLoaded')],
])('stops the motors when %s', async (_, end) => {
  const write = vi.fn(async (_report: readonly number[]) => {});
  vi.mocked(openHid).mockResolvedValue({ write, close: () => {} });
  followDevices();
  const driver = new ProxyZ9Lite('pad');
  await driver.loadProfile({ path: 'pad', release: 0x102 } as HidDevice);
  deviceEventEmitter.emitDevice('vibrate', 'pad', { left: 255, right: 255, duration: 60_000 });
  await expect.poll(() => write.mock.lastCall).toEqual([[15, 32, 102, 85, 255, 255]]);
  end(driver);
  await expect.poll(() => write.mock.lastCall).toEqual([[15, 32, 102, 85, 0, 0]]);
});
