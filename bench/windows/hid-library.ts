import { createServer, type Socket } from 'node:net';
import type { Device } from 'node-hid';
import { sleep } from '#common/times.ts';
import type { Connection } from '../controllers/connection.ts';
import { connectionAt } from '../controllers/ports.ts';
import type { libraries } from '../libraries.ts';
import { libraryOf, type Library } from '../sdk/exported.ts';
import { hidDevices, keyboard, wholeDeviceList } from './device-nodes.ts';

/** Opens a file of Windows with what its function takes, and gives the handle. */
export type OpenFile = (path: string, ...others: number[]) => number;

const HID = Buffer.from('b2551e4d6ff1cf1188cb001111000030', 'hex');
const REPORT = 64;
const NAMING = 1500;
/** In milliseconds. Each report takes Wine so long that one without news must not come more often. */
const BETWEEN_SAME = 20;
const YES = 1;
const NO = 0;
const HAS_CAPS = 0x110000;
const INVALID = -1;

/** Who is behind a handle. Numbers of closed ones come again, for others. */
const opened = new Map<number, Device>();

function put(into: Uint8Array, at: number, ...values: number[]): number {
  const view = new DataView(into.buffer, into.byteOffset);
  values.forEach((value, index) => view.setUint16(at + 2 * index, value, true));
  return YES;
}

/** The device itself is asked, and can't answer once it was pulled out. */
function giveText(handle: number, name: 'product' | 'manufacturer', into: Uint8Array): number {
  const device = opened.get(handle)!;
  const text = hidDevices().includes(device) && device[name];
  if (text) into.set(Buffer.from(`${text}\0`, 'utf16le').subarray(0, into.length));
  return text ? YES : NO;
}

/** Reports go through a pipe, which is read and written as a device is. */
function serve(pipe: Socket, connection: Connection): void {
  let last: Buffer | undefined;
  let sentAt = 0;
  const report = (bytes: Buffer): void => {
    const now = performance.now();
    if (bytes === last && now - sentAt < BETWEEN_SAME) return;
    [last, sentAt] = [bytes, now];
    pipe.write(bytes);
  };
  // What came before still arrives.
  const reader = { report, lost: () => void pipe.end() };
  let arrived = Buffer.alloc(0);
  pipe.on('data', (bytes) => {
    arrived = Buffer.concat([arrived, bytes]);
    for (; arrived.length >= REPORT; arrived = arrived.subarray(REPORT))
      connection.write(arrived.subarray(0, REPORT)).catch(() => pipe.destroy());
  });
  pipe.on('error', () => undefined);
  pipe.on('close', () => connection.removeReader(reader));
  connection.addReader(reader);
}

let pipes = 0;

function openPipe(connection: Connection | undefined, openFile: OpenFile, others: number[]): number {
  if (!connection || connection.controller.faults.failOpen) return INVALID;
  const path = `\\\\.\\pipe\\velkora-${process.pid}-${++pipes}`;
  const server = createServer((pipe) => {
    serve(pipe, connection);
    server.close();
  }).listen(path);
  return openFile(path, ...others);
}

const no = (): number => NO;
const yes = (): number => YES;

/** Stands in for the system's library for HID devices, and for how they are opened. */
export const hidLibrary = (openFile: OpenFile): Library =>
  libraryOf({
    /** Without a wish to read or write it, a device is only asked about. */
    OpenDevice: [
      'tuuhuuh',
      (path: string, access: number, ...others: number[]) => {
        const device = hidDevices().find((one) => one.path === path);
        if (!device) return openFile(path, access, ...others);
        const handle = access
          ? openPipe(connectionAt(path), openFile, [access, ...others])
          : openFile('NUL', access, ...others);
        opened.set(handle, device);
        return handle;
      },
    ],
    HidD_GetHidGuid: ['g', (id: Uint8Array) => (id.set(HID), YES)],
    HidD_GetAttributes: [
      'ha',
      (handle: number, into: Uint8Array) => {
        const { vendorId, productId, release } = opened.get(handle)!;
        return put(into, 4, vendorId, productId, release);
      },
    ],
    HidD_GetPreparsedData: [
      'hn',
      (handle: number, into: Uint8Array) => put(into, 0, handle & 0xffff, handle >> 16),
    ],
    HidD_FreePreparsedData: ['h', yes],
    HidP_GetCaps: [
      'hc',
      (handle: number, into: Uint8Array) => {
        const { usage = 0, usagePage = 0 } = opened.get(handle)!;
        put(into, 0, usage, usagePage, REPORT, REPORT);
        return HAS_CAPS;
      },
    ],
    HidD_GetProductString: [
      'hzu',
      async (handle: number, into: Uint8Array) => {
        if (opened.get(handle) === keyboard) await sleep(NAMING);
        return giveText(handle, 'product', into);
      },
    ],
    HidD_GetManufacturerString: [
      'hzu',
      (handle: number, into: Uint8Array) => giveText(handle, 'manufacturer', into),
    ],
    HidD_GetSerialNumberString: ['hzu', no],
    HidD_GetIndexedString: ['huzu', no],
    HidD_SetNumInputBuffers: ['hu', yes],
    HidD_SetFeature: ['hzu', no],
    HidD_GetFeature: ['hzu', no],
    HidD_SetOutputReport: ['hzu', no],
    HidD_GetInputReport: ['hzu', no],
  });

/** Those that Windows has itself, in place of the ones that would know no controllers. */
export const allSystemLibraries = (openFile: OpenFile = () => INVALID): typeof libraries => ({
  cfgmgr32: wholeDeviceList,
  hid: () => hidLibrary(openFile),
});
