import type { Device } from 'node-hid';
import { presentInterfaces } from '../controllers/ports.ts';
import { deviceList } from '../sdk/device-list.ts';
import { createLibrary, type Callback, type Library } from '../sdk/exported.ts';

const HID_INTERFACE_CLASS = '4d1e55b2-f16f-11cf-88cb-001111000030';

/** Another maker's keyboard. `hid-library.ts` makes it slow to return its name. */
export const keyboard: Device = {
  vendorId: 0x1a2b,
  productId: 1,
  path: `\\\\?\\hid#vid_1a2b&pid_0001&mi_00#8&1f2e3d4c&0&0000#{${HID_INTERFACE_CLASS}}`,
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

/** The ids of device properties: the device's own id, and the lists of its hardware ids and compatible ids. */
const INSTANCE_ID = 256;
const HARDWARE_IDS = 3;
const COMPATIBLE_IDS = 4;
const STRING_TYPE = 0x12;
const STRING_LIST_TYPE = 0x2012;
const PROPERTY_ID_AT = 16;

/**
 * A HID interface is the child of one function of a USB device, and that function is the child of the whole device. So
 * each path has three device nodes, with consecutive numbers.
 */
const NODES_PER_PATH = 3;
const paths: string[] = [];

/** The number of the first of a path's nodes: the HID interface. */
function nodeOf(path: string): number {
  const index = paths.indexOf(path);
  return NODES_PER_PATH * (index < 0 ? paths.push(path) : index + 1);
}

function propertyOf(node: number, property: number): string | undefined {
  const [, usbIds = '', instance = ''] =
    paths[Math.floor(node / NODES_PER_PATH) - 1]!.toUpperCase().split('#');
  const level = node % NODES_PER_PATH;
  if (property === INSTANCE_ID) return `${level ? 'USB' : 'HID'}\\${usbIds}\\${instance}\0`;
  if (property === HARDWARE_IDS)
    return `USB\\${level === 1 ? usbIds : usbIds.replace(/&(IG|MI)_.*/, '')}\0\0`;
  return property === COMPATIBLE_IDS ? 'USB\\Class_03\0\0' : undefined;
}

const writeWord = (buffer: Uint8Array, value: number): void =>
  new DataView(buffer.buffer, buffer.byteOffset).setUint32(0, value, true);

/** The buffers that a caller passes to read a property. */
type PropertyBuffers = [key: Uint8Array, type: Uint8Array, buffer: Uint8Array, length: Uint8Array];

/**
 * Copies a property of a device node into the caller's buffer. Callers first pass an empty buffer to learn the
 * length.
 */
function copyProperty(node: number, ...[key, type, buffer, length]: PropertyBuffers): number {
  const property = new DataView(key.buffer, key.byteOffset).getUint32(PROPERTY_ID_AT, true);
  const value = propertyOf(node, property);
  if (value === undefined) return NOT_FOUND;
  const bytes = Buffer.from(value, 'utf16le');
  writeWord(type, property === INSTANCE_ID ? STRING_TYPE : STRING_LIST_TYPE);
  writeWord(length, bytes.length);
  if (buffer.length < bytes.length) return TOO_SMALL;
  buffer.set(bytes);
  return SUCCESS;
}

const nodeFunctions = createLibrary({
  CM_Locate_DevNodeW: [
    'ntu',
    (node: Uint8Array, name: string) => {
      const device = hidDevices().find(({ path }) => propertyOf(nodeOf(path!), INSTANCE_ID) === `${name}\0`);
      if (device) writeWord(node, nodeOf(device.path!));
      return device ? SUCCESS : NOT_FOUND;
    },
  ],
  CM_Get_Parent: [
    'nuu',
    (parent: Uint8Array, node: number) => {
      writeWord(parent, node + 1);
      return SUCCESS;
    },
  ],
  CM_Get_DevNode_PropertyW: ['uknmnu', copyProperty],
  CM_Get_Device_Interface_PropertyW: [
    'tknmnu',
    (path: string, ...buffers: PropertyBuffers) => copyProperty(nodeOf(path), ...buffers),
  ],
});

/** Simulates the system's library for device nodes, with all functions that the package for HID devices needs. */
export function deviceNodeLibrary(findCallback: (address: number) => Callback | undefined): Library {
  const list = deviceList(findCallback, {
    [HID_INTERFACE_CLASS]: () => hidDevices().map(({ path }) => path!),
  });
  const libraryWith = (name: string): Required<Library> => (list.names.includes(name) ? list : nodeFunctions);
  return {
    names: [...list.names, ...nodeFunctions.names],
    typesOf: (name) => libraryWith(name).typesOf(name),
    call: (name, values) => libraryWith(name).call(name, values),
    callSync: (name, values) => libraryWith(name).callSync(name, values),
  };
}
