import { EventEmitter } from 'node:events';
import { NativeLibrary, type NativeType, type NativeValue } from '../support/native-library.ts';

/** A USB device, or one of its interfaces. */
export interface UsbDeviceInfo {
  vendorId: number;
  productId: number;
  /** The system's name, which holds the ids and the serial number or the port. */
  deviceName: string;
}

interface UsbWatcher {
  arrived(device: UsbDeviceInfo): void;
  left(device: UsbDeviceInfo): void;
}

/** The class of interface that every USB device has once: a5dcbf10-6530-11d2-901f-00c04fb951ed. */
const USB_DEVICE_CLASS = Buffer.from('10bfdca53065d211901f00c04fb951ed', 'hex');
/** The class of a sound device's interfaces for playing and recording: 6994ad04-93ef-11d0-a3cc-00a0c9223196. */
const SOUND_CLASS = Buffer.from('04ad9469ef93d011a3cc00a0c9223196', 'hex');
/** Lists only devices that are connected. */
const PRESENT = 0;
/** The system's error code for a buffer that is too small. */
const BUFFER_TOO_SMALL = 26;

/**
 * The system's structures, as 32-bit programs have them: the filter for notifications, and the notification itself.
 */
const FILTER_SIZE = 416;
const FILTER_CLASS_OFFSET = 16;
const NAME_OFFSET = 24;
/** What a notification tells. */
const [ARRIVED, LEFT] = [0, 1];

const changes = new EventEmitter<{ change: [action: number, device: UsbDeviceInfo] }>().setMaxListeners(0);

/** Reads the ids from a device's name. Returns an empty list if the name has none, for use with `flatMap`. */
function parseName(deviceName: string): UsbDeviceInfo[] {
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

/**
 * Opens the system's device manager, and subscribes to its notifications. It keeps its own list of devices, so it can
 * also name those that sleep or have disconnected, and wouldn't answer themselves.
 */
async function openDeviceManager(): Promise<NativeLibrary> {
  const library = await NativeLibrary.open('cfgmgr32', '__stdcall');
  const listener = library.callback(
    ['void *', 'void *', 'uint32', 'void *', 'uint32'],
    (_notification, _context, action, data) => {
      for (const device of parseName(library.textAt(data + NAME_OFFSET)))
        changes.emit('change', action, device);
    },
  );
  const filter = Buffer.alloc(FILTER_SIZE);
  filter.writeUInt32LE(FILTER_SIZE);
  filter.set(USB_DEVICE_CLASS, FILTER_CLASS_OFFSET);
  const result = call(library, 'CM_Register_Notification', filter, null, listener, new Uint8Array(4));
  if (result) throw new Error(`The system tells of no USB devices: ${result}`);
  return library;
}

let deviceManager: Promise<NativeLibrary> | undefined;
const getDeviceManager = (): Promise<NativeLibrary> => (deviceManager ??= openDeviceManager());

async function listInterfaces(interfaceClass: Buffer): Promise<UsbDeviceInfo[]> {
  const library = await getDeviceManager();
  for (;;) {
    const size = Buffer.alloc(4);
    call(library, 'CM_Get_Device_Interface_List_SizeW', size, interfaceClass, null, PRESENT);
    const length = size.readUInt32LE();
    const names = Buffer.alloc(2 * length);
    const result = call(
      library,
      'CM_Get_Device_Interface_ListW',
      interfaceClass,
      null,
      names,
      length,
      PRESENT,
    );
    // A device may have connected since the size was read. Then the list is read again.
    if (result !== BUFFER_TOO_SMALL) return names.toString('utf16le').split('\0').flatMap(parseName);
  }
}

export const listUsbDevices = (): Promise<UsbDeviceInfo[]> => listInterfaces(USB_DEVICE_CLASS);

/** Headsets and other sound devices. Each is listed once, though it has several interfaces. */
export async function listSoundDevices(): Promise<UsbDeviceInfo[]> {
  const interfaces = await listInterfaces(SOUND_CLASS);
  // The names of a device's interfaces differ only in the number at the end of this part.
  const ownerOf = ({ deviceName }: UsbDeviceInfo) => deviceName.split('#')[2]?.replace(/&\w+$/, '');
  return [...new Map(interfaces.map((info) => [ownerOf(info), info])).values()];
}

/** Reports USB devices that connect or disconnect, until the signal is aborted. */
export async function watchUsb({ arrived, left }: UsbWatcher, signal: AbortSignal): Promise<void> {
  await getDeviceManager();
  if (signal.aborted) return;
  const onChange = (action: number, device: UsbDeviceInfo): void => {
    if (action === ARRIVED) arrived(device);
    if (action === LEFT) left(device);
  };
  changes.on('change', onChange);
  signal.addEventListener('abort', () => changes.off('change', onChange));
}
