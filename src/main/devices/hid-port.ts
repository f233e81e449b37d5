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

/** Those whose last write the package has given up. Windows has not, and it uses memory that closing frees. */
const slowDevices = new WeakSet<HIDAsync>();
const isGivenUp = (error: unknown): boolean => String(error).includes('WaitForSingleObject');
/** In milliseconds. By then, a busy controller has taken it. */
const WRITE_ENDS = 10_000;

async function write(device: HIDAsync, bytes: readonly number[]): Promise<void> {
  try {
    await finishBeforeQuit(device.write(bytes as number[]));
    slowDevices.delete(device);
  } catch (error) {
    if (isGivenUp(error)) slowDevices.add(device);
    throw error;
  }
}

/** Nobody waits for a slow one. */
async function close(device: HIDAsync): Promise<void> {
  if (!slowDevices.has(device)) return device.close();
  void sleep(WRITE_ENDS)
    .then(() => device.close())
    .catch((error) => log.warn('not closed', error));
}

/** On a handle of its own, for a controller that nobody holds. */
export async function sendOnce(path: string, bytes: readonly number[]): Promise<void> {
  const device = await open(path);
  await write(device, bytes).finally(() => close(device));
}

/** In milliseconds. Longer than the package's thread for reading takes to end once it has read for the last time. */
const THREAD_ENDS = 100;

/** Windows reads on until that thread has ended. Closed before, the package frees memory to which Windows still writes. */
async function stopAndClose(device: HIDAsync): Promise<void> {
  device.pause();
  // Whatever is asked of a device waits for what was asked before.
  await device.getDeviceInfo().catch(() => undefined);
  await sleep(THREAD_ENDS);
  await close(device);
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
  // It has gone, and every write with it.
  device.on('error', () => void slowDevices.delete(device));
  return {
    write: (bytes) => write(device, bytes),
    close() {
      device.off('data', onReport);
      device.off('error', onError);
      // The program can end before that: the package then closes it by itself, in the same order.
      stopAndClose(device).catch((error) => log.warn('not closed', path, error));
    },
  };
}
