import type { DetectionRules } from '../connections.ts';
import { build1, bindBuild1, type Library } from './functions.ts';
import { restartAfterUpdate } from './restart-after-update.ts';

export const detection1: DetectionRules<Library> = {
  build: build1,
  bind: bindBuild1,
  async identify(library, handle) {
    // A controller can have two handles: one for its settings, and one that is only for updates.
    const isOnlyForUpdates = await library.IsFirmwareUpdateSupported(handle);
    if (isOnlyForUpdates) return 'only for updates';
    const info = await library.GetDeviceInfo(handle);
    if (!info) return null;
    // The record begins with the number of the model, and ends with that of the edition.
    return { deviceTypeId: info.at(0), deviceTypeThemeId: info.at(-1) };
  },
  restartProgramFor: restartAfterUpdate,
};
