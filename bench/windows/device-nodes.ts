import type { Device } from 'node-hid';
import { presentInterfaces } from '../controllers/ports.ts';
import { deviceList } from '../sdk/device-list.ts';
import { libraryOf, type Callback, type Library } from '../sdk/exported.ts';

const HID = '4d1e55b2-f16f-11cf-88cb-001111000030';

/** Somebody else's, which takes long to tell its name. */
export const keyboard: Device = {
  vendorId: 0x1a2b,
  productId: 1,
  path: `\\\\?\\hid#vid_1a2b&pid_0001&mi_00#8&1f2e3d4c&0&0000#{${HID}}`,
  product: 'Keyboard',
  release: 1,
  interface: 0,
  usagePage: 1,
  usage: 6,
};

export const hidDevices = (): Device[] => [...presentInterfaces(), keyboard];

const SUCCESS = 0;
const TOO_SMALL = 26;
const NOT_FOUND = 37;

/** What the system keeps about a device: its name, or lists of what it goes by. */
const NAME = 256;
const HARDWARE = 3;
const COMPATIBLE = 4;
const TEXT = 0x12;
const TEXTS = 0x2012;
const PROPERTY_AT = 16;

/** An interface belongs to a part of a USB device, and that part to the whole. */
const LEVELS = 3;
const paths: string[] = [];

function nodeOf(path: string): number {
  const known = paths.indexOf(path);
  return LEVELS * (known < 0 ? paths.push(path) : known + 1);
}

function textOf(node: number, property: number): string | undefined {
  const [, ids = '', instance = ''] = paths[Math.floor(node / LEVELS) - 1]!.toUpperCase().split('#');
  const level = node % LEVELS;
  if (property === NAME) return `${level ? 'USB' : 'HID'}\\${ids}\\${instance}\0`;
  if (property === HARDWARE) return `USB\\${level === 1 ? ids : ids.replace(/&(IG|MI)_.*/, '')}\0\0`;
  return property === COMPATIBLE ? 'USB\\Class_03\0\0' : undefined;
}

const put = (place: Uint8Array, value: number): void =>
  new DataView(place.buffer, place.byteOffset).setUint32(0, value, true);

type Property = [key: Uint8Array, type: Uint8Array, into: Uint8Array, length: Uint8Array];

/** Whoever asks does it twice: first only how long the text is. */
function give(node: number, ...[key, type, into, length]: Property): number {
  const property = new DataView(key.buffer, key.byteOffset).getUint32(PROPERTY_AT, true);
  const text = textOf(node, property);
  if (text === undefined) return NOT_FOUND;
  const bytes = Buffer.from(text, 'utf16le');
  put(type, property === NAME ? TEXT : TEXTS);
  put(length, bytes.length);
  if (into.length < bytes.length) return TOO_SMALL;
  into.set(bytes);
  return SUCCESS;
}

const nodeFunctions = libraryOf({
  CM_Locate_DevNodeW: [
    'ntu',
    (node: Uint8Array, name: string) => {
      const found = hidDevices().find(({ path }) => textOf(nodeOf(path!), NAME) === `${name}\0`);
      if (found) put(node, nodeOf(found.path!));
      return found ? SUCCESS : NOT_FOUND;
    },
  ],
  CM_Get_Parent: [
    'nuu',
    (parent: Uint8Array, node: number) => {
      put(parent, node + 1);
      return SUCCESS;
    },
  ],
  CM_Get_DevNode_PropertyW: ['uknmnu', give],
  CM_Get_Device_Interface_PropertyW: [
    'tknmnu',
    (path: string, ...property: Property) => give(nodeOf(path), ...property),
  ],
});

/** The whole of the system's list, as the package for HID devices reads it. */
export function wholeDeviceList(find: (address: number) => Callback | undefined): Library {
  const list = deviceList(find, { [HID]: () => hidDevices().map(({ path }) => path!) });
  const ownerOf = (name: string): Required<Library> => (list.names.includes(name) ? list : nodeFunctions);
  return {
    names: [...list.names, ...nodeFunctions.names],
    typesOf: (name) => ownerOf(name).typesOf(name),
    call: (name, values) => ownerOf(name).call(name, values),
    callHere: (name, values) => ownerOf(name).callHere(name, values),
  };
}
