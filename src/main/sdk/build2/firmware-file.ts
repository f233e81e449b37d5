import { extname } from 'node:path';
import { dialog } from 'electron';
import { updateLedger } from '../../devices/firmware/update-ledger.ts';
import { isAsked } from '../../devices/firmware/update-steps.ts';
import { log } from '../../support/log.ts';
import type { Ability, Served } from '../native-model.ts';
import type { Library } from './places.ts';

/** The controller takes a file that the user picks, as long as it is of the right kind. */
export function firmwareFile({ deviceId, editor, startUpdate }: Served<Library>): Ability {
  async function pickFile(): Promise<void> {
    const update = updateLedger.ask(deviceId, true);
    if (!update) return;
    const extension = extname(editor.record?.dfuPackageInfo?.Path ?? '');
    const { filePaths } = await dialog.showOpenDialog({
      filters: [{ name: `${extension.slice(1).toUpperCase()} Files`, extensions: [extension.slice(1)] }],
      properties: ['openFile'],
    });
    const [file] = filePaths;
    log.info('selectFileAndUpdate', deviceId, file);
    // The controller may have left meanwhile.
    if (!isAsked(update)) return;
    if (!file) updateLedger.refuse(deviceId, undefined, true);
    else if (extension && extname(file).toLowerCase() === extension) startUpdate(true, file);
    else updateLedger.refuse(deviceId, 'UpdateFailed');
  }

  return { requests: { reqSelectFileToUpdate: pickFile } };
}
