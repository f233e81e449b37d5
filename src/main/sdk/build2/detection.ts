import { EventEmitter } from 'node:events';
import { modesOf } from '../../devices/catalogue/mode-lookup.ts';
import type { DetectionRules } from '../connections.ts';
import { build2, bindBuild2 } from './functions.ts';
import type { Library } from './stored-records.ts';

/** The progress in percent of the update that the library carries out. It has failed if the status is below 0. */
export const nativeUpdates = new EventEmitter<{ progress: [progress: number, status: number] }>();

export const detection2: DetectionRules<Library> = {
  build: build2,
  bind: bindBuild2,
  async identify(library, handle) {
    const type = await library.GetDeviceType(handle);
    return type && [type.at(-1)];
  },
  assumeEdition(ids, info) {
    const editions = modesOf(ids).map(({ mode }) => ({
      id: mode.DeviceTypeId,
      version: [mode.PackedFirmware].flat()[0]?.Version ?? '',
    }));
    const hasFirmwareByEdition = new Set(editions.map(({ version }) => version)).size > 1;
    if (hasFirmwareByEdition && !info) return undefined;
    // The last digit of the installed version tells for which edition the firmware is.
    const lastDigit = ((info?.[1] ?? 0) % 16).toString(16);
    return (editions.find(({ version }) => version.endsWith(lastDigit)) ?? editions[0])?.id;
  },
  firmwareProgress: (...progress) => nativeUpdates.emit('progress', ...progress),
};
