import { EventEmitter } from 'node:events';
import { NativeLibrary, type NativeType, type NativeValue } from '../support/native-library.ts';

/** What hot-plug needs to know of a USB device. */
export interface UsbDeviceInfo {
  vendorId: number;
  productId: number;
  /** The system's name for it: its ids, and its serial number or its port. */
  deviceName: string;
}

interface UsbWatcher {
  arrived(device: UsbDeviceInfo): void;
  left(device: UsbDeviceInfo): void;
}

/** A class of interfaces of which every USB device has one: a5dcbf10-6530-11d2-901f-00c04fb951ed. */
const USB_DEVICE = Buffer.from('10bfdca53065d211901f00c04fb951ed', 'hex');
/** One of which each part of a device has some that plays or records: 6994ad04-93ef-11d0-a3cc-00a0c9223196. */
const SOUND = Buffer.from('04ad9469ef93d011a3cc00a0c9223196', 'hex');
const PRESENT = 0;
const TOO_SMALL = 26;

/** Which changes the system is to tell of, and where it then names the device: the layout of a 32-bit program. */
const FILTER = 416;
const CLASS_AT = 16;
const NAME_AT = 24;
const [ARRIVED, LEFT] = [0, 1];

const changes = new EventEmitter<{ change: [action: number, device: UsbDeviceInfo] }>().setMaxListeners(0);

function describe(deviceName: string): UsbDeviceInfo[] {
  const [, vendorId, productId] = /vid_([\da-f]{4})&pid_([\da-f]{4})/i.exec(deviceName) ?? [];
  if (!vendorId || !productId) return [];
  return [{ vendorId: parseInt(vendorId, 16), productId: parseInt(productId, 16), deviceName }];
}

const functions = {
  CM_Register_Notification: ['void *', 'void *', 'void *', 'void *'],
  CM_Get_Device_Interface_List_SizeW: ['void *', 'void *', 'void *', 'uint32'],
  CM_Get_Device_Interface_ListW: ['void *', 'void *', 'void *', 'uint32', 'uint32'],
} as const satisfies Record<string, readonly NativeType[]>;

const call = (library: NativeLibrary, name: keyof typeof functions, ...values: NativeValue[]): number =>
  library.callHere({ name, types: functions[name], values });

/** The system keeps its list itself. Asked in person, a device that sleeps or has left would have no answer. */
async function openSystem(): Promise<NativeLibrary> {
  const library = await NativeLibrary.open('cfgmgr32', '__stdcall');
  const listener = library.callback(
    ['void *', 'void *', 'uint32', 'void *', 'uint32'],
    (_notification, _context, action, data) => {
      for (const device of describe(library.textAt(data + NAME_AT))) changes.emit('change', action, device);
    },
  );
  const filter = Buffer.alloc(FILTER);
  filter.writeUInt32LE(FILTER);
  filter.set(USB_DEVICE, CLASS_AT);
  const result = call(library, 'CM_Register_Notification', filter, null, listener, new Uint8Array(4));
  if (result) throw new Error(`The system tells of no USB devices: ${result}`);
  return library;
}

let system: Promise<NativeLibrary> | undefined;
const getSystem = (): Promise<NativeLibrary> => (system ??= openSystem());

async function listInterfaces(kind: Buffer): Promise<UsbDeviceInfo[]> {
  const library = await getSystem();
  for (;;) {
    const size = Buffer.alloc(4);
    call(library, 'CM_Get_Device_Interface_List_SizeW', size, kind, null, PRESENT);
    const length = size.readUInt32LE();
    const names = Buffer.alloc(2 * length);
    const result = call(library, 'CM_Get_Device_Interface_ListW', kind, null, names, length, PRESENT);
    // Another one may have come in between.
    if (result !== TOO_SMALL) return names.toString('utf16le').split('\0').flatMap(describe);
  }
}

export const listUsbDevices = (): Promise<UsbDeviceInfo[]> => listInterfaces(USB_DEVICE);

/** Headsets and the like, each once: the names of a device's parts differ only in their numbers. */
export async function listSoundDevices(): Promise<UsbDeviceInfo[]> {
  const parts = await listInterfaces(SOUND);
  const ownerOf = ({ deviceName }: UsbDeviceInfo) => deviceName.split('#')[2]?.replace(/&\w+$/, '');
  return [...new Map(parts.map((part) => [ownerOf(part), part])).values()];
}

/** Until the signal ends it. */
export async function watchUsb({ arrived, left }: UsbWatcher, signal: AbortSignal): Promise<void> {
  await getSystem();
  if (signal.aborted) return;
  const follow = (action: number, device: UsbDeviceInfo): void => {
    if (action === ARRIVED) arrived(device);
    if (action === LEFT) left(device);
  };
  changes.on('change', follow);
  signal.addEventListener('abort', () => changes.off('change', follow));
}
