import { EventEmitter, once } from 'node:events';
import { sleep } from '#common/times.ts';
import { findMode, type DeviceIds, type TypeId } from '../devices/catalogue/mode-lookup.ts';
import type { DriverName } from '../devices/catalogue/types.ts';
import type { Service } from '../devices/device-services.ts';
import { commanderProxy, getCommanderProxy } from '../devices/live-drivers.ts';
import { load } from '../devices/load-device.ts';
import { listUsbDevices, watchUsb } from '../devices/usb-port.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import { Turns } from '../support/turns.ts';
import { build1, tovaniV1Binding } from './build1/functions.ts';
import { build2, tovaniZ8M2Binding } from './build2/functions.ts';
import { insist } from './insist.ts';
import type { NativeAnswer, NativeCall } from '../support/native-library.ts';
import { openSdk, type Sdk, type SdkBuild, type SdkListener } from './library/sdk.ts';
import { INVALID_DEVICE } from './library/status.ts';

/** What a driver gets: the library's functions, and the number by which they know its controller. */
export interface NativeDevice<Library> {
  /** Refuses everything once the controller has left. */
  library: Library;
  handle: number;
}

/** Some calls don't name a controller. With several of a model, the library then means the one that came first. */
export interface ArrivedDevice<Library> extends NativeDevice<Library> {
  isFirst(): boolean;
  /** Resolves at once when the others have left, or this one. */
  untilFirst(): Promise<void>;
  /** For an update: until it has ended, all other calls to the controller wait. */
  alone(update: (library: Library) => Promise<void>): Promise<void>;
}

interface Present {
  path: string;
  /** Once it is known. */
  driver?: DriverName;
  takesFirmware?: boolean;
}

/** How far an update by the library has come, up to 100; with a status below 0 it has failed. */
export const nativeFirmware = new EventEmitter<{ progress: [progress: number, status: number] }>();

interface Identified {
  GetHardwareID(handle: number): Promise<Pick<DeviceIds, 'vendorId' | 'productId'> | null>;
}

interface Build<Library> extends Pick<SdkListener, 'firmwareProgress'> {
  build: SdkBuild;
  bind(sdk: Sdk): Library;
  /** The model's number and the edition's, none for a handle that no driver needs, and null without an answer. */
  identify(library: Library, handle: number): Promise<[] | [model: TypeId, edition?: TypeId] | null>;
}

const refuse = async ({ values }: NativeCall): Promise<NativeAnswer> => ({
  result: INVALID_DEVICE,
  blocks: values.filter((value) => value instanceof Uint8Array),
});

/** A controller that has just come is not ready for questions. */
const SETTLING = 50;
const BEFORE_NEXT_TRY = 500;

/** Loads the library as soon as there is a controller that needs it, and binds each one to its driver. */
function serviceFor<Library extends Identified>(row: Build<Library>): Service {
  const { build, bind, identify, firmwareProgress } = row;
  /** By their handles, in the order in which they came. */
  const present = new Map<number, Present>();
  const news = new EventEmitter<{ change: [] }>().setMaxListeners(0);
  let monitoring = new AbortController();
  let opening: Promise<Sdk> | undefined;
  const turns = new Turns();

  /** Without a handle, a call would go to the next one of the model once this one has left. */
  const libraryFor = async (handle: number, isUpdate = false): Promise<Library> => {
    const sdk = await opening!;
    return bind({
      async call(call) {
        while (!isUpdate && present.get(handle)?.takesFirmware) await once(news, 'change');
        return turns.take(async () => (present.has(handle) ? sdk.call(call) : refuse(call)));
      },
    });
  };

  async function callAlone(handle: number, update: (library: Library) => Promise<void>): Promise<void> {
    const takeFirmware = (takesFirmware: boolean): void => {
      Object.assign(present.get(handle) ?? {}, { takesFirmware });
      news.emit('change');
    };
    takeFirmware(true);
    try {
      await update(await libraryFor(handle, true));
    } finally {
      takeFirmware(false);
    }
  }

  /** One that has not told its model yet can be of any. */
  function isFirst(handle: number): boolean {
    const driver = present.get(handle)?.driver;
    const others = [...present].filter(([, one]) => !one.driver || one.driver === driver);
    return !driver || others[0]?.[0] === handle;
  }

  async function untilFirst(handle: number): Promise<void> {
    while (!isFirst(handle)) await once(news, 'change');
  }

  async function bindDriver(handle: number, path: string, pause = SETTLING): Promise<void> {
    const { signal } = monitoring;
    await sleep(pause);
    const library = await libraryFor(handle);
    const ids = await insist(() => library.GetHardwareID(handle));
    const types = ids && (await insist(() => identify(library, handle)));
    if (!present.has(handle) || signal.aborted) return;
    // Taken for another model or edition, it would get settings and firmware that are not its own.
    if (!types) return bindDriver(handle, path, BEFORE_NEXT_TRY);
    if (!types.length) return;
    // It came back before it was missed.
    if (commanderProxy.has(path)) deviceEventEmitter.emit('deviceRemoved', path);
    const [deviceTypeId, deviceTypeThemeId] = types;
    const device = { ...ids, path, deviceTypeId, deviceTypeThemeId };
    present.set(handle, { path, driver: findMode(device)?.entry.Proxy });
    news.emit('change');
    const driver = getCommanderProxy(device);
    const native: ArrivedDevice<Library> = {
      library,
      handle,
      isFirst: () => isFirst(handle),
      untilFirst: () => untilFirst(handle),
      alone: (update) => callAlone(handle, update),
    };
    if (driver) void load(device, driver, async () => driver.bindDevice?.(native));
  }

  /** Whichever handle the library names, none of the controller's works any more. */
  function leave(path: string): void {
    const handles = [...present.keys()].filter((handle) => present.get(handle)!.path === path);
    if (!handles.length) return;
    for (const handle of handles) present.delete(handle);
    deviceEventEmitter.emit('deviceRemoved', path);
    news.emit('change');
  }

  const open = (): Promise<Sdk> =>
    openSdk(build, {
      deviceChanged({ handle, deviceId, isPresent }) {
        const path = String(deviceId);
        if (!isPresent) return leave(path);
        present.set(handle, { path });
        void bindDriver(handle, path);
      },
      firmwareProgress,
    });

  function openFor(device: DeviceIds): void {
    const driver = findMode(device)?.entry.Proxy;
    if (!driver || !build.drivers.includes(driver) || opening) return;
    opening = open();
    opening.catch((error) => {
      log.error('native library not loaded', error);
      opening = undefined;
    });
  }

  return {
    name: build.file,
    async start() {
      monitoring = new AbortController();
      for (const [handle, { path }] of present) void bindDriver(handle, path);
      await watchUsb({ arrived: openFor, left: () => undefined }, monitoring.signal);
      for (const device of await listUsbDevices()) openFor(device);
    },
    stop: () => monitoring.abort(),
  };
}

/** One for each build of the library. */
export const nativeServices: readonly Service[] = [
  serviceFor({
    build: build1,
    bind: tovaniV1Binding,
    async identify(library, handle) {
      if (await library.IsFirmwareUpdateSupported(handle)) return [];
      const info = await library.GetDeviceInfo(handle);
      return info && [info.at(0), info.at(-1)];
    },
  }),
  serviceFor({
    build: build2,
    bind: tovaniZ8M2Binding,
    async identify(library, handle) {
      const type = await library.GetDeviceType(handle);
      return type && [type.at(-1)];
    },
    firmwareProgress: (...progress) => nativeFirmware.emit('progress', ...progress),
  }),
];
