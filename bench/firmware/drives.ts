import { ControlError } from '../control/route.ts';
import { modelsOnlyKnownAsDrives, type DeviceVariant } from '../controllers/devices.ts';
import { findVariant, type UsbDescription } from '../controllers/identity.ts';
import { attachUsb, detachUsb, plugIn, updateModeEvents } from '../controllers/ports.ts';

/** How the update of a drive fails. Without `ending`, it succeeds. */
export interface UpdateFault {
  /** One of `endings`. */
  ending?: string;
  /** The progress at which the update fails, in per cent. */
  at?: number;
  /** The negative status of an update with the ending "fails". */
  ret?: number;
}

export interface DriveRequest extends UpdateFault {
  model: string;
  /** "Wireless" for the model's receiver. By default, the controller itself. */
  mode?: string;
  /** `keyType` and `chip` decide which packages the drive takes. */
  keyType?: string;
  chip?: string;
}

/** A controller or a receiver that has restarted as a drive to take firmware. */
export interface Drive {
  letter: string;
  model: string;
  /** By these names, the program recognises what the drive is. */
  productName: string;
  versionId: string;
  keyType: string;
  chip: string;
  /** The device's id as a controller. Undefined if it was plugged in as a drive. */
  controller?: string;
  fault: UpdateFault;
  restartWithFirmware(): void;
}

/** How an update can fail. */
export const endings = [
  // The update reports an error.
  'fails',
  // The update reports nothing more.
  'hangs',
  // The script that runs the update ends.
  'dies',
  // The script that runs the update is blocked for minutes.
  'sticks',
];

const VENDOR_ID = 19530;
const PRODUCT_ID = 16725;
/** How long the system takes to mount a drive, in ms. */
const MOUNT_TIME = 300;
/** How long a device takes to restart, in ms. */
const RESTART_TIME = 500;

interface ConnectedDrive {
  drive: Drive;
  usb: UsbDescription;
}

const connectedDrives = new Map<string, ConnectedDrive>();

export const drives = (): Drive[] => [...connectedDrives.values()].map(({ drive }) => drive);
export const driveAt = (letter: string): Drive | undefined => connectedDrives.get(letter)?.drive;

/** Sets what `started-programs.ts` returns when the program asks PowerShell for all drives: a line for each letter. */
function updateDriveList(): void {
  const lines = drives().map(({ letter }) => `${letter}:\r\n`);
  process.env.VELKORA_BENCH_DRIVES = lines.join('');
}

/** The names of a device as a drive. Undefined if the device never becomes one. */
type DriveNames = DeviceVariant['controller']['drive'];

/** The names of a variant's drive. The drive is the receiver if that can be updated, and otherwise the controller. */
const driveNamesOf = ({ controller, receiver }: DeviceVariant): DriveNames => (receiver ?? controller).drive;

function freeLetter(): string {
  const letter = [...'EFGHIJ'].find((candidate) => !connectedDrives.has(candidate));
  if (letter) return letter;
  throw new ControlError(409, 'All letters are taken');
}

/** Connects a drive, which is mounted a moment later. `restartWithFirmware` is called when it has been flashed. */
function connectDrive(
  names: DriveNames,
  request: DriveRequest & Pick<Drive, 'controller'>,
  restartWithFirmware: () => void,
): Drive {
  const { model, keyType = 'Key', chip = '695', controller, ending, at, ret } = request;
  if (!names) throw new ControlError(400, `${model} takes no firmware as a drive`);
  const [productName, versionId = ''] = names;
  const letter = freeLetter();
  const drive: Drive = {
    letter,
    model,
    keyType,
    chip,
    controller,
    fault: { ending, at, ret },
    restartWithFirmware,
    productName,
    versionId,
  };
  const usb = {
    vendorId: VENDOR_ID,
    productId: PRODUCT_ID,
    address: letter.charCodeAt(0),
    productName: 'UDISK',
  };
  connectedDrives.set(letter, { drive, usb });
  attachUsb(usb);
  setTimeout(updateDriveList, MOUNT_TIME);
  return drive;
}

/** Plugs in a controller or a receiver that is already a drive. Once flashed, it restarts as a controller. */
export function plugInDrive(request: DriveRequest): Drive {
  const { model, mode } = request;
  const [productName] = modelsOnlyKnownAsDrives[model] ?? [];
  // The bench can't simulate such a model as a controller. When its drive has been flashed, nothing takes its place.
  if (productName) return connectDrive([productName], request, () => undefined);
  const names = driveNamesOf(findVariant({ model, mode }));
  return connectDrive(names, request, () => plugIn({ model, mode }));
}

export function unplugDrive(letter: string): void {
  const connectedDrive = connectedDrives.get(letter);
  if (!connectedDrive) throw new ControlError(404, `There is no drive "${letter}"`);
  connectedDrives.delete(letter);
  updateDriveList();
  detachUsb(connectedDrive.usb);
}

// Controllers that have disconnected to take firmware come back as drives.
updateModeEvents.on('drive', ({ variant, entry }, restartWithFirmware) => {
  const request = { model: entry.model, controller: entry.id };
  setTimeout(() => connectDrive(driveNamesOf(variant), request, restartWithFirmware), RESTART_TIME);
});

/** Restarts a drive that has been flashed, with its new firmware. */
export function restartFromDrive({ letter, restartWithFirmware }: Drive): void {
  unplugDrive(letter);
  setTimeout(restartWithFirmware, RESTART_TIME);
}
