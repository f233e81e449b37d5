import type { Device } from 'node-hid';
import { finishBeforeQuit } from '../support/before-quit.ts';

/** Only when it is needed: without its binary, the rest of the program still works. */
const nodeHid = () => import('node-hid');

/** One HID interface that is present. */
export type HidDevice = Pick<Device, keyof Device> & { path: string };

export interface HidHandle {
  /** Rejects when the controller can't be reached. */
  write(bytes: readonly number[]): Promise<unknown>;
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

/** On a handle of its own, for a controller that nobody holds. */
export async function sendOnce(path: string, bytes: readonly number[]): Promise<void> {
  const handle = await openHid(
    path,
    () => undefined,
    () => undefined,
  );
  await handle.write(bytes).finally(() => handle.close());
}

/**
 * In milliseconds. Reading takes up to 50 to end. Closed before, the package frees memory to which Windows still writes.
 */
const READING_ENDS = 100;

/** Every input report goes to `onReport`; `onError` means that no more will come. */
export async function openHid(
  path: string,
  onReport: (report: Uint8Array) => void,
  onError: (error: Error) => void,
): Promise<HidHandle> {
  const device = await (await nodeHid()).HIDAsync.open(path);
  device.on('data', onReport);
  device.on('error', onError);
  return {
    write: (bytes) => finishBeforeQuit(device.write(bytes as number[])),
    close() {
      device.off('data', onReport);
      setTimeout(() => void device.close().catch(onError), READING_ENDS);
    },
  };
}
