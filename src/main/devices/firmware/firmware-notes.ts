import { readFile } from 'node:fs/promises';
import type { FirmwareNotes } from '#common/records/reports.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';

/** Reads the notes on what is new in each firmware package. Resolves to an empty object if they are missing. */
export async function firmwareNotes(): Promise<FirmwareNotes> {
  try {
    return JSON.parse(await readFile(getDfuPath('release-notes.json'), 'utf8')) as FirmwareNotes;
  } catch (error) {
    log.warn('no notes on new firmware', error);
    return {};
  }
}
