import { EventEmitter } from 'node:events';
import { NativeLibrary, type NativeType, type NativeValue } from '../support/native-library.ts';

/** A USB device, or one of its interfaces. */
export interface UsbDeviceInfo {
  vendorId: number;
  productId: number;
  /** Windows' own name for the device. It contains both ids, and the device's serial number or port. */
  deviceName: string;
}

interface UsbListeners {
  onConnect(device: UsbDeviceInfo): void;
  onDisconnect(device: UsbDeviceInfo): void;
}

// Windows sorts the interfaces of devices into classes. Each class has a GUID, whose first three groups are stored with
// the low byte first.
/** The class with exactly one interface for each USB device: a5dcbf10-6530-11d2-901f-00c04fb951ed. */
const USB_DEVICE_CLASS = Buffer.from('10bfdca53065d211901f00c04fb951ed', 'hex');
/** The class of the interfaces that play or record sound: 6994ad04-93ef-11d0-a3cc-00a0c9223196. */
const SOUND_CLASS = Buffer.from('04ad9469ef93d011a3cc00a0c9223196', 'hex');

/** A flag for Windows' device manager: only connected devices are listed. */
const ONLY_CONNECTED = 0;
/** What Windows' device manager returns if the buffer for its answer is too small. */
const BUFFER_TOO_SMALL = 26;
/** Windows' numbers for what has happened to a device. */
const [CONNECTED, DISCONNECTED] = [0, 1];

// Layout of Windows' structures in 32-bit programs, in bytes.
/** The filter that says which notifications Windows sends. */
const filterLayout = { size: 416, interfaceClassAt: 16 };
/** Where a notification holds the device's name, which is a text in UTF-16. */
const NAME_AT = 24;

/** Passes Windows' notifications on to all callers of `watchUsb`, however many there are. */
const notifications = new EventEmitter<{
  change: [action: number, device: UsbDeviceInfo];
}>().setMaxListeners(0);

/** Reads a device's ids from the name that Windows gives it. Undefined if the name contains none. */
function parseName(deviceName: string): UsbDeviceInfo | undefined {
  const [, vendorId, productId] = /vid_([\da-f]{4})&pid_([\da-f]{4})/i.exec(deviceName) ?? [];
  if (!vendorId || !productId) return undefined;
  return { vendorId: parseInt(vendorId, 16), productId: parseInt(productId, 16), deviceName };
}

/** The parameters of the function that Windows calls for each notification. */
const listenerTypes = [
  /** The subscription, and a pointer that was passed with it. */
  'void *',
  'void *',
  /** What has happened: `CONNECTED`, `DISCONNECTED`, or something that is ignored. */
  'uint32',
  /** The address of the notification, and its size. */
  'void *',
  'uint32',
] as const;

/** The functions of Windows' device manager that are used here, with the types of their parameters. */
const functions = {
  CM_Register_Notification: ['void *', 'void *', 'void *', 'void *'],
  CM_Get_Device_Interface_List_SizeW: ['void *', 'void *', 'void *', 'uint32'],
  CM_Get_Device_Interface_ListW: ['void *', 'void *', 'void *', 'uint32', 'uint32'],
} as const satisfies Record<string, readonly NativeType[]>;

/** Calls a function of Windows' device manager, and returns its status: 0, or an error code. */
const call = (library: NativeLibrary, name: keyof typeof functions, ...values: NativeValue[]): number =>
  library.callSync({ name, types: functions[name], values });

/** Makes Windows report each USB device that connects or disconnects, until the program ends. Throws if that fails. */
function subscribeToChanges(library: NativeLibrary): void {
  const listener = library.callback(listenerTypes, (_subscription, _context, action, notificationAddress) => {
    const deviceName = library.textAt(notificationAddress + NAME_AT);
    const device = parseName(deviceName);
    if (device) notifications.emit('change', action, device);
  });
  // The filter starts with its own size, and says which class of interfaces the notifications are about.
  const filter = Buffer.alloc(filterLayout.size);
  filter.writeUInt32LE(filterLayout.size);
  filter.set(USB_DEVICE_CLASS, filterLayout.interfaceClassAt);
  // Windows writes a handle of up to 8 bytes here, by which the program could end the subscription.
  const subscriptionHandle = new Uint8Array(8);
  const error = call(library, 'CM_Register_Notification', filter, null, listener, subscriptionHandle);
  if (error) throw new Error(`Windows doesn't report USB devices: error ${error}`);
}

