import { EventEmitter } from 'node:events';
import { modesOf } from '../../devices/catalogue/mode-lookup.ts';
import type { Build } from '../arrivals.ts';
import { build2, tovaniZ8M2Binding } from './functions.ts';
import type { Library } from './places.ts';

/** How far an update by the library has come, up to 100; with a status below 0 it has failed. */
export const nativeFirmware = new EventEmitter<{ progress: [progress: number, status: number] }>();

export const arrivals2: Build<Library> = {
  build: build2,
  bind: tovaniZ8M2Binding,
  async identify(library, handle) {
    const type = await library.GetDeviceType(handle);
    return type && [type.at(-1)];
  },
  assumeEdition(ids, info) {
    const editions = modesOf(ids).map(({ mode }) => ({
      id: mode.DeviceTypeId,
      version: [mode.PackedFirmware].flat()[0]?.Version ?? '',
    }));
    const differ = new Set(editions.map(({ version }) => version)).size > 1;
    if (differ && !info) return undefined;
    // Firmware that is not for all has numbers with another end.
    const end = ((info?.[1] ?? 0) % 16).toString(16);
    return (editions.find(({ version }) => version.endsWith(end)) ?? editions[0])?.id;
  },
  firmwareProgress: (...progress) => nativeFirmware.emit('progress', ...progress),
};
