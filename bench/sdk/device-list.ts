import type { UsbDescription } from '../controllers/identity.ts';
import { usbDevices, usbEvents } from '../controllers/ports.ts';
import { createLibrary, type Callback, type Library } from './exported.ts';

/** The ids that Windows has for classes of device interfaces. */
const USB_CLASS = 'a5dcbf10-6530-11d2-901f-00c04fb951ed';
const SOUND_CLASS = '6994ad04-93ef-11d0-a3cc-00a0c9223196';
const SUCCESS = 0;
const TOO_SMALL = 26;
const INVALID_DATA = 31;
/** A callback gets the handle of the notification that has called it. There is only one. */
const NOTIFICATION_HANDLE = 1;
const [ARRIVED, REMOVED] = [0, 1];

/** A filter selects a class of interfaces for notifications. It begins with its own length. */
const FILTER_LENGTH = 416;
const CLASS_ID_AT = 16;
const CLASS_ID_LENGTH = 16;
/** Where the data of a notification has the path of the device. */
const PATH_AT = 24;

/** Returns an id as four hexadecimal digits, such as 00FF. */
const hexId = (id: number): string => id.toString(16).padStart(4, '0').toUpperCase();

/** The path of a USB device. As none has a serial number, Windows makes up what follows the ids. */
const usbPathOf = ({ vendorId, productId, address }: UsbDescription): string =>
  `\\\\?\\USB#VID_${hexId(vendorId)}&PID_${hexId(productId)}#5&2b0c51f4&0&${address}#{${USB_CLASS}}`;

/** The paths of a headset: for playing and for recording. They only differ in the number of the interface. */
const soundPathsOf = ({ vendorId, productId, address }: UsbDescription): string[] =>
  [0, 2].map((interfaceNumber) => {
    const ids = `vid_${hexId(vendorId)}&pid_${hexId(productId)}&mi_0${interfaceNumber}`;
    return `\\\\?\\usb#${ids}#6&1c3d5e7${address}&0&000${interfaceNumber}#{${SOUND_CLASS}}\\global`;
  });

/** Converts the bytes of a GUID into text. Its first three parts are stored with the low byte first. */
function guidFrom(bytes: Uint8Array): string {
  // A copy, as `reverse` changes the bytes.
  const guid = Buffer.from(bytes);
  const firstParts = [guid.subarray(0, 4), guid.subarray(4, 6), guid.subarray(6, 8)];
  const parts = [...firstParts.map((part) => part.reverse()), guid.subarray(8, 10), guid.subarray(10)];
  return parts.map((part) => part.toString('hex')).join('-');
}

/** Encodes device paths as Windows returns them: a zero character ends each path, and another one the list. */
const encodeList = (paths: readonly string[]): Buffer =>
  Buffer.from([...paths, ''].map((path) => `${path}\0`).join(''), 'utf16le');

/** By the id of a Windows device class, a function that lists the device paths of its simulated interfaces. */
type PathListers = Readonly<Record<string, () => string[]>>;

const usbAndSoundListers: PathListers = {
  [USB_CLASS]: () => usbDevices().map(usbPathOf),
  [SOUND_CLASS]: () =>
    usbDevices()
      .filter(({ isHeadset }) => isHeadset)
      .flatMap(soundPathsOf),
};

/** The system's library that lists devices, and reports changes. `otherClasses` adds classes to USB and sound. */
export function deviceListLibrary(
  findCallback: (address: number) => Callback | undefined,
  otherClasses: PathListers = {},
): Required<Library> {
  const listersByClass: PathListers = { ...usbAndSoundListers, ...otherClasses };
  const encodedPathsOf = (classId: Uint8Array): Buffer => {
    const listPaths = listersByClass[guidFrom(classId)];
    return encodeList(listPaths?.() ?? []);
  };
  return createLibrary({
    /** Returns the length of a class's list, in characters of two bytes. */
    CM_Get_Device_Interface_List_SizeW: [
      'nghu',
      (lengthBuffer: Uint8Array, classId: Uint8Array) => {
        const length = encodedPathsOf(classId).length / 2;
        Buffer.from(lengthBuffer.buffer, lengthBuffer.byteOffset).writeUInt32LE(length);
        return SUCCESS;
      },
    ],
    /** Copies a class's list into a buffer with room for `maxLength` characters. */
    CM_Get_Device_Interface_ListW: [
      'ghpuu',
      (classId: Uint8Array, _device: number, buffer: Uint8Array, maxLength: number) => {
        const paths = encodedPathsOf(classId);
        if (paths.length / 2 > maxLength) return TOO_SMALL;
        buffer.set(paths);
        return SUCCESS;
      },
    ],
    /** Calls the program back whenever a USB device connects or disconnects. */
    CM_Register_Notification: [
      'phhp',
      (filter: Uint8Array, context: number, callbackAddress: number) => {
        const notify = (action: number, data: Uint8Array): void =>
          findCallback(callbackAddress)?.(NOTIFICATION_HANDLE, context, action, data, data.length);
        return registerNotification(filter, notify);
      },
    ],
  });
}

/** Calls `notify` whenever a USB device has connected or disconnected. Refuses filters for other classes. */
function registerNotification(
  filter: Uint8Array,
  notify: (action: number, data: Uint8Array) => void,
): number {
  const hasRightLength =
    filter.length === FILTER_LENGTH && Buffer.from(filter).readUInt32LE() === FILTER_LENGTH;
  const classId = guidFrom(filter.subarray(CLASS_ID_AT, CLASS_ID_AT + CLASS_ID_LENGTH));
  if (!hasRightLength || classId !== USB_CLASS) return INVALID_DATA;
  const dataOf = (device: UsbDescription): Buffer =>
    Buffer.concat([Buffer.alloc(PATH_AT), encodeList([usbPathOf(device)])]);
  usbEvents.on('connect', (device) => notify(ARRIVED, dataOf(device)));
  usbEvents.on('disconnect', (device) => notify(REMOVED, dataOf(device)));
  return SUCCESS;
}
