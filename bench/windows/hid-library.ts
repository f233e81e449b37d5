import { createServer, type Socket } from 'node:net';
import type { Device } from 'node-hid';
import { sleep } from '#common/times.ts';
import type { Connection } from '../controllers/connection.ts';
import { connectionAt } from '../controllers/ports.ts';
import type { libraries } from '../libraries.ts';
import { createLibrary, type Library } from '../sdk/exported.ts';
import { deviceNodeLibrary, hidDevices, keyboard } from './device-nodes.ts';

/** Opens a file as the system's `CreateFileW` does, and returns its handle. */
export type OpenFile = (path: string, ...otherArguments: number[]) => number;

const HID_INTERFACE_CLASS = Buffer.from('b2551e4d6ff1cf1188cb001111000030', 'hex');
const REPORT_LENGTH = 64;
/** How long the keyboard takes to return its name, in ms. */
const KEYBOARD_NAME_DELAY = 1500;
/**
 * Identical input reports are at least this far apart, in ms. Wine needs so long for each report that it couldn't keep
 * up with more.
 */
const REPEAT_INTERVAL = 20;
const TRUE = 1;
const FALSE = 0;
const CAPS_SUCCESS = 0x110000;
const INVALID_HANDLE = -1;

/** The device that each handle was opened for. The system reuses the numbers of closed handles. */
const openedDevices = new Map<number, Device>();

function writeNumbers(buffer: Uint8Array, offset: number, ...values: number[]): number {
  const view = new DataView(buffer.buffer, buffer.byteOffset);
  values.forEach((value, index) => view.setUint16(offset + 2 * index, value, true));
  return TRUE;
}

/** Copies a text that only the device itself knows. Fails if it has been unplugged. */
function copyText(handle: number, name: 'product' | 'manufacturer', buffer: Uint8Array): number {
  const device = openedDevices.get(handle)!;
  const text = hidDevices().includes(device) && device[name];
  if (text) buffer.set(Buffer.from(`${text}\0`, 'utf16le').subarray(0, buffer.length));
  return text ? TRUE : FALSE;
}

/** Passes reports between a controller and a pipe. The program reads and writes the pipe as it would the device. */
function passReports(pipe: Socket, connection: Connection): void {
  let lastReport: Buffer | undefined;
  let sentAt = 0;
  const onReport = (bytes: Buffer): void => {
    const now = performance.now();
    if (bytes === lastReport && now - sentAt < REPEAT_INTERVAL) return;
    [lastReport, sentAt] = [bytes, now];
    pipe.write(bytes);
  };
  // Ending the pipe still delivers the reports that were written before.
  const listener = { onReport, onDisconnect: () => void pipe.end() };
  let received = Buffer.alloc(0);
  pipe.on('data', (bytes) => {
    received = Buffer.concat([received, bytes]);
    for (; received.length >= REPORT_LENGTH; received = received.subarray(REPORT_LENGTH))
      connection.write(received.subarray(0, REPORT_LENGTH)).catch(() => pipe.destroy());
  });
  pipe.on('error', () => undefined);
  pipe.on('close', () => connection.removeListener(listener));
  connection.addListener(listener);
}

let pipeCount = 0;

function openPipe(connection: Connection | undefined, openFile: OpenFile, otherArguments: number[]): number {
  if (!connection || connection.controller.faults.failOpen) return INVALID_HANDLE;
  const path = `\\\\.\\pipe\\velkora-${process.pid}-${++pipeCount}`;
  const server = createServer((pipe) => {
    passReports(pipe, connection);
    server.close();
  }).listen(path);
  return openFile(path, ...otherArguments);
}

const returnFalse = (): number => FALSE;
const returnTrue = (): number => TRUE;

/** Simulates the system's library for HID devices, and the function that opens them. */
export const hidLibrary = (openFile: OpenFile): Library =>
  createLibrary({
    /** Replaces `CreateFileW`. Without read or write access, a device is only opened to ask for its properties. */
    OpenDevice: [
      'tuuhuuh',
      (path: string, access: number, ...otherArguments: number[]) => {
        const device = hidDevices().find((candidate) => candidate.path === path);
        if (!device) return openFile(path, access, ...otherArguments);
        const handle = access
          ? openPipe(connectionAt(path), openFile, [access, ...otherArguments])
          : openFile('NUL', access, ...otherArguments);
        openedDevices.set(handle, device);
        return handle;
      },
    ],
    HidD_GetHidGuid: ['g', (id: Uint8Array) => (id.set(HID_INTERFACE_CLASS), TRUE)],
    HidD_GetAttributes: [
      'ha',
      (handle: number, buffer: Uint8Array) => {
        const { vendorId, productId, release } = openedDevices.get(handle)!;
        return writeNumbers(buffer, 4, vendorId, productId, release);
      },
    ],
    HidD_GetPreparsedData: [
      'hn',
      (handle: number, buffer: Uint8Array) => writeNumbers(buffer, 0, handle & 0xffff, handle >> 16),
    ],
    HidD_FreePreparsedData: ['h', returnTrue],
    HidP_GetCaps: [
      'hc',
      (handle: number, buffer: Uint8Array) => {
        const { usage = 0, usagePage = 0 } = openedDevices.get(handle)!;
        writeNumbers(buffer, 0, usage, usagePage, REPORT_LENGTH, REPORT_LENGTH);
        return CAPS_SUCCESS;
      },
    ],
    HidD_GetProductString: [
      'hzu',
      async (handle: number, buffer: Uint8Array) => {
        if (openedDevices.get(handle) === keyboard) await sleep(KEYBOARD_NAME_DELAY);
        return copyText(handle, 'product', buffer);
      },
    ],
    HidD_GetManufacturerString: [
      'hzu',
      (handle: number, buffer: Uint8Array) => copyText(handle, 'manufacturer', buffer),
    ],
    HidD_GetSerialNumberString: ['hzu', returnFalse],
    HidD_GetIndexedString: ['huzu', returnFalse],
    HidD_SetNumInputBuffers: ['hu', returnTrue],
    HidD_SetFeature: ['hzu', returnFalse],
    HidD_GetFeature: ['hzu', returnFalse],
    HidD_SetOutputReport: ['hzu', returnFalse],
    HidD_GetInputReport: ['hzu', returnFalse],
  });

/**
 * The libraries that are part of Windows. On Windows, they replace those of the system, which would find no simulated
 * controllers.
 */
export const allSystemLibraries = (openFile: OpenFile = () => INVALID_HANDLE): typeof libraries => ({
  cfgmgr32: deviceNodeLibrary,
  hid: () => hidLibrary(openFile),
});
