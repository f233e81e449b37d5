import { readFile } from 'node:fs/promises';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';
import { NativeLibrary, type NativeResult, type NativeCall } from '../../support/native-library.ts';

/** The file name of the native library that identifies drives. The script that flashes them also uses it. */
export const DRIVE_LIBRARY = 'jl_firmware_upgrade_x86';

/**
 * What the native library finds out about a removable drive. `vid` and `pid` aren't USB ids, but the controller's
 * version id and product name. After an error, both are undefined.
 */
export interface DriveAnswer {
  /** 0, or an error code. */
  ret: number;
  vid?: string;
  pid?: string;
  /** How the drive describes itself, such as by the name of its boot loader. */
  deviceDesc?: string;
}

const SUCCESS = 0;
/** The sizes of the buffers that the library fills, in bytes. */
const NAME_SIZE = 16;
const VERSION_ID_SIZE = 4;
const DESCRIPTION_SIZE = 64;
const CHECKSUM_SIZES = [2, 4] as const;

/** Two arguments for a function of the library: a buffer that it fills, and the buffer's size. */
const bufferAndSize = (size: number): [Uint8Array, number] => [new Uint8Array(size), size];
const bufferAndSizeTypes = ['void *', 'uint32'] as const;

/** The whole buffer as text, with any NUL characters in it. */
const wholeText = (buffer: Uint8Array | undefined): string => Buffer.from(buffer ?? []).toString();
const textUntilNul = (buffer: Uint8Array | undefined): string => wholeText(buffer).split('\0')[0]!;
/** The buffer's bytes as a hexadecimal number. The buffer has the lowest byte first. */
const hexNumber = (buffer: Uint8Array): string => Buffer.from(buffer).reverse().toString('hex');

/** The native library of the chips' maker. It asks a drive which controller it is. */
export class DriveLibrary {
  private constructor(private readonly library: NativeLibrary) {}

  static async open(): Promise<DriveLibrary> {
    return new DriveLibrary(await NativeLibrary.open(getDfuPath(DRIVE_LIBRARY)));
  }

  /**
   * Loads a firmware package into the library. Until another one is loaded, `query` only succeeds for drives that this
   * package fits.
   */
  async loadFirmware(path: string): Promise<void> {
    const bytes = await readFile(path);
    const { result: status } = await this.#call('JL_loadUfwData', ['void *', 'uint32'], bytes, bytes.length);
    await this.#logPackage(path, status);
  }

  /** Logs the name and the checksums of the loaded package, for support. After an error, only logs the error code. */
  async #logPackage(path: string, loadingStatus: number): Promise<void> {
    const identification = await this.#call(
      'JL_getUfwPidVid',
      [...bufferAndSizeTypes, ...bufferAndSizeTypes],
      ...bufferAndSize(NAME_SIZE),
      ...bufferAndSize(VERSION_ID_SIZE),
    );
    const checksumBuffers = CHECKSUM_SIZES.map((size) => new Uint8Array(size));
    const checksums = await this.#call('JL_getUfwCrc', ['void *', 'void *'], ...checksumBuffers);
    const statuses = [loadingStatus, identification.result, checksums.result];
    const errorCode = statuses.find((status) => status !== SUCCESS);
    if (errorCode !== undefined) return log.debug(`JL_loadFirmware('${path}')`, { ret: errorCode });
    const [productName, versionId] = identification.blocks;
    const crc = checksums.blocks.map(hexNumber).join('-');
    const details = { crc, vid: wholeText(versionId), pid: textUntilNul(productName) };
    log.debug(`JL_loadFirmware('${path}')`, details);
  }

  /** Asks the drive with this letter which controller it is. */
  async query(driveLetter: string): Promise<DriveAnswer> {
    const letterCode = driveLetter.charCodeAt(0);
    const identification = await this.#call(
      'JL_queryDevicePidVid',
      ['uint8', ...bufferAndSizeTypes, ...bufferAndSizeTypes],
      letterCode,
      ...bufferAndSize(NAME_SIZE),
      ...bufferAndSize(VERSION_ID_SIZE),
    );
    const description = await this.#call(
      'JL_queryDeviceDesc',
      ['uint8', ...bufferAndSizeTypes],
      letterCode,
      ...bufferAndSize(DESCRIPTION_SIZE),
    );
    const deviceDesc = description.result === SUCCESS ? textUntilNul(description.blocks[0]) : undefined;
    const ret = identification.result;
    if (ret !== SUCCESS) return { ret, deviceDesc };
    const [productName, versionId] = identification.blocks;
    // A version id keeps its NUL at the end, as the catalogue has it, too.
    return { ret, pid: textUntilNul(productName), vid: wholeText(versionId), deviceDesc };
  }

  #call(name: string, types: NativeCall['types'], ...values: (number | Uint8Array)[]): Promise<NativeResult> {
    return this.library.call({ name, types, values });
  }
}
