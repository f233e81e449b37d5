import { extname } from 'node:path';
import { updateLedger } from '../../devices/firmware/update-ledger.ts';
import { isRequested } from '../../devices/firmware/update-steps.ts';
import { chooseFile } from '../../support/choose-file.ts';
import { log } from '../../support/log.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import type { Library } from './stored-records.ts';

/** Returns the extension in small letters and without the dot. */
function extensionOf(path: string): string {
  return extname(path).slice(1).toLowerCase();
}

/** Lets the player choose a firmware file. It must have the same extension as the model's own package. */
export function firmwareFile({ deviceId, editor, startUpdate }: AbilityContext<Library>): Ability {
  async function chooseFileAndUpdate(): Promise<void> {
    // The player has asked for this update, in a dialog that shows its progress.
    const isInDialog = true;
    const update = updateLedger.request(deviceId, { isInDialog });
    const isAlreadyUpdating = !update;
    if (isAlreadyUpdating) return;
    const packagePath = editor.deviceRecord?.dfuPackageInfo?.Path ?? '';
    const extension = extensionOf(packagePath);
    const file = await chooseFile([{ name: `${extension.toUpperCase()} Files`, extensions: [extension] }]);
    log.info('selectFileAndUpdate', deviceId, file);
    // While the player was choosing a file, the controller may have been disconnected, which ends the update.
    if (!isRequested(update)) return;
    if (!file) return updateLedger.cancel(deviceId);
    const hasRightExtension = extension !== '' && extensionOf(file) === extension;
    if (hasRightExtension) startUpdate(isInDialog, file);
    else updateLedger.refuse(deviceId, 'UpdateFailed');
  }

  return { requests: { reqSelectFileToUpdate: chooseFileAndUpdate } };
}
