import { sleep } from '#common/times.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';
import { getCommonPackageUfwPackage } from '../catalogue/drive-packages.ts';
import type { DriveAnswer, DriveLibrary } from './drive-library.ts';

/** A controller answers to the keys and the chip that it was made with. */
const keyTypes = ['Key', 'No_Key', 'YQ', 'HV'];
const chips = ['695', 'AD160', 'AC632N', 'JL703N'];

const OTHER_KEY = -3;
const OTHER_CHIP = -25;
const MOST_RETRIES = 3;
const BEFORE_RETRY = 50;

export interface IdentifiedDrive {
  productName: string;
  versionId: string;
  keyType: string;
}

const isLoader = ({ deviceDesc = '' }: DriveAnswer): boolean => /br2[37]uboot/i.test(deviceDesc);
/** Its loader is there, but doesn't know yet what it is. */
const isStarting = (answer: DriveAnswer): boolean =>
  isLoader(answer) && answer.ret !== 0 && answer.ret !== OTHER_KEY;

/** What a drive is that takes firmware. Nothing for any other drive. */
export async function identifyDrive(
  library: DriveLibrary,
  drive: string,
): Promise<IdentifiedDrive | undefined> {
  for (let [key, chip] = [0, 0]; ;) {
    const keyType = keyTypes[key]!;
    await library.loadFirmware(getDfuPath(getCommonPackageUfwPackage(keyType, chips[chip]).Path));
    let answer = await library.query(drive);
    log.debug('drive asked', { drive, keyType, chip: chips[chip], ...answer });
    if (answer.ret === OTHER_CHIP && chips[chip + 1]) [key, chip] = [0, chip + 1];
    else if (answer.ret === OTHER_KEY && keyTypes[key + 1]) key += 1;
    else {
      for (let tries = 0; isStarting(answer) && tries < MOST_RETRIES; tries++) {
        await sleep(BEFORE_RETRY);
        answer = await library.query(drive);
      }
      if (answer.ret !== 0 && !isStarting(answer)) return undefined;
      const { pid = '', vid = '' } = answer;
      // A version id can end with a NUL that belongs to it.
      return { productName: pid.trim(), versionId: vid.trim(), keyType };
    }
  }
}
