import { readFile } from 'node:fs/promises';
import type { FirmwareNotes } from '#common/records/reports.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';

/** What is new in each firmware. Empty if the release was built without such notes. */
export async function firmwareNotes(): Promise<FirmwareNotes> {
  try {
    return JSON.parse(await readFile(getDfuPath('release-notes.json'), 'utf8')) as FirmwareNotes;
  } catch (error) {
    log.warn('no notes on new firmware', error);
    return {};
  }
}
