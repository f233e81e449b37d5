import type { Device, HIDAsync } from 'node-hid';
import { sleep } from '#common/times.ts';
import { finishBeforeQuit } from '../support/before-quit.ts';
import { log } from '../support/log.ts';

/** Only when it is needed: without its binary, the rest of the program still works. */
const nodeHid = () => import('node-hid');

/** One HID interface that is present. */
export type HidDevice = Pick<Device, keyof Device> & { path: string };

export interface HidHandle {
  /** Rejects when the controller can't be reached. */
  write(bytes: readonly number[]): Promise<unknown>;
  /** Nothing is heard of it from now on. The next one on the same device need not wait. */
  close(): void;
}

/** All HID interfaces of the given makers, in that order. */
export async function listHidDevices(vendorIds: readonly number[]): Promise<HidDevice[]> {
  const { devicesAsync } = await nodeHid();
  const present: Device[] = [];
  // Each device that is listed is asked for its names, and some keyboards take seconds to answer.
  for (const vendorId of vendorIds) present.push(...(await devicesAsync(vendorId, 0)));
  return present.filter((device): device is HidDevice => !!device.path);
}

const open = async (path: string): Promise<HIDAsync> => (await nodeHid()).HIDAsync.open(path);

/** On a handle of its own, for a controller that nobody holds. */
export async function sendOnce(path: string, bytes: readonly number[]): Promise<void> {
  const device = await open(path);
  await finishBeforeQuit(device.write(bytes as number[])).finally(() => device.close());
}

/** In milliseconds. Longer than the package's thread for reading takes to end once it has read for the last time. */
const THREAD_ENDS = 100;

/** Windows reads on until that thread has ended. Closed before, the package frees memory to which Windows still writes. */
async function stopAndClose(device: HIDAsync): Promise<void> {
  device.pause();
  // Whatever is asked of a device waits for what was asked before.
  await device.getDeviceInfo().catch(() => undefined);
  await sleep(THREAD_ENDS);
  await device.close();
}

/** Every input report goes to `onReport`; `onError` means that no more will come. */
export async function openHid(
  path: string,
  onReport: (report: Uint8Array) => void,
  onError: (error: Error) => void,
): Promise<HidHandle> {
  const device = await open(path);
  device.on('data', onReport);
  device.on('error', onError);
  return {
    write: (bytes) => finishBeforeQuit(device.write(bytes as number[])),
    close() {
      device.off('data', onReport);
      device.off('error', onError);
      device.on('error', () => undefined);
      // The program can end before that: the package then closes it by itself, in the same order.
      stopAndClose(device).catch((error) => log.warn('not closed', path, error));
    },
  };
}
