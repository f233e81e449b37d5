import { extname } from 'node:path';
import { dialog } from 'electron';
import { deviceUpdates } from '../../devices/firmware/device-updates.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import type { Ability, Served } from '../native-model.ts';
import type { Library } from './places.ts';

/** The controller takes a file that the user picks, as long as it is of the right kind. */
export function firmwareFile({ deviceId, editor, startUpdate }: Served<Library>): Ability {
  const tell = (eventName: 'SelectFileToUpdateFailed' | 'SelectFileToUpdateCancelled'): void =>
    deviceEventEmitter.emit('deviceEventForward', { deviceId, eventName, payload: {} });

  async function pickFile(): Promise<void> {
    if (!deviceUpdates.ask(deviceId)) return;
    const extension = extname(editor.record?.dfuPackageInfo?.Path ?? '');
    const { filePaths } = await dialog.showOpenDialog({
      filters: [{ name: `${extension.slice(1).toUpperCase()} Files`, extensions: [extension.slice(1)] }],
      properties: ['openFile'],
    });
    const [file] = filePaths;
    log.info('selectFileAndUpdate', deviceId, file);
    if (!file) return tell('SelectFileToUpdateCancelled');
    if (extension && extname(file).toLowerCase() === extension) return startUpdate(true, file);
    deviceEventEmitter.emit('promptMsg', 'UpdateFailed');
    tell('SelectFileToUpdateFailed');
  }

  return { requests: { reqSelectFileToUpdate: pickFile } };
}
