import { libraryOf, status } from '../sdk/exported.ts';
import { driveAt, type Drive } from './drives.ts';

const OTHER_KEY = -3;
const OTHER_CHIP = -25;
const NO_DRIVE = -1;
const LOADER = 'BR23UBOOT1.00';

/** Which keys and chip a package is for, by the name that its file begins with. */
const probes: Readonly<Record<string, readonly [keyType: string, chip: string]>> = {
  'QX_Key.ufw': ['Key', '695'],
  'QX_No_Key.ufw': ['No_Key', '695'],
  'YQ.ufw': ['YQ', '695'],
  'HV.ufw': ['HV', '695'],
  'AD160.ufw': ['', 'AD160'],
  'AC632N.ufw': ['', 'AC632N'],
  'JL703N_Key.ufw': ['Key', 'JL703N'],
  'JL703N_No_Key.ufw': ['No_Key', 'JL703N'],
};

let loaded = '';

function answerOf(drive: Drive): number {
  const [keyType, chip] = probes[loaded] ?? [];
  if (chip !== drive.chip) return OTHER_CHIP;
  return keyType && keyType !== drive.keyType ? OTHER_KEY : status.success;
}

const write = (text: string, into: Uint8Array): number => {
  into.set(Buffer.from(text).subarray(0, into.length));
  return status.success;
};
const driveOf = (letter: number): Drive | undefined => driveAt(String.fromCharCode(letter));

/** Stands in for the chip vendor's library. */
export const driveLibrary = libraryOf({
  JL_loadUfwData: [
    'pu',
    (bytes: Uint8Array) => {
      [loaded = ''] = Buffer.from(bytes).toString().split('\n');
      return status.success;
    },
  ],
  JL_getUfwPidVid: [
    'pupu',
    (name: Uint8Array, _size: number, versionId: Uint8Array) => {
      write(loaded, name);
      return write('1.00', versionId);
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
      const answer = drive ? answerOf(drive) : NO_DRIVE;
      if (!drive || answer !== status.success) return answer;
      write(drive.productName, name);
      return write(drive.versionId, versionId);
    },
  ],
  JL_queryDeviceDesc: [
    'bpu',
    (letter: number, into: Uint8Array) => (driveOf(letter) ? write(LOADER, into) : NO_DRIVE),
  ],
});
