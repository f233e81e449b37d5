import { sleep } from '#common/times.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';
import { getCommonPackageUfwPackage, type DriveKind } from '../catalogue/drive-packages.ts';
import { chips, keyTypes } from '../catalogue/package-variants.ts';
import type { DriveAnswer, DriveLibrary } from './drive-library.ts';

/** What the library returns. The last two mean that the loaded package doesn't fit the drive. */
const SUCCESS = 0;
const WRONG_KEY = -3;
const WRONG_CHIP = -25;

const MAX_RETRIES = 3;
/** In milliseconds. */
const RETRY_PAUSE = 50;

export interface IdentifiedDrive extends DriveKind {
  keyType: string;
}

/** True while the controller's boot loader runs, but can't tell yet which controller it is. */
const isStarting = ({ ret, deviceDesc = '' }: DriveAnswer): boolean =>
  /br2[37]uboot/i.test(deviceDesc) && ![SUCCESS, WRONG_KEY, WRONG_CHIP].includes(ret);

/** Asks the drive with the package that finds out the model, for this firmware key and chip. */
async function queryWith(
  library: DriveLibrary,
  drive: string,
  keyType: string,
  chip: string,
): Promise<DriveAnswer> {
  await library.loadFirmware(getDfuPath(getCommonPackageUfwPackage(keyType, chip).Path));
  let answer = await library.query(drive);
  for (let tries = 0; isStarting(answer) && tries < MAX_RETRIES; tries++) {
    await sleep(RETRY_PAUSE);
    answer = await library.query(drive);
  }
  log.debug('drive asked', { drive, keyType, chip, ...answer });
  return answer;
}

/**
 * Finds out which controller a drive is, by trying all firmware keys and chips. Undefined if the drive takes no
 * firmware, or isn't ready.
 */
export async function identifyDrive(
  library: DriveLibrary,
  drive: string,
): Promise<IdentifiedDrive | undefined> {
  let [keyIndex, chipIndex] = [0, 0];
  for (;;) {
    const keyType = keyTypes[keyIndex]!;
    const { ret, pid = '', vid = '' } = await queryWith(library, drive, keyType, chips[chipIndex]!);
    if (ret === WRONG_CHIP && chips[chipIndex + 1]) [keyIndex, chipIndex] = [0, chipIndex + 1];
    else if (ret === WRONG_KEY && keyTypes[keyIndex + 1]) keyIndex += 1;
    // The NUL at the end of a version id belongs to it, and `trim` leaves it there.
    else return ret === SUCCESS ? { productName: pid.trim(), versionId: vid.trim(), keyType } : undefined;
  }
}
