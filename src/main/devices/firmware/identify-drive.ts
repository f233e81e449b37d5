import { sleep } from '#common/times.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';
import { getCommonPackageUfwPackage, type DriveKind } from '../catalogue/drive-packages.ts';
import { chips, keyTypes } from '../catalogue/package-variants.ts';
import type { DriveAnswer, DriveLibrary } from './drive-library.ts';

const SUCCESS = 0;
const OTHER_KEY = -3;
const OTHER_CHIP = -25;
const MOST_RETRIES = 3;
const BEFORE_RETRY = 50;

export interface IdentifiedDrive extends DriveKind {
  keyType: string;
}

/** The controller's loader is there, but doesn't know yet what it is. */
const isStarting = ({ ret, deviceDesc = '' }: DriveAnswer): boolean =>
  /br2[37]uboot/i.test(deviceDesc) && ![SUCCESS, OTHER_KEY, OTHER_CHIP].includes(ret);

async function ask(
  library: DriveLibrary,
  drive: string,
  keyType: string,
  chip: string,
): Promise<DriveAnswer> {
  await library.loadFirmware(getDfuPath(getCommonPackageUfwPackage(keyType, chip).Path));
  let answer = await library.query(drive);
  for (let tries = 0; isStarting(answer) && tries < MOST_RETRIES; tries++) {
    await sleep(BEFORE_RETRY);
    answer = await library.query(drive);
  }
  log.debug('drive asked', { drive, keyType, chip, ...answer });
  return answer;
}

/** What a drive is that takes firmware. Nothing for any other drive, or for one that isn't ready. */
export async function identifyDrive(
  library: DriveLibrary,
  drive: string,
): Promise<IdentifiedDrive | undefined> {
  let [key, chip] = [0, 0];
  for (;;) {
    const keyType = keyTypes[key]!;
    const { ret, pid = '', vid = '' } = await ask(library, drive, keyType, chips[chip]!);
    if (ret === OTHER_CHIP && chips[chip + 1]) [key, chip] = [0, chip + 1];
    else if (ret === OTHER_KEY && keyTypes[key + 1]) key += 1;
    // A version id can end with a NUL that belongs to it.
    else return ret === SUCCESS ? { productName: pid.trim(), versionId: vid.trim(), keyType } : undefined;
  }
}
