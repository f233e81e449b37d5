import { readFile } from 'node:fs/promises';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';
import { NativeLibrary, type NativeAnswer, type NativeCall } from '../../support/native-library.ts';

export const DRIVE_LIBRARY = 'jl_firmware_upgrade_x86';

/** What a removable drive says when it is asked which controller it is. */
export interface DriveAnswer {
  ret: number;
  /** Version id and product name. */
  vid?: string;
  pid?: string;
  deviceDesc?: string;
}

const SUCCESS = 0;
const NAME = 16;
const VERSION_ID = 4;
const DESCRIPTION = 64;
/** Both in bytes. */
const CHECKSUMS = [2, 4] as const;

const textIn = (block: Uint8Array | undefined): string => Buffer.from(block ?? []).toString();
const untilNul = (block: Uint8Array | undefined): string => textIn(block).split('\0')[0]!;

/** The chip vendor's library, which knows controllers that show up as a drive. */
export class DriveLibrary {
  private constructor(private readonly library: NativeLibrary) {}

  static async open(): Promise<DriveLibrary> {
    return new DriveLibrary(await NativeLibrary.open(getDfuPath(DRIVE_LIBRARY)));
  }

  /** Drives are asked with the keys of this package. What it says of itself is noted for support. */
  async loadFirmware(path: string): Promise<void> {
    const bytes = await readFile(path);
    const loaded = await this.#call('JL_loadUfwData', ['void *', 'uint32'], bytes, bytes.length);
    const named = await this.#call(
      'JL_getUfwPidVid',
      ['void *', 'uint32', 'void *', 'uint32'],
      new Uint8Array(NAME),
      NAME,
      new Uint8Array(VERSION_ID),
      VERSION_ID,
    );
    const summed = await this.#call(
      'JL_getUfwCrc',
      ['void *', 'void *'],
      new Uint8Array(CHECKSUMS[0]),
      new Uint8Array(CHECKSUMS[1]),
    );
    const ret = [loaded, named, summed].map(({ result }) => result).find((result) => result !== SUCCESS);
    const crc = summed.blocks.map((sum) => Buffer.from(sum).reverse().toString('hex')).join('-');
    const [pid, vid] = [untilNul(named.blocks[0]), textIn(named.blocks[1])];
    log.debug(`JL_loadFirmware('${path}')`, ret ? { ret } : { crc, vid, pid });
  }

  async query(drive: string): Promise<DriveAnswer> {
    const letter = drive.charCodeAt(0);
    const { result: ret, blocks } = await this.#call(
      'JL_queryDevicePidVid',
      ['uint8', 'void *', 'uint32', 'void *', 'uint32'],
      letter,
      new Uint8Array(NAME),
      NAME,
      new Uint8Array(VERSION_ID),
      VERSION_ID,
    );
    const described = await this.#call(
      'JL_queryDeviceDesc',
      ['uint8', 'void *', 'uint32'],
      letter,
      new Uint8Array(DESCRIPTION),
      DESCRIPTION,
    );
    const deviceDesc = described.result === SUCCESS ? untilNul(described.blocks[0]) : undefined;
    // All of the version id counts, its NULs too.
    return ret === SUCCESS
      ? { ret, pid: untilNul(blocks[0]), vid: textIn(blocks[1]), deviceDesc }
      : { ret, deviceDesc };
  }

  #call(name: string, types: NativeCall['types'], ...values: (number | Uint8Array)[]): Promise<NativeAnswer> {
    return this.library.call({ name, types, values });
  }
}
