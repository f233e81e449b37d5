import type { Build } from '../arrivals.ts';
import { beginAnewFor } from './begin-anew.ts';
import { build1, tovaniV1Binding, type Library } from './functions.ts';

export const arrivals1: Build<Library> = {
  build: build1,
  bind: tovaniV1Binding,
  async identify(library, handle) {
    if (await library.IsFirmwareUpdateSupported(handle)) return [];
    const info = await library.GetDeviceInfo(handle);
    return info && [info.at(0), info.at(-1)];
  },
  beginAnewFor,
};
