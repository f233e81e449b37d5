import { readFile } from 'node:fs/promises';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';
import { NativeLibrary, type NativeAnswer, type NativeCall } from '../../support/native-library.ts';

export const DRIVE_LIBRARY = 'jl_firmware_upgrade_x86';

/** What the library finds out about a removable drive. */
export interface DriveAnswer {
  /** 0, or an error code. */
  ret: number;
  /** Version id. */
  vid?: string;
  /** Product name. */
  pid?: string;
  deviceDesc?: string;
}

const SUCCESS = 0;
/** Sizes of the library's output buffers, in bytes. */
const NAME_SIZE = 16;
const VERSION_ID_SIZE = 4;
const DESCRIPTION_SIZE = 64;
const CHECKSUM_SIZES = [2, 4] as const;

const textOf = (block: Uint8Array | undefined): string => Buffer.from(block ?? []).toString();
const textUntilNul = (block: Uint8Array | undefined): string => textOf(block).split('\0')[0]!;

/** The chip vendor's native library, which identifies controllers that show up as a drive. */
export class DriveLibrary {
  private constructor(private readonly library: NativeLibrary) {}

  static async open(): Promise<DriveLibrary> {
    return new DriveLibrary(await NativeLibrary.open(getDfuPath(DRIVE_LIBRARY)));
  }

  /** Loads a package. The next queries use its firmware key. Its name and checksums go to the log, for support. */
  async loadFirmware(path: string): Promise<void> {
    const bytes = await readFile(path);
    const loaded = await this.#call('JL_loadUfwData', ['void *', 'uint32'], bytes, bytes.length);
    const named = await this.#call(
      'JL_getUfwPidVid',
      ['void *', 'uint32', 'void *', 'uint32'],
      new Uint8Array(NAME_SIZE),
      NAME_SIZE,
      new Uint8Array(VERSION_ID_SIZE),
      VERSION_ID_SIZE,
    );
    const summed = await this.#call(
      'JL_getUfwCrc',
      ['void *', 'void *'],
      new Uint8Array(CHECKSUM_SIZES[0]),
      new Uint8Array(CHECKSUM_SIZES[1]),
    );
    const ret = [loaded, named, summed].map(({ result }) => result).find((result) => result !== SUCCESS);
    const crc = summed.blocks.map((sum) => Buffer.from(sum).reverse().toString('hex')).join('-');
    const [pid, vid] = [textUntilNul(named.blocks[0]), textOf(named.blocks[1])];
    log.debug(`JL_loadFirmware('${path}')`, ret ? { ret } : { crc, vid, pid });
  }

  /** Asks the drive with this letter which controller it is. */
  async query(drive: string): Promise<DriveAnswer> {
    const letterCode = drive.charCodeAt(0);
    const { result: ret, blocks } = await this.#call(
      'JL_queryDevicePidVid',
      ['uint8', 'void *', 'uint32', 'void *', 'uint32'],
      letterCode,
      new Uint8Array(NAME_SIZE),
      NAME_SIZE,
      new Uint8Array(VERSION_ID_SIZE),
      VERSION_ID_SIZE,
    );
    const described = await this.#call(
      'JL_queryDeviceDesc',
      ['uint8', 'void *', 'uint32'],
      letterCode,
      new Uint8Array(DESCRIPTION_SIZE),
      DESCRIPTION_SIZE,
    );
    const deviceDesc = described.result === SUCCESS ? textUntilNul(described.blocks[0]) : undefined;
    // The version id is compared as a whole, with its NULs.
    return ret === SUCCESS
      ? { ret, pid: textUntilNul(blocks[0]), vid: textOf(blocks[1]), deviceDesc }
      : { ret, deviceDesc };
  }

  #call(name: string, types: NativeCall['types'], ...values: (number | Uint8Array)[]): Promise<NativeAnswer> {
    return this.library.call({ name, types, values });
  }
}
