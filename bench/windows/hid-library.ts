import { createServer, type Socket } from 'node:net';
import type { Device } from 'node-hid';
import { sleep } from '#common/times.ts';
import type { Connection, ReportListener } from '../controllers/connection.ts';
import { connectionByHidPath } from '../controllers/ports.ts';
import type { LibraryTable } from '../libraries.ts';
import { createLibrary, type Library } from '../sdk/exported.ts';
import { deviceNodeLibrary, listedInterfaces, keyboard } from './device-nodes.ts';

/** The system's function `CreateFileW`: opens a file, a device or a pipe, and returns its handle. */
export type OpenFile = (path: string, ...otherArguments: number[]) => number;

/** The class of HID interfaces (`HID_INTERFACE_CLASS`), in the bytes of Windows. */
const HID_CLASS_BYTES = Buffer.from('b2551e4d6ff1cf1188cb001111000030', 'hex');
const REPORT_LENGTH = 64;
/** In ms. */
const KEYBOARD_NAME_DELAY = 1500;
/** The shortest time between two identical input reports, in ms. Wine couldn't keep up with more of them. */
const REPEAT_INTERVAL = 20;
/** The functions return whether they have succeeded, a status, or a handle. */
const TRUE = 1;
const FALSE = 0;
const CAPS_SUCCESS = 0x110000;
const INVALID_HANDLE = -1;

/** Where the buffer of HidD_GetAttributes has the device's ids and its release number. */
const ATTRIBUTES_AT = 4;

/** The devices that are open, by their handles. The system can use the number of a closed handle again. */
const openedDevices = new Map<number, Device>();

/** Writes 16-bit numbers into the caller's buffer. Always succeeds. */
function writeNumbers(buffer: Uint8Array, offset: number, ...values: number[]): number {
  const view = new DataView(buffer.buffer, buffer.byteOffset);
  values.forEach((value, index) => view.setUint16(offset + 2 * index, value, true));
  return TRUE;
}

/** Copies a name into the caller's buffer. Windows asks the device itself for it, which must still be connected. */
function copyName(handle: number, name: 'product' | 'manufacturer', buffer: Uint8Array): number {
  const device = openedDevices.get(handle)!;
  const isConnected = listedInterfaces().includes(device);
  const text = device[name];
  if (!isConnected || !text) return FALSE;
  const encodedText = Buffer.from(`${text}\0`, 'utf16le');
  buffer.set(encodedText.subarray(0, buffer.length));
  return TRUE;
}

/** Creates a listener that writes a controller's reports into a pipe. It leaves out most repeated ones. */
function reportWriter(pipe: Socket): ReportListener {
  let lastReport: Buffer | undefined;
  let sentAt = 0;
  return {
    onReport(report) {
      const now = performance.now();
      // As long as the input report doesn't change, it's the same buffer.
      const isRepeatedTooSoon = report === lastReport && now - sentAt < REPEAT_INTERVAL;
      if (isRepeatedTooSoon) return;
      lastReport = report;
      sentAt = now;
      pipe.write(report);
    },
    // Ending the pipe still delivers the reports that were written before.
    onDisconnect: () => void pipe.end(),
  };
}

/** Passes reports between a controller and the program, which has opened this pipe instead of the device. */
function passReports(pipe: Socket, connection: Connection): void {
  const listener = reportWriter(pipe);
  // A pipe can deliver several reports at once, or only a part of one.
  let unhandledBytes = Buffer.alloc(0);
  pipe.on('data', (bytes) => {
    unhandledBytes = Buffer.concat([unhandledBytes, bytes]);
    while (unhandledBytes.length >= REPORT_LENGTH) {
      const report = unhandledBytes.subarray(0, REPORT_LENGTH);
      unhandledBytes = unhandledBytes.subarray(REPORT_LENGTH);
      connection.write(report).catch(() => pipe.destroy());
    }
  });
  // An error also closes the pipe, so only "close" needs to be handled.
  pipe.on('error', () => undefined);
  pipe.on('close', () => connection.removeListener(listener));
  connection.addListener(listener);
}

/** Makes the name of each pipe unique. */
let pipeCount = 0;

/** Opens a pipe that stands in for a controller, and returns its handle. `otherArguments` are those after the path. */
function openPipe(connection: Connection | undefined, openFile: OpenFile, otherArguments: number[]): number {
  if (!connection || connection.controller.faults.failOpen) return INVALID_HANDLE;
  const path = `\\\\.\\pipe\\velkora-${process.pid}-${++pipeCount}`;
  const server = createServer((pipe) => {
    passReports(pipe, connection);
    // The pipe is only opened once.
    server.close();
  });
  // The pipe exists as soon as `listen` returns.
  server.listen(path);
  return openFile(path, ...otherArguments);
}

const returnFalse = (): number => FALSE;
const returnTrue = (): number => TRUE;

/** Simulates the system's library for HID devices. In addition, it has `OpenDevice`. */
export const hidLibrary = (openFile: OpenFile): Library =>
  createLibrary({
    /** Replaces `CreateFileW`. With the access 0, `node-hid` only asks for properties, so any handle will do. */
    OpenDevice: [
      'tuuhuuh',
      (path: string, access: number, ...otherArguments: number[]) => {
        const device = listedInterfaces().find((candidate) => candidate.path === path);
        if (!device) return openFile(path, access, ...otherArguments);
        const handle = access
          ? openPipe(connectionByHidPath(path), openFile, [access, ...otherArguments])
          : openFile('NUL', access, ...otherArguments);
        openedDevices.set(handle, device);
        return handle;
      },
    ],
    HidD_GetHidGuid: ['g', (id: Uint8Array) => (id.set(HID_CLASS_BYTES), TRUE)],
    HidD_GetAttributes: [
      'ha',
      (handle: number, buffer: Uint8Array) => {
        const { vendorId, productId, release } = openedDevices.get(handle)!;
        return writeNumbers(buffer, ATTRIBUTES_AT, vendorId, productId, release);
      },
    ],
    /** Only `HidP_GetCaps` reads the returned data. On the bench, they are the handle of the device. */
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
        return copyName(handle, 'product', buffer);
      },
    ],
    HidD_GetManufacturerString: [
      'hzu',
      (handle: number, buffer: Uint8Array) => copyName(handle, 'manufacturer', buffer),
    ],
    HidD_GetSerialNumberString: ['hzu', returnFalse],
    HidD_GetIndexedString: ['huzu', returnFalse],
    HidD_SetNumInputBuffers: ['hu', returnTrue],
    HidD_SetFeature: ['hzu', returnFalse],
    HidD_GetFeature: ['hzu', returnFalse],
    HidD_SetOutputReport: ['hzu', returnFalse],
    HidD_GetInputReport: ['hzu', returnFalse],
  });

/** Replace the libraries of Windows. `openFile` is only needed to call their functions, not to list them. */
export const allSystemLibraries = (openFile: OpenFile = () => INVALID_HANDLE): LibraryTable => ({
  cfgmgr32: deviceNodeLibrary,
  hid: () => hidLibrary(openFile),
});
