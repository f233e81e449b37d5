import { extname } from 'node:path';
import { updateLedger } from '../../devices/firmware/update-ledger.ts';
import { isRequested } from '../../devices/firmware/update-steps.ts';
import { chooseFile } from '../../support/choose-file.ts';
import { log } from '../../support/log.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import type { Library } from './stored-records.ts';

/**
 * Updates the controller with a file that the player chooses. Its extension must be that of the model's own package.
 */
export function firmwareFile({ deviceId, editor, startUpdate }: AbilityContext<Library>): Ability {
  async function chooseAndUpdate(): Promise<void> {
    const update = updateLedger.request(deviceId, true);
    if (!update) return;
    const extension = extname(editor.record?.dfuPackageInfo?.Path ?? '');
    const name = `${extension.slice(1).toUpperCase()} Files`;
    const file = await chooseFile([{ name, extensions: [extension.slice(1)] }]);
    log.info('selectFileAndUpdate', deviceId, file);
    // The controller may have been disconnected while the dialog was open.
    if (!isRequested(update)) return;
    if (!file) updateLedger.refuse(deviceId, undefined, true);
    else if (extension && extname(file).toLowerCase() === extension) startUpdate(true, file);
    else updateLedger.refuse(deviceId, 'UpdateFailed');
  }

  return { requests: { reqSelectFileToUpdate: chooseAndUpdate } };
}
