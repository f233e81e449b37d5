import { EventEmitter } from 'node:events';
import { modesOf, type Match } from '../../devices/catalogue/mode-lookup.ts';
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
  /** Editions that need firmware of their own have it under numbers with another end. */
  assumeEdition(ids, info) {
    const end = (info[1]! % 16).toString(16);
    const packageOf = ({ PackedFirmware }: Match['mode']) => [PackedFirmware].flat()[0];
    return modesOf(ids).find(({ mode }) => packageOf(mode)?.Version.endsWith(end))?.mode.DeviceTypeId ?? 0;
  },
  firmwareProgress: (...progress) => nativeFirmware.emit('progress', ...progress),
};
