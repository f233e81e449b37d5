import type { Device, HIDAsync } from 'node-hid';
import { sleep } from '#common/times.ts';
import { finishBeforeQuit } from '../support/before-quit.ts';
import { log } from '../support/log.ts';

/** Loads the package on first use, so that the rest of the program works if its binary is missing. */
const importNodeHid = () => import('node-hid');

/** A connected HID interface. A controller can have several. */
export type HidDevice = Pick<Device, keyof Device> & { path: string };

export interface HidHandle {
  /** Rejects when the controller can't be reached. */
  write(bytes: readonly number[]): Promise<unknown>;
  /** Stops all callbacks at once. The device can be opened again without waiting. */
  close(): void;
}

/** All HID interfaces of the given vendors, in the vendors' order. */
export async function listHidDevices(vendorIds: readonly number[]): Promise<HidDevice[]> {
  const { devicesAsync } = await importNodeHid();
  const present: Device[] = [];
  // Only these vendors: the package asks each device for its names, and some keyboards take seconds to answer.
  for (const vendorId of vendorIds) present.push(...(await devicesAsync(vendorId, 0)));
  return present.filter((device): device is HidDevice => !!device.path);
}

const open = async (path: string): Promise<HIDAsync> => (await importNodeHid()).HIDAsync.open(path);

/**
 * Devices whose last write has timed out in the package. Windows may still carry that write out, from memory that
 * closing the device would free.
 */
const slowDevices = new WeakSet<HIDAsync>();
const isTimeout = (error: unknown): boolean => String(error).includes('WaitForSingleObject');
/** In milliseconds. After this time, even a busy controller has received a write that timed out. */
const LONGEST_WRITE = 10_000;

async function write(device: HIDAsync, bytes: readonly number[]): Promise<void> {
  try {
    await finishBeforeQuit(device.write(bytes as number[]));
    slowDevices.delete(device);
  } catch (error) {
    if (isTimeout(error)) slowDevices.add(device);
    throw error;
  }
}

/** Closes the device. A slow one is closed later, and the caller doesn't wait for that. */
async function close(device: HIDAsync): Promise<void> {
  if (!slowDevices.has(device)) return device.close();
  void sleep(LONGEST_WRITE)
    .then(() => device.close())
    .catch((error) => log.warn('not closed', error));
}

/** Opens the device for a single write. For controllers without an open handle. */
export async function sendOnce(path: string, bytes: readonly number[]): Promise<void> {
  const device = await open(path);
  await write(device, bytes).finally(() => close(device));
}

/** In milliseconds. The package's reading thread ends within this time after its last read. */
const THREAD_END = 100;

/**
 * Closes the device after its reading thread has ended. Until then, Windows writes to memory that the package frees
 * when it closes the device.
 */
async function stopAndClose(device: HIDAsync): Promise<void> {
  device.pause();
  // The package carries out one call after the other, so this one returns when reading has stopped.
  await device.getDeviceInfo().catch(() => undefined);
  await sleep(THREAD_END);
  await close(device);
}

/** Opens a device for reading and writing. After `onError`, no more reports come. */
export async function openHid(
  path: string,
  onReport: (report: Uint8Array) => void,
  onError: (error: Error) => void,
): Promise<HidHandle> {
  const device = await open(path);
  device.on('data', onReport);
  device.on('error', onError);
  // The device has disconnected, so no write is pending any more.
  device.on('error', () => void slowDevices.delete(device));
  return {
    write: (bytes) => write(device, bytes),
    close() {
      device.off('data', onReport);
      device.off('error', onError);
      // If the program ends before, the package closes the device itself, in the same order.
      stopAndClose(device).catch((error) => log.warn('not closed', path, error));
    },
  };
}
