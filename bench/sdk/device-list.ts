import type { UsbDescription } from '../controllers/identity.ts';
import { usbDevices, usbEvents } from '../controllers/ports.ts';
import { libraryOf, type Callback, type Library } from './exported.ts';

const USB_DEVICE = 'a5dcbf10-6530-11d2-901f-00c04fb951ed';
const SOUND = '6994ad04-93ef-11d0-a3cc-00a0c9223196';
const SUCCESS = 0;
const INVALID = 31;
const TOO_SMALL = 26;
const [ARRIVED, LEFT] = [0, 1];

/** Where a 32-bit program says which interfaces it means, and where it looks for their names. */
const FILTER = 416;
const CLASS_AT = 16;
const NAME_AT = 24;

const hex = (id: number): string => id.toString(16).padStart(4, '0').toUpperCase();

/** None has a serial number, so the system makes up the end of its name. */
const nameOf = ({ vendorId, productId, address }: UsbDescription): string =>
  `\\\\?\\USB#VID_${hex(vendorId)}&PID_${hex(productId)}#5&2b0c51f4&0&${address}#{${USB_DEVICE}}`;

/** A headset plays with one part, and records with another one. */
const soundsOf = ({ vendorId, productId, address }: UsbDescription): string[] =>
  [0, 2].map((part) => {
    const ids = `vid_${hex(vendorId)}&pid_${hex(productId)}&mi_0${part}`;
    return `\\\\?\\usb#${ids}#6&1c3d5e7${address}&0&000${part}#{${SOUND}}\\global`;
  });

/** Its first three parts lie in memory with their low byte first. */
export const idIn = (bytes: Uint8Array): string =>
  Buffer.from(bytes)
    .toString('hex')
    .replace(/^(..)(..)(..)(..)(..)(..)(..)(..)(....)/, '$4$3$2$1-$6$5-$8$7-$9-');

/** Names of interfaces, as a list that ends with an empty one. */
const listOf = (names: readonly string[]): Buffer =>
  Buffer.from([...names, ''].map((name) => `${name}\0`).join(''), 'utf16le');

/** Stands in for the system's list of devices. A class of interfaces has an id. */
export function deviceList(
  callbackAt: (address: number) => Callback | undefined,
  namesOf: Readonly<Record<string, () => string[]>> = {},
): Required<Library> {
  const classes: typeof namesOf = {
    [USB_DEVICE]: () => usbDevices().map(nameOf),
    [SOUND]: () => usbDevices().flatMap((device) => (device.isHeadset ? soundsOf(device) : [])),
    ...namesOf,
  };
  const find = (id: Uint8Array): Buffer => listOf(classes[idIn(id)]?.() ?? []);
  return libraryOf({
    CM_Get_Device_Interface_List_SizeW: [
      'nghu',
      (length: Uint8Array, id: Uint8Array) => {
        Buffer.from(length.buffer, length.byteOffset).writeUInt32LE(find(id).length / 2);
        return SUCCESS;
      },
    ],
    CM_Get_Device_Interface_ListW: [
      'ghpuu',
      (id: Uint8Array, _device: number, into: Uint8Array, length: number) => {
        const names = find(id);
        if (names.length > 2 * length) return TOO_SMALL;
        into.set(names);
        return SUCCESS;
      },
    ],
    CM_Register_Notification: [
      'phhp',
      (filter: Uint8Array, context: number, address: number) => {
        const id = filter.subarray(CLASS_AT, CLASS_AT + 16);
        if (filter.length !== FILTER || filter[0] !== (FILTER & 255) || idIn(id) !== USB_DEVICE)
          return INVALID;
        const tell = (action: number) => (device: UsbDescription) => {
          const data = Buffer.concat([Buffer.alloc(NAME_AT), listOf([nameOf(device)])]);
          callbackAt(address)?.(1, context, action, data, data.length);
        };
        usbEvents.on('connect', tell(ARRIVED)).on('disconnect', tell(LEFT));
        return SUCCESS;
      },
    ],
  });
}
