import { sleep } from '#common/times.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';
import { getCommonPackageUfwPackage, type DriveKind } from '../catalogue/drive-packages.ts';
import { chips, keyTypes } from '../catalogue/package-variants.ts';
import type { DriveAnswer, DriveLibrary } from './drive-library.ts';

// What the native library returns after it has asked a drive. The last two mean that the loaded package doesn't fit.
const SUCCESS = 0;
const WRONG_KEY_TYPE = -3;
const WRONG_CHIP = -25;

// How often a drive that is still starting is asked again, and the pause before that, in milliseconds.
const MAX_RETRIES = 3;
const RETRY_PAUSE = 50;

export interface IdentifiedDrive extends DriveKind {
  /** One of `keyTypes`. It decides which variant of its firmware package the drive needs. */
  keyType: string;
}

/** True if the drive is a controller whose boot loader has only just started, and can't tell yet which one it is. */
function isStarting({ ret, deviceDesc = '' }: DriveAnswer): boolean {
  const hasBootLoader = /br2[37]uboot/i.test(deviceDesc);
  const isFinalAnswer = [SUCCESS, WRONG_KEY_TYPE, WRONG_CHIP].includes(ret);
  return hasBootLoader && !isFinalAnswer;
}

/** Asks a drive which controller it is, supposing that it has this key type and chip. */
async function queryAs(
  library: DriveLibrary,
  letter: string,
  keyType: string,
  chip: string,
): Promise<DriveAnswer> {
  // The drive only answers while a package for its key type and chip is loaded.
  const probePackage = getCommonPackageUfwPackage(keyType, chip);
  await library.loadFirmware(getDfuPath(probePackage.Path));
  let answer = await library.query(letter);
  for (let retries = 0; isStarting(answer) && retries < MAX_RETRIES; retries++) {
    await sleep(RETRY_PAUSE);
    answer = await library.query(letter);
  }
  log.debug('drive asked', { drive: letter, keyType, chip, ...answer });
  return answer;
}

/**
 * Asks a drive which controller it is, supposing that it has this chip, with one key type after the other. Undefined if
 * all key types are wrong.
 */
async function queryForChip(
  library: DriveLibrary,
  letter: string,
  chip: string,
): Promise<(DriveAnswer & { keyType: string }) | undefined> {
  for (const keyType of keyTypes) {
    const answer = await queryAs(library, letter, keyType, chip);
    if (answer.ret !== WRONG_KEY_TYPE) return { ...answer, keyType };
  }
  return undefined;
}

/** Finds out which controller the drive with this letter is. Undefined if it's no controller, or not ready. */
export async function identifyDrive(
  library: DriveLibrary,
  letter: string,
): Promise<IdentifiedDrive | undefined> {
  for (const chip of chips) {
    const answer = await queryForChip(library, letter, chip);
    // Only this answer leads to the next chip. If all key types were wrong, there is no answer, and the search ends.
    if (answer?.ret === WRONG_CHIP) continue;
    if (answer?.ret !== SUCCESS) return undefined;
    const { pid: productName = '', vid: versionId = '', keyType } = answer;
    // The NUL at the end of a version id belongs to it, and `trim` doesn't remove it.
    return { productName: productName.trim(), versionId: versionId.trim(), keyType };
  }
  return undefined;
}
