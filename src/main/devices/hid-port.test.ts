import { EventEmitter } from 'node:events';
import { expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { openHid, sendOnce } from './hid-port.ts';

/** The calls that the device has carried out. */
const calls: string[] = [];
/** Carries out one call after the other, as the package does for each device. */
class Device extends EventEmitter {
  #lastCall = Promise.resolve();
  #call = (name: string, duration: number) => async (): Promise<void> => {
    await (this.#lastCall = this.#lastCall.then(() => sleep(duration)));
    calls.push(name);
  };
  write = this.#call('write', 10);
  pause = this.#call('reading stopped', 300);
  getDeviceInfo = this.#call('asked', 0);
  close = this.#call('closed', 0);
}
const device = vi.hoisted(() => ({ current: undefined as unknown }));
vi.mock('node-hid', () => ({ HIDAsync: { open: async () => device.current } }));

it('closes a device after its reading thread has ended, and reports nothing of it meanwhile', async () => {
  vi.useFakeTimers();
  const opened = (device.current = new Device()) as Device;
  const listener = vi.fn();
  const handle = await openHid('path', listener, listener);
  opened.emit('data', 1);
  expect(listener).toHaveBeenCalledOnce();

  void handle.write([1]);
  handle.close();
  opened.emit('data', 2);
  opened.emit('error', 'pulled out');
  await vi.advanceTimersByTimeAsync(400);
  expect(calls).toEqual(['write', 'reading stopped', 'asked']);
  await vi.advanceTimersByTimeAsync(100);
  expect(calls.at(-1)).toBe('closed');
  expect(listener).toHaveBeenCalledOnce();
});

it.each([
  ['a write that timed out can still arrive', 'hid_write/WaitForSingleObject: (0x00000000)', 10_500],
  ['no write is pending', 'hid_write/WriteFile: (0x0000048F)', 500],
])('closes a device when %s', async (_, problem, expectedTime) => {
  vi.useFakeTimers();
  calls.length = 0;
  const opened = (device.current = new Device()) as Device;
  opened.write = () => Promise.reject(new Error(`Cannot write to hid device, ${problem}`));
  const handle = await openHid('path', vi.fn(), vi.fn());
  await expect(handle.write([1])).rejects.toThrow(problem);
  handle.close();
  await vi.advanceTimersByTimeAsync(expectedTime - 150);
  expect(calls).not.toContain('closed');
  await vi.advanceTimersByTimeAsync(150);
  expect(calls).toContain('closed');
});

it('closes a device at once if it was never read', async () => {
  vi.useFakeTimers();
  device.current = new Device();
  calls.length = 0;
  void sendOnce('path', [1]);
  await vi.advanceTimersByTimeAsync(20);
  expect(calls).toEqual(['write', 'closed']);
});
