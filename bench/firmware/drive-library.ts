import { createLibrary, status } from '../sdk/exported.ts';
import { driveAt, type Drive } from './drives.ts';

const WRONG_KEY = -3;
const WRONG_CHIP = -25;
const NO_DRIVE = -1;
/** The name of the boot loader that runs on all drives. */
const BOOT_LOADER = 'BR23UBOOT1.00';

/** The key type and the chip that each probe package is for, by the name in its first line. */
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

/** The status of a query: whether the loaded package fits the drive. */
function compatibilityOf(drive: Drive): number {
  const [keyType, chip] = probePackages[loadedPackage] ?? [];
  if (chip !== drive.chip) return WRONG_CHIP;
  return keyType && keyType !== drive.keyType ? WRONG_KEY : status.success;
}

const copyText = (text: string, buffer: Uint8Array): number => {
  buffer.set(Buffer.from(text).subarray(0, buffer.length));
  return status.success;
};
const driveOf = (letter: number): Drive | undefined => driveAt(String.fromCharCode(letter));

/** Simulates the chip vendor's library, which asks a drive what firmware it takes. */
export const driveLibrary = createLibrary({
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
  JL_getUfwCrc: [
    'pp',
    (header: Uint8Array, data: Uint8Array) => {
      header.fill(1);
      data.fill(2);
      return status.success;
    },
  ],
  JL_queryDevicePidVid: [
    'bpupu',
    (letter: number, name: Uint8Array, _size: number, versionId: Uint8Array) => {
      const drive = driveOf(letter);
      const result = drive ? compatibilityOf(drive) : NO_DRIVE;
      if (!drive || result !== status.success) return result;
      copyText(drive.productName, name);
      return copyText(drive.versionId, versionId);
    },
  ],
  JL_queryDeviceDesc: [
    'bpu',
    (letter: number, buffer: Uint8Array) => (driveOf(letter) ? copyText(BOOT_LOADER, buffer) : NO_DRIVE),
  ],
});
