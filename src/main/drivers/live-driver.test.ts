import { expect, it, vi } from 'vitest';
import { openHid, type HidDevice } from '../devices/hid-port.ts';
import { hidTransport } from '../hid/protocol/hid-transport.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { ProxyZ9Lite } from '../hid/families/z9-lite.ts';

vi.mock('../devices/hid-port.ts', () => ({ openHid: vi.fn() }));

it('leaves no motor running when the program ends', async () => {
  const write = vi.fn(async (_report: readonly number[]) => {});
  vi.mocked(openHid).mockResolvedValue({ write, close: () => {} });
  await hidTransport.addDevice({ path: 'pad' } as HidDevice);
  const driver = new ProxyZ9Lite('pad');
  deviceEventEmitter.emitDevice('vibrate', 'pad', { left: 255, right: 255, duration: 60_000 });
  driver.destroy();
  expect(write.mock.lastCall).toEqual([[15, 32, 102, 85, 0, 0]]);
});
