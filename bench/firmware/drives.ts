import { ControlError } from '../control/route.ts';
import { driveNames, type Connectable } from '../controllers/devices.ts';
import { findConnectable, type UsbDescription } from '../controllers/identity.ts';
import { attachUsb, detachUsb, plugIn, updateModes } from '../controllers/ports.ts';

/** How an update goes wrong. */
export interface UpdateFault {
  ending?: string;
  /** The percentage at which it does. */
  at?: number;
  /** The status that it fails with. */
  ret?: number;
}

export interface DriveRequest extends UpdateFault {
  model: string;
  /** "Wireless" for the model's receiver. */
  mode?: string;
  /** The keys and the chip that it was made with. */
  keyType?: string;
  chip?: string;
}

/** A controller or receiver that takes firmware as a removable drive. */
export interface Drive {
  letter: string;
  model: string;
  productName: string;
  versionId: string;
  keyType: string;
  chip: string;
  /** The id that it had as a controller, if it was one. */
  controller?: string;
  fault: UpdateFault;
  /** It restarts with its new firmware. */
  comeBack(): void;
}

/** With a status, with nothing more to be heard, with the end of its script, or within the library, for minutes. */
export const endings = ['fails', 'hangs', 'dies', 'sticks'];

const VENDOR = 19530;
const PRODUCT = 16725;
/** In milliseconds. The system makes a drive of a USB device, and a controller restarts. */
const MOUNTING = 300;
const RESTART = 500;

interface Mounted {
  drive: Drive;
  usb: UsbDescription;
}

const mounted = new Map<string, Mounted>();

export const drives = (): Drive[] => [...mounted.values()].map(({ drive }) => drive);
export const driveAt = (letter: string): Drive | undefined => mounted.get(letter)?.drive;

/** The stand-in for the system's command tells it. */
const tellSystem = (): void =>
  void (process.env.VELKORA_BENCH_DRIVES = drives()
    .map(({ letter }) => `${letter}:\r\n`)
    .join(''));

type Names = Connectable['controller']['drive'];

const namesOf = ({ controller, receiver = controller }: Connectable): Names => receiver.drive;

function freeLetter(): string {
  const letter = [...'EFGHIJ'].find((one) => !mounted.has(one));
  if (letter) return letter;
  throw new ControlError(409, 'All letters are taken');
}

function mount(names: Names, request: DriveRequest & Pick<Drive, 'controller'>, comeBack: () => void): Drive {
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
    comeBack,
    productName,
    versionId,
  };
  const usb = { vendorId: VENDOR, productId: PRODUCT, address: letter.charCodeAt(0), productName: 'UDISK' };
  mounted.set(letter, { drive, usb });
  attachUsb(usb);
  setTimeout(tellSystem, MOUNTING);
  return drive;
}

export function plugInDrive(request: DriveRequest): Drive {
  const { model, mode } = request;
  const [name] = driveNames[model] ?? [];
  if (name) return mount([name], request, () => undefined);
  return mount(namesOf(findConnectable({ model, mode })), request, () => plugIn({ model, mode }));
}

export function unplugDrive(letter: string): void {
  const found = mounted.get(letter);
  if (!found) throw new ControlError(404, `There is no drive "${letter}"`);
  mounted.delete(letter);
  tellSystem();
  detachUsb(found.usb);
}

/** The program has sent a controller into its update mode. */
updateModes.on('drive', ({ connectable, entry: { id: controller, model } }, comeBack) =>
  setTimeout(() => mount(namesOf(connectable), { model, controller }, comeBack), RESTART),
);

export function restartFromDrive({ letter, comeBack }: Drive): void {
  unplugDrive(letter);
  setTimeout(comeBack, RESTART);
}
