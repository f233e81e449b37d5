import type { DetectionRules } from '../connections.ts';
import { build1, bindBuild1, type Library } from './functions.ts';
import { restartAfterUpdate } from './restart-after-update.ts';

export const detection1: DetectionRules<Library> = {
  build: build1,
  bind: bindBuild1,
  async identify(library, handle) {
    // Such a handle is only for updates. The same controller has another one for its settings.
    if (await library.IsFirmwareUpdateSupported(handle)) return [];
    const info = await library.GetDeviceInfo(handle);
    return info && [info.at(0), info.at(-1)];
  },
  restartProgramFor: restartAfterUpdate,
};
