import type { Device } from 'node-hid';
import { HID_INTERFACE_CLASS } from '../controllers/identity.ts';
import { presentInterfaces } from '../controllers/ports.ts';
import { deviceListLibrary } from '../sdk/device-list.ts';
import { createLibrary, joinLibraries, type Callback, type Library } from '../sdk/exported.ts';

/** Another maker's keyboard. As some real ones, it takes long to return its name (`hid-library.ts`). */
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

/** All HID interfaces that Windows lists. Each is the same object as long as it's connected. */
export const listedInterfaces = (): Device[] => [...presentInterfaces(), keyboard];

const SUCCESS = 0;
const TOO_SMALL = 26;
const NOT_FOUND = 37;

/** Properties of a node: its own id, and the lists of its hardware ids and compatible ids. */
const INSTANCE_ID = 256;
const HARDWARE_IDS = 3;
const COMPATIBLE_IDS = 4;
/** The types of properties: a text, or a list of texts. */
const STRING_TYPE = 0x12;
const STRING_LIST_TYPE = 0x2012;
/** Programs request a property by a key, which has the property's number at this position. */
const PROPERTY_NUMBER_AT = 16;

/**
 * Windows has a tree of numbered device nodes: the whole USB device, its functions, and their HID interfaces. Each HID
 * path has three of these nodes: the first one 3, 4 and 5, the second one 6, 7 and 8, and so on.
 */
const NODES_PER_PATH = 3;
/** What a node stands for. Its parents have the next numbers. */
const [HID_INTERFACE, USB_FUNCTION] = [0, 1];
/** The paths for which a node was requested. Their order gives the numbers of the nodes. */
const knownPaths: string[] = [];

/** Returns the node of a HID interface. If its path is new, the path gets the next three nodes. */
function interfaceNodeOf(path: string): number {
  if (!knownPaths.includes(path)) knownPaths.push(path);
  return NODES_PER_PATH * (knownPaths.indexOf(path) + 1);
}

/** Returns to which HID path a node belongs, and what it stands for. */
const decodeNode = (node: number): { path: string; kind: number } => ({
  path: knownPaths[Math.floor(node / NODES_PER_PATH) - 1]!,
  kind: node % NODES_PER_PATH,
});

/**
 * Returns a property of a node as Windows stores it: with a zero character after each text, and another one after a
 * list. Undefined if nodes don't have the property.
 */
function propertyOf(node: number, propertyNumber: number): string | undefined {
  const { path, kind } = decodeNode(node);
  // A function of a USB device has an id such as VID_7A1E&PID_101D&MI_01, and the device itself VID_7A1E&PID_101D.
  const [, functionId = '', instance = ''] = path.toUpperCase().split('#');
  const deviceId = functionId.replace(/&(IG|MI)_.*/, '');
  const bus = kind === HID_INTERFACE ? 'HID' : 'USB';
  const hardwareId = kind === USB_FUNCTION ? functionId : deviceId;
  switch (propertyNumber) {
    case INSTANCE_ID:
      return `${bus}\\${functionId}\\${instance}\0`;
    case HARDWARE_IDS:
      return `USB\\${hardwareId}\0\0`;
    case COMPATIBLE_IDS:
      // The USB class of HID devices.
      return 'USB\\Class_03\0\0';
    default:
      return undefined;
  }
}

const writeUint32 = (buffer: Uint8Array, value: number): void =>
  new DataView(buffer.buffer, buffer.byteOffset).setUint32(0, value, true);

/** Copies a property of a node into the caller's buffers. To learn the length, `valueBuffer` can be empty. */
function copyProperty(
  node: number,
  key: Uint8Array,
  typeBuffer: Uint8Array,
  valueBuffer: Uint8Array,
  lengthBuffer: Uint8Array,
): number {
  const propertyNumber = new DataView(key.buffer, key.byteOffset).getUint32(PROPERTY_NUMBER_AT, true);
  const value = propertyOf(node, propertyNumber);
  if (value === undefined) return NOT_FOUND;
  const bytes = Buffer.from(value, 'utf16le');
  // All properties but the node's own id are lists.
  writeUint32(typeBuffer, propertyNumber === INSTANCE_ID ? STRING_TYPE : STRING_LIST_TYPE);
  writeUint32(lengthBuffer, bytes.length);
  if (valueBuffer.length < bytes.length) return TOO_SMALL;
  valueBuffer.set(bytes);
  return SUCCESS;
}

const nodeFunctions = createLibrary({
  /** Finds the node of a connected HID interface by its instance id. */
  CM_Locate_DevNodeW: [
    'ntu',
    (nodeBuffer: Uint8Array, instanceId: string) => {
      const presentNodes = listedInterfaces().map(({ path }) => interfaceNodeOf(path!));
      const node = presentNodes.find((candidate) => propertyOf(candidate, INSTANCE_ID) === `${instanceId}\0`);
      if (node === undefined) return NOT_FOUND;
      writeUint32(nodeBuffer, node);
      return SUCCESS;
    },
  ],
  CM_Get_Parent: [
    'nuu',
    (parentBuffer: Uint8Array, node: number) => {
      // The parent of a node has the next number.
      writeUint32(parentBuffer, node + 1);
      return SUCCESS;
    },
  ],
  CM_Get_DevNode_PropertyW: ['uknmnu', copyProperty],
  CM_Get_Device_Interface_PropertyW: [
    'tknmnu',
    (
      path: string,
      key: Uint8Array,
      typeBuffer: Uint8Array,
      valueBuffer: Uint8Array,
      lengthBuffer: Uint8Array,
    ) => copyProperty(interfaceNodeOf(path), key, typeBuffer, valueBuffer, lengthBuffer),
  ],
});

/** Simulates the system's library that lists devices and their nodes. Only `node-hid` needs the nodes. */
export function deviceNodeLibrary(findCallback: (address: number) => Callback | undefined): Library {
  const listFunctions = deviceListLibrary(findCallback, {
    [HID_INTERFACE_CLASS]: () => listedInterfaces().map(({ path }) => path!),
  });
  return joinLibraries(listFunctions, nodeFunctions);
}
