import { createLibrary, status } from '../sdk/exported.ts';
import { driveAt, type Drive } from './drives.ts';

const NO_DRIVE = -1;
const WRONG_KEY = -3;
const WRONG_CHIP = -25;
const BOOT_LOADER = 'BR23UBOOT1.00';

/** The program finds out with these packages what a drive is. Each fits one key type, or any (''), and one chip. */
const probePackages: Readonly<Record<string, readonly [keyType: string, chip: string]>> = {
  'QX_Key.ufw': ['Key', '695'],
  'QX_No_Key.ufw': ['No_Key', '695'],
  'YQ.ufw': ['YQ', '695'],
  'HV.ufw': ['HV', '695'],
  'AD160.ufw': ['', 'AD160'],
  'AC632N.ufw': ['', 'AC632N'],
  'JL703N_Key.ufw': ['Key', 'JL703N'],
  'JL703N_No_Key.ufw': ['No_Key', 'JL703N'],
};

let loadedPackage = '';

/** Returns the status of a query whether the loaded package fits a drive. */
function compatibilityOf(drive: Drive): number {
  const [keyType, chip] = probePackages[loadedPackage] ?? [];
  if (chip !== drive.chip) return WRONG_CHIP;
  const fitsKeyType = !keyType || keyType === drive.keyType;
  return fitsKeyType ? status.success : WRONG_KEY;
}

/** Copies a text into the program's buffer. The text is cut off if the buffer is too short. */
function copyText(text: string, buffer: Uint8Array): number {
  buffer.set(Buffer.from(text).subarray(0, buffer.length));
  return status.success;
}
/** Finds a drive by its letter, which the program passes as a character code. */
const driveOf = (letterCode: number): Drive | undefined => driveAt(String.fromCharCode(letterCode));

/** The chip vendor's library, with which the program loads a package, and asks whether it fits a drive. */
export const driveLibrary = createLibrary({
  /** Loads a package. The next queries are about this package. */
  JL_loadUfwData: [
    'pu',
    (bytes: Uint8Array) => {
      [loadedPackage = ''] = Buffer.from(bytes).toString().split('\n');
      return status.success;
    },
  ],
  JL_getUfwPidVid: [
    'pupu',
    (name: Uint8Array, _size: number, versionId: Uint8Array) => {
      copyText(loadedPackage, name);
      return copyText('1.00', versionId);
    },
  ],
  /** Returns the checksums of the loaded package. On the bench, they are always the same. */
  JL_getUfwCrc: [
    'pp',
    (header: Uint8Array, data: Uint8Array) => {
      header.fill(1);
      data.fill(2);
      return status.success;
    },
  ],
  /** Returns the names of a drive, but only if the loaded package fits. */
  JL_queryDevicePidVid: [
    'bpupu',
    (letterCode: number, name: Uint8Array, _size: number, versionId: Uint8Array) => {
      const drive = driveOf(letterCode);
      if (!drive) return NO_DRIVE;
      const result = compatibilityOf(drive);
      if (result !== status.success) return result;
      copyText(drive.productName, name);
      return copyText(drive.versionId, versionId);
    },
  ],
  JL_queryDeviceDesc: [
    'bpu',
    (letterCode: number, buffer: Uint8Array) =>
      driveOf(letterCode) ? copyText(BOOT_LOADER, buffer) : NO_DRIVE,
  ],
});
