import { EventEmitter } from 'node:events';
import { expect, it, vi } from 'vitest';
import { openHid, sendOnce } from './hid-port.ts';

const steps: string[] = [];
/** Carries out one thing after the other, as the package does for each device. */
class Device extends EventEmitter {
  #last = Promise.resolve();
  #take = (step: string, time: number) => async (): Promise<void> => {
    await (this.#last = this.#last.then(() => new Promise((resolve) => setTimeout(resolve, time))));
    steps.push(step);
  };
  write = this.#take('write', 10);
  pause = this.#take('reading stopped', 300);
  getDeviceInfo = this.#take('asked', 0);
  close = this.#take('closed', 0);
}
const device = vi.hoisted(() => ({ current: undefined as unknown }));
vi.mock('node-hid', () => ({ HIDAsync: { open: async () => device.current } }));

it('closes a device when nothing can read it any more, and hears nothing of it meanwhile', async () => {
  vi.useFakeTimers();
  const opened = (device.current = new Device()) as Device;
  const heard = vi.fn();
  const handle = await openHid('path', heard, heard);
  opened.emit('data', 1);
  expect(heard).toHaveBeenCalledOnce();

  void handle.write([1]);
  handle.close();
  opened.emit('data', 2);
  opened.emit('error', 'pulled out');
  await vi.advanceTimersByTimeAsync(400);
  expect(steps).toEqual(['write', 'reading stopped', 'asked']);
  await vi.advanceTimersByTimeAsync(100);
  expect(steps.at(-1)).toBe('closed');
  expect(heard).toHaveBeenCalledOnce();
});

it.each([
  ['a write that was given up can still arrive', 'hid_write/WaitForSingleObject: (0x00000000)', 10_500],
  ['no write is left in it', 'hid_write/WriteFile: (0x0000048F)', 500],
])('closes a device when %s', async (_, problem, after) => {
  vi.useFakeTimers();
  steps.length = 0;
  const opened = (device.current = new Device()) as Device;
  opened.write = () => Promise.reject(new Error(`Cannot write to hid device, ${problem}`));
  const handle = await openHid('path', vi.fn(), vi.fn());
  await expect(handle.write([1])).rejects.toThrow(problem);
  handle.close();
  await vi.advanceTimersByTimeAsync(after - 150);
  expect(steps).not.toContain('closed');
  await vi.advanceTimersByTimeAsync(150);
  expect(steps).toContain('closed');
});

it('closes one that was never read at once', async () => {
  vi.useFakeTimers();
  device.current = new Device();
  steps.length = 0;
  void sendOnce('path', [1]);
  await vi.advanceTimersByTimeAsync(20);
  expect(steps).toEqual(['write', 'closed']);
});
