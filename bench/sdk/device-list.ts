import type { UsbDescription } from '../controllers/identity.ts';
import { usbDevices, usbEvents } from '../controllers/ports.ts';
import { createLibrary, type Callback, type Library } from './exported.ts';

const USB_INTERFACE = 'a5dcbf10-6530-11d2-901f-00c04fb951ed';
const SOUND_INTERFACE = '6994ad04-93ef-11d0-a3cc-00a0c9223196';
const SUCCESS = 0;
const INVALID_DATA = 31;
const TOO_SMALL = 26;
/** What a notification reports. */
const [ARRIVED, REMOVED] = [0, 1];

/** The length of a notification filter in a 32-bit program, and the position of the interface class in it. */
const FILTER_LENGTH = 416;
const CLASS_AT = 16;
/** The position of the interface's path in the data of a notification. */
const PATH_AT = 24;

const hexId = (id: number): string => id.toString(16).padStart(4, '0').toUpperCase();

/** The path of a USB device's interface. Its end is made up by the system, as no device has a serial number. */
const pathOf = ({ vendorId, productId, address }: UsbDescription): string =>
  `\\\\?\\USB#VID_${hexId(vendorId)}&PID_${hexId(productId)}#5&2b0c51f4&0&${address}#{${USB_INTERFACE}}`;

/** The paths of a headset's two sound interfaces: one plays, and one records. */
const soundPathsOf = ({ vendorId, productId, address }: UsbDescription): string[] =>
  [0, 2].map((part) => {
    const ids = `vid_${hexId(vendorId)}&pid_${hexId(productId)}&mi_0${part}`;
    return `\\\\?\\usb#${ids}#6&1c3d5e7${address}&0&000${part}#{${SOUND_INTERFACE}}\\global`;
  });

/** Converts the 16 bytes of a class id into text. Its first three parts are stored in little-endian order. */
export const classIdFrom = (bytes: Uint8Array): string =>
  Buffer.from(bytes)
    .toString('hex')
    .replace(/^(..)(..)(..)(..)(..)(..)(..)(..)(....)/, '$4$3$2$1-$6$5-$8$7-$9-');

/** A list of paths in the system's format: it ends with an empty text. */
const encodeList = (paths: readonly string[]): Buffer =>
  Buffer.from([...paths, ''].map((path) => `${path}\0`).join(''), 'utf16le');

/**
 * Simulates the system's library that lists devices, and reports when they connect or disconnect. `pathsByClass` has the
 * interfaces of further classes, by the ids of the classes.
 */
export function deviceList(
  findCallback: (address: number) => Callback | undefined,
  pathsByClass: Readonly<Record<string, () => string[]>> = {},
): Required<Library> {
  const classes: typeof pathsByClass = {
    [USB_INTERFACE]: () => usbDevices().map(pathOf),
    [SOUND_INTERFACE]: () => usbDevices().flatMap((device) => (device.isHeadset ? soundPathsOf(device) : [])),
    ...pathsByClass,
  };
  const encodedPaths = (id: Uint8Array): Buffer => encodeList(classes[classIdFrom(id)]?.() ?? []);
  return createLibrary({
    CM_Get_Device_Interface_List_SizeW: [
      'nghu',
      (length: Uint8Array, id: Uint8Array) => {
        Buffer.from(length.buffer, length.byteOffset).writeUInt32LE(encodedPaths(id).length / 2);
        return SUCCESS;
      },
    ],
    CM_Get_Device_Interface_ListW: [
      'ghpuu',
      (id: Uint8Array, _device: number, buffer: Uint8Array, length: number) => {
        const paths = encodedPaths(id);
        if (paths.length > 2 * length) return TOO_SMALL;
        buffer.set(paths);
        return SUCCESS;
      },
    ],
    CM_Register_Notification: [
      'phhp',
      (filter: Uint8Array, context: number, address: number) => {
        const classId = classIdFrom(filter.subarray(CLASS_AT, CLASS_AT + 16));
        const hasLength = filter.length === FILTER_LENGTH && filter[0] === (FILTER_LENGTH & 255);
        if (!hasLength || classId !== USB_INTERFACE) return INVALID_DATA;
        const notify = (action: number) => (device: UsbDescription) => {
          const data = Buffer.concat([Buffer.alloc(PATH_AT), encodeList([pathOf(device)])]);
          findCallback(address)?.(1, context, action, data, data.length);
        };
        usbEvents.on('connect', notify(ARRIVED)).on('disconnect', notify(REMOVED));
        return SUCCESS;
      },
    ],
  });
}