/**
 * Opens Windows' device manager, and subscribes to its notifications. The manager has its own list of devices, so it
 * also knows those that sleep or have just disconnected, and wouldn't answer themselves.
 */
async function openDeviceManager(): Promise<NativeLibrary> {
  const library = await NativeLibrary.open('cfgmgr32', '__stdcall');
  subscribeToChanges(library);
  return library;
}

let deviceManager: Promise<NativeLibrary> | undefined;
/** Returns Windows' device manager, which is opened at the first call. */
const getDeviceManager = (): Promise<NativeLibrary> => (deviceManager ??= openDeviceManager());

/** Lists the interfaces of this class that belong to connected USB devices. A device can have several. */
async function listInterfaces(interfaceClass: Buffer): Promise<UsbDeviceInfo[]> {
  const library = await getDeviceManager();
  let names: Buffer;
  let status: number;
  do {
    // Windows first tells how long the list is, and then writes it to a buffer of that length. If a device connects in
    // between, the buffer is too small, and both are done again.
    const lengthBuffer = Buffer.alloc(4);
    call(library, 'CM_Get_Device_Interface_List_SizeW', lengthBuffer, interfaceClass, null, ONLY_CONNECTED);
    const characterCount = lengthBuffer.readUInt32LE();
    // The list is a text in UTF-16, with two bytes for each character, and a NUL after each name.
    names = Buffer.alloc(2 * characterCount);
    status = call(
      library,
      'CM_Get_Device_Interface_ListW',
      interfaceClass,
      null,
      names,
      characterCount,
      ONLY_CONNECTED,
    );
  } while (status === BUFFER_TOO_SMALL);
  // After any other error, the buffer is still empty, and so is the returned list.
  const deviceNames = names.toString('utf16le').split('\0');
  return deviceNames.flatMap((name) => parseName(name) ?? []);
}

/** All connected USB devices, each of them once. */
export const listUsbDevices = (): Promise<UsbDeviceInfo[]> => listInterfaces(USB_DEVICE_CLASS);

/**
 * What the names of all interfaces of a device have in common: `7&2f5a1b3c&0` in
 * `\\?\usb#vid_7a1e&pid_101d&mi_00#7&2f5a1b3c&0&0001#{6994ad04-…}`.
 */
const deviceIdIn = ({ deviceName }: UsbDeviceInfo): string | undefined =>
  deviceName.split('#')[2]?.replace(/&\w+$/, '');

/** Lists headsets and other sound devices, each of them once. */
export async function listSoundDevices(): Promise<UsbDeviceInfo[]> {
  const interfaces = await listInterfaces(SOUND_CLASS);
  const interfaceByDevice = new Map(
    interfaces.map((soundInterface) => [deviceIdIn(soundInterface), soundInterface]),
  );
  return [...interfaceByDevice.values()];
}

/**
 * Calls the listeners whenever a USB device connects or disconnects, until the signal is aborted. Rejects if the
 * program can't subscribe to Windows' notifications.
 */
export async function watchUsb(
  { onConnect, onDisconnect }: UsbListeners,
  signal: AbortSignal,
): Promise<void> {
  // Opening the device manager makes Windows send notifications, so the manager itself isn't needed here.
  await getDeviceManager();
  if (signal.aborted) return;
  const onChange = (action: number, device: UsbDeviceInfo): void => {
    if (action === CONNECTED) onConnect(device);
    if (action === DISCONNECTED) onDisconnect(device);
  };
  notifications.on('change', onChange);
  signal.addEventListener('abort', () => notifications.off('change', onChange));
}
