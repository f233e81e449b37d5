import type { Device, HIDAsync } from 'node-hid';
import { sleep } from '#common/times.ts';
import { finishBeforeQuit } from '../support/before-quit.ts';
import { log } from '../support/log.ts';

/** Loads `node-hid` when it's first needed, so that the rest of the program works if its binary is missing. */
const importNodeHid = () => import('node-hid');

/**
 * A connected HID interface. A controller can have several. `Pick` turns the package's interface into a type that can
 * be assigned to `DeviceRecord['device']`, which allows any further members.
 */
export type HidDevice = Pick<Device, keyof Device> & { path: string };

export interface HidHandle {
  /** Sends a report. Rejects if the controller can't be reached. */
  write(bytes: readonly number[]): Promise<unknown>;
  /** Closes the device, and stops all callbacks at once. The device can be opened again without waiting. */
  close(): void;
}

/** Makes `node-hid` list all products of a vendor. */
const ANY_PRODUCT = 0;

/** All connected HID interfaces of these vendors, in the vendors' order. */
export async function listHidDevices(vendorIds: readonly number[]): Promise<HidDevice[]> {
  const { devicesAsync } = await importNodeHid();
  const devices: Device[] = [];
  // Other vendors are left out: `node-hid` asks each device for its names, and some keyboards take seconds to answer.
  for (const vendorId of vendorIds) devices.push(...(await devicesAsync(vendorId, ANY_PRODUCT)));
  return devices.filter((device): device is HidDevice => !!device.path);
}

async function open(path: string): Promise<HIDAsync> {
  const { HIDAsync } = await importNodeHid();
  return HIDAsync.open(path);
}

/**
 * Devices whose last write has timed out. Windows may still carry that write out, and reads the bytes from memory that
 * is freed when the device is closed. So these devices are closed later.
 */
const devicesWithUnfinishedWrite = new WeakSet<HIDAsync>();
/** True if a write has failed only because it took too long. The error message then names this function of Windows. */
const isTimeout = (error: unknown): boolean => String(error).includes('WaitForSingleObject');
/** After this time, even a busy controller has received a write that timed out. In milliseconds. */
const LONGEST_WRITE = 10_000;

/** Sends a report to the device. */
async function write(device: HIDAsync, bytes: readonly number[]): Promise<void> {
  try {
    // `node-hid` doesn't change the bytes, though its types would allow that.
    const writing = device.write(bytes as number[]);
    await finishBeforeQuit(writing);
    // The device receives writes in their order, so an earlier one that timed out has ended, too.
    devicesWithUnfinishedWrite.delete(device);
  } catch (error) {
    // After a timeout, Windows may still carry out the write, so `close` has to wait for it.
    if (isTimeout(error)) devicesWithUnfinishedWrite.add(device);
    throw error;
  }
}

/** Closes the device. If a write may be unfinished, that happens 10 s later, and this function doesn't wait for it. */
async function close(device: HIDAsync): Promise<void> {
  if (!devicesWithUnfinishedWrite.has(device)) return device.close();
  void sleep(LONGEST_WRITE)
    .then(() => device.close())
    .catch((error) => log.warn('not closed', error));
}

/** Opens a device, sends it a single report, and closes it. For controllers that have no open handle. */
export async function sendOnce(path: string, bytes: readonly number[]): Promise<void> {
  const device = await open(path);
  await write(device, bytes).finally(() => close(device));
}

/** How long the thread in which `node-hid` reads a device can take to end after its last read, in milliseconds. */
const READING_THREAD_END = 100;

/**
 * Closes a device that is being read, once its reading thread has ended. Until then, Windows writes to memory that is
 * freed when the device is closed.
 */
async function stopReadingAndClose(device: HIDAsync): Promise<void> {
  device.pause();
  // `node-hid` carries out one call after the other, so this one returns when reading has stopped.
  await device.getDeviceInfo().catch(() => undefined);
  await sleep(READING_THREAD_END);
  await close(device);
}

/**
 * Opens a device for reading and writing. `onError` is called when the device can't be read any more, such as after its
 * disconnection. After that, no more reports arrive.
 */
export async function openHid(
  path: string,
  onReport: (report: Uint8Array) => void,
  onError: (error: Error) => void,
): Promise<HidHandle> {
  const device = await open(path);
  // A disconnection also ends all writes.
  const forgetUnfinishedWrite = (): void => void devicesWithUnfinishedWrite.delete(device);
  device.on('data', onReport);
  device.on('error', onError);
  // `close` doesn't remove this listener: without any, Node would throw later errors.
  device.on('error', forgetUnfinishedWrite);
  return {
    write: (bytes) => write(device, bytes),
    close() {
      device.off('data', onReport);
      device.off('error', onError);
      // If the program quits before the device is closed, `node-hid` itself stops reading and closes it.
      stopReadingAndClose(device).catch((error) => log.warn('not closed', path, error));
    },
  };
}
