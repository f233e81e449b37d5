import { ControlError } from '../control/route.ts';
import { driveNames, type DeviceVariant } from '../controllers/devices.ts';
import { findVariant, type UsbDescription } from '../controllers/identity.ts';
import { attachUsb, detachUsb, plugIn, updateModeEvents } from '../controllers/ports.ts';

/** How a firmware update fails. */
export interface UpdateFault {
  /** One of `endings`. */
  ending?: string;
  /** The progress at which it fails, in per cent. */
  at?: number;
  /** The status that the update script reports. */
  ret?: number;
}

export interface DriveRequest extends UpdateFault {
  model: string;
  /** "Wireless" for the model's receiver, otherwise the controller itself. */
  mode?: string;
  /** The key type and the chip of the device. They decide which packages it takes. */
  keyType?: string;
  chip?: string;
}

/** A controller or receiver that has restarted as a removable drive to take firmware. */
export interface Drive {
  letter: string;
  model: string;
  productName: string;
  versionId: string;
  keyType: string;
  chip: string;
  /** Its id as a controller. Undefined if it was plugged in as a drive. */
  controller?: string;
  fault: UpdateFault;
  /** Restarts the device with its new firmware. */
  restartWithFirmware(): void;
}

/**
 * How an update can fail: with a status (fails), without any further report (hangs), with the end of its script (dies),
 * or with a library call that takes minutes (sticks).
 */
export const endings = ['fails', 'hangs', 'dies', 'sticks'];

const VENDOR_ID = 19530;
const PRODUCT = 16725;
/** How long the system takes to mount a new drive, in ms. */
const MOUNT_TIME = 300;
/** How long a controller takes to restart, in ms. */
const RESTART_TIME = 500;

interface MountedDrive {
  drive: Drive;
  usb: UsbDescription;
}

const mountedDrives = new Map<string, MountedDrive>();

export const drives = (): Drive[] => [...mountedDrives.values()].map(({ drive }) => drive);
export const driveAt = (letter: string): Drive | undefined => mountedDrives.get(letter)?.drive;

/** Updates the list of drives that `started-programs.ts` returns to the program. */
const updateDriveList = (): void =>
  void (process.env.VELKORA_BENCH_DRIVES = drives()
    .map(({ letter }) => `${letter}:\r\n`)
    .join(''));

type DriveNames = DeviceVariant['controller']['drive'];

/** The names that the controller, or the receiver that it is connected through, has as a drive. */
const driveNamesOf = ({ controller, receiver = controller }: DeviceVariant): DriveNames => receiver.drive;

function freeLetter(): string {
  const letter = [...'EFGHIJ'].find((candidate) => !mountedDrives.has(candidate));
  if (letter) return letter;
  throw new ControlError(409, 'All letters are taken');
}

function mount(
  names: DriveNames,
  request: DriveRequest & Pick<Drive, 'controller'>,
  restartWithFirmware: () => void,
): Drive {
  const { model, keyType = 'Key', chip = '695', controller, ...fault } = request;
  if (!names) throw new ControlError(400, `${model} takes no firmware as a drive`);
  const [productName, versionId = ''] = names;
  const letter = freeLetter();
  const drive: Drive = {
    letter,
    model,
    keyType,
    chip,
    controller,
    fault,
    restartWithFirmware,
    productName,
    versionId,
  };
  const usb = {
    vendorId: VENDOR_ID,
    productId: PRODUCT,
    address: letter.charCodeAt(0),
    productName: 'UDISK',
  };
  mountedDrives.set(letter, { drive, usb });
  attachUsb(usb);
  setTimeout(updateDriveList, MOUNT_TIME);
  return drive;
}

export function plugInDrive(request: DriveRequest): Drive {
  const { model, mode } = request;
  const [productName] = driveNames[model] ?? [];
  if (productName) return mount([productName], request, () => undefined);
  return mount(driveNamesOf(findVariant({ model, mode })), request, () => plugIn({ model, mode }));
}

export function unplugDrive(letter: string): void {
  const mountedDrive = mountedDrives.get(letter);
  if (!mountedDrive) throw new ControlError(404, `There is no drive "${letter}"`);
  mountedDrives.delete(letter);
  updateDriveList();
  detachUsb(mountedDrive.usb);
}

// A controller that has disconnected to take firmware comes back as a drive.
updateModeEvents.on('drive', ({ variant, entry: { id: controller, model } }, restartWithFirmware) =>
  setTimeout(() => mount(driveNamesOf(variant), { model, controller }, restartWithFirmware), RESTART_TIME),
);

export function restartFromDrive({ letter, restartWithFirmware }: Drive): void {
  unplugDrive(letter);
  setTimeout(restartWithFirmware, RESTART_TIME);
}
