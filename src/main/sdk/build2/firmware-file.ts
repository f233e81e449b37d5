import { extname } from 'node:path';
import { updateLedger } from '../../devices/firmware/update-ledger.ts';
import { isAsked } from '../../devices/firmware/update-steps.ts';
import { chooseFile } from '../../support/choose-file.ts';
import { log } from '../../support/log.ts';
import type { Ability, Served } from '../native-model.ts';
import type { Library } from './places.ts';

/** The controller takes a file that the user picks, as long as it is of the right kind. */
export function firmwareFile({ deviceId, editor, startUpdate }: Served<Library>): Ability {
  async function pickFile(): Promise<void> {
    const update = updateLedger.ask(deviceId, true);
    if (!update) return;
    const extension = extname(editor.record?.dfuPackageInfo?.Path ?? '');
    const name = `${extension.slice(1).toUpperCase()} Files`;
    const file = await chooseFile([{ name, extensions: [extension.slice(1)] }]);
    log.info('selectFileAndUpdate', deviceId, file);
    // The controller may have left meanwhile.
    if (!isAsked(update)) return;
    if (!file) updateLedger.refuse(deviceId, undefined, true);
    else if (extension && extname(file).toLowerCase() === extension) startUpdate(true, file);
    else updateLedger.refuse(deviceId, 'UpdateFailed');
  }

  return { requests: { reqSelectFileToUpdate: pickFile } };
}
