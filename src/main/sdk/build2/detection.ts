import { EventEmitter } from 'node:events';
import { findModes } from '../../devices/catalogue/mode-lookup.ts';
import type { DetectionRules } from '../connections.ts';
import { build2, bindBuild2 } from './functions.ts';
import type { Library } from './stored-records.ts';

/** Reports the progress of firmware updates, in percent. A status below 0 means that the update has failed. */
export const nativeUpdates = new EventEmitter<{ progress: [progress: number, status: number] }>();

export const detection2: DetectionRules<Library> = {
  build: build2,
  bind: bindBuild2,
  async identify(library, handle) {
    const types = await library.GetDeviceType(handle);
    // The second byte is the edition. The USB ids already tell the model.
    return types && { deviceTypeId: types[1] };
  },
  /**
   * Guesses the edition from the firmware. The versions for two editions differ only in their last digit, such as 1180
   * and 1181.
   */
  assumeTypeId(ids, infoBytes) {
    const editions = findModes(ids).map(({ mode }) => {
      // `PackedFirmware` is one package or a list of them.
      const [firmwarePackage] = [mode.PackedFirmware].flat();
      return { typeId: mode.DeviceTypeId, version: firmwarePackage?.Version ?? '' };
    });
    const [firstEdition] = editions;
    const versions = new Set(editions.map(({ version }) => version));
    const canTellApart = versions.size > 1;
    if (!canTellApart) return firstEdition?.typeId;
    if (!infoBytes) return undefined;
    // The lower half of the second byte is the last digit of the installed version.
    const lastDigit = (infoBytes[1]! % 16).toString(16);
    const matchingEdition = editions.find(({ version }) => version.endsWith(lastDigit));
    return (matchingEdition ?? firstEdition)?.typeId;
  },
  firmwareProgress: (...progress) => nativeUpdates.emit('progress', ...progress),
};
