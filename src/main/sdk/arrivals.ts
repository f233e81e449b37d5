import { EventEmitter, once } from 'node:events';
import { sleep } from '#common/times.ts';
import {
  findMode,
  modesOf,
  type DeviceIds,
  type Match,
  type TypeId,
} from '../devices/catalogue/mode-lookup.ts';
import type { DriverName } from '../devices/catalogue/types.ts';
import type { Service } from '../devices/device-services.ts';
import { commanderProxy, getCommanderProxy } from '../devices/live-drivers.ts';
import { load } from '../devices/load-device.ts';
import { listUsbDevices, watchUsb } from '../devices/usb-port.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import { beginAnewFor } from './build1/begin-anew.ts';
import { build1, tovaniV1Binding } from './build1/functions.ts';
import { build2, tovaniZ8M2Binding } from './build2/functions.ts';
import { insist } from './insist.ts';
import type { NativeAnswer, NativeCall } from '../support/native-library.ts';
import { CallQueue, SILENCE } from './library/call-queue.ts';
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

/** One controller behind a handle. If that is bound anew, there is another one. */
interface Present {
  path: string;
  /** Once it is known. */
  driver?: DriverName;
  takesFirmware?: boolean;
  /** It may have left. Until that is known, it is asked for nothing else, but keeps its place. */
  isMissed?: true;
}

/** How far an update by the library has come, up to 100; with a status below 0 it has failed. */
export const nativeFirmware = new EventEmitter<{ progress: [progress: number, status: number] }>();

type Ids = Pick<DeviceIds, 'vendorId' | 'productId'>;
/** The model's number and the edition's, or what tells both. */
type Types = readonly [deviceTypeId: TypeId, deviceTypeThemeId?: TypeId];

interface Identified {
  GetHardwareID(handle: number): Promise<Ids | null>;
  GetDeviceInfo(handle: number): Promise<Uint8Array | null>;
}

interface Build<Library> extends Pick<SdkListener, 'firmwareProgress'> {
  build: SdkBuild;
  bind(sdk: Sdk): Library;
  /** None for a handle that no driver needs, and null without an answer. */
  identify(library: Library, handle: number): Promise<[] | Types | null>;
  /** The edition that one counts as which doesn't answer. Taken for another model, it would get settings that are not its own. */
  assumeEdition?(ids: Ids, info: Uint8Array | null): TypeId;
  /** Hears of one that has not answered for long, and counts as nothing. */
  unidentified?(ids: Ids): void;
}

const refuse = async ({ values }: NativeCall): Promise<NativeAnswer> => ({
  result: INVALID_DEVICE,
  blocks: values.filter((value) => value instanceof Uint8Array),
});

/** A controller that has just come is not ready for questions. */
const SETTLING = 50;
const BEFORE_NEXT_TRY = 500;
/** For one that keeps the library waiting, the pause doubles each time. */
const LONGEST_PAUSE = 8000;
/** So long the player waits for a controller without being told why. */
const PATIENCE = 3000;
/** One that is served already can lack the answer. */
const LONGEST_REST = 3_600_000;

/** Loads the library as soon as there is a controller that needs it, and binds each one to its driver. */
function serviceFor<Library extends Identified>(row: Build<Library>): Service {
  const { build, bind, identify, firmwareProgress } = row;
  /** By their handles, in the order in which they came. */
  const present = new Map<number, Present>();
  const news = new EventEmitter<{ change: [] }>().setMaxListeners(0);
  let monitoring = new AbortController();
  let opening: Promise<Sdk> | undefined;
  const queue = new CallQueue();

  /** Without a handle, a call would go to the next one of the model once this one has left. */
  function libraryFor(handle: number, one: Present, sdk: Sdk, isUpdate = false): Library {
    const isThere = (): boolean => present.get(handle) === one && !one.isMissed;
    const enter = queue.entranceFor(async (call) => (isThere() ? sdk.call(call) : refuse(call)));
    return bind({
      async call(call) {
        while (!isUpdate && one.takesFirmware && isThere()) await once(news, 'change');
        return enter(call);
      },
    });
  }

  async function callAlone(
    handle: number,
    one: Present,
    update: (library: Library) => Promise<void>,
  ): Promise<void> {
    const takeFirmware = (takesFirmware: boolean): void => {
      Object.assign(one, { takesFirmware });
      news.emit('change');
    };
    takeFirmware(true);
    try {
      await update(libraryFor(handle, one, await opening!, true));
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

  async function bindDriver(handle: number, one: Present): Promise<void> {
    const { signal } = monitoring;
    const library = libraryFor(handle, one, await opening!);
    const isThere = (): boolean => present.get(handle) === one && !signal.aborted;
    await sleep(SETTLING);
    const arrival = performance.now();
    let isAwaited = true;
    let pause = BEFORE_NEXT_TRY;
    while (isThere()) {
      const begin = performance.now();
      const ids = await insist(() => library.GetHardwareID(handle));
      // Even one that tells no more has its own model, and keeps no other waiting.
      one.driver ??= ids ? modesOf(ids)[0]?.entry.Proxy : undefined;
      const types = ids && (await insist(() => identify(library, handle)));
      if (!isThere()) return;
      if (types) return types.length ? serve(handle, one, library, ids!, types) : undefined;
      const waited = performance.now() - arrival;
      if (ids && row.assumeEdition && waited > BEFORE_NEXT_TRY) {
        const edition = row.assumeEdition(ids, await insist(() => library.GetDeviceInfo(handle)));
        if (!isThere()) return;
        serve(handle, one, library, ids, [edition]);
        return awaitEdition(handle, one, library, ids, edition, isThere);
      }
      if (ids && isAwaited && waited > PATIENCE) {
        isAwaited = false;
        row.unidentified?.(ids);
      }
      if (performance.now() - begin > SILENCE) pause = Math.min(2 * pause, LONGEST_PAUSE);
      await sleep(pause);
    }
  }

  /** One that was too busy to tell its edition comes anew as that, so that it gets its own firmware. */
  async function awaitEdition(
    handle: number,
    one: Present,
    library: Library,
    ids: Ids,
    assumed: TypeId,
    isThere: () => boolean,
  ): Promise<void> {
    const editions = new Set(modesOf(ids).map(({ mode }) => mode.DeviceTypeId));
    for (let pause = BEFORE_NEXT_TRY; editions.size > 1; pause = Math.min(2 * pause, LONGEST_REST)) {
      await sleep(pause);
      if (!isThere()) return;
      const types = await identify(library, handle);
      if (!types?.length) continue;
      if (types[0] === assumed) return;
      await commanderProxy.get(one.path)?.finish?.();
      return isThere() ? serve(handle, one, library, ids, types) : undefined;
    }
  }

  function serve(
    handle: number,
    one: Present,
    library: Library,
    ids: Ids,
    [deviceTypeId, deviceTypeThemeId]: Types,
  ): void {
    const { path } = one;
    // It came back before it was missed.
    if (commanderProxy.has(path)) deviceEventEmitter.emit('deviceRemoved', path);
    for (const [other, { path: its, driver }] of present)
      if (its === path && driver && other !== handle) present.delete(other);
    const device = { ...ids, path, deviceTypeId, deviceTypeThemeId };
    one.driver = findMode(device)?.entry.Proxy;
    news.emit('change');
    const driver = getCommanderProxy(device);
    const native: ArrivedDevice<Library> = {
      library,
      handle,
      isFirst: () => isFirst(handle),
      untilFirst: () => untilFirst(handle),
      alone: (update) => callAlone(handle, one, update),
    };
    if (driver) void load(device, driver, async () => driver.bindDevice?.(native));
  }

  function arrive(handle: number, path: string): void {
    const one = { path };
    present.set(handle, one);
    void bindDriver(handle, one);
  }

  /** Only its id tells who has left, and that controller can be back already. So its handles are tried once more. */
  function leave(path: string): void {
    const left = [...present].filter(([, one]) => one.path === path && !one.isMissed);
    if (!left.length) return;
    for (const [handle, one] of left) void lookFor(handle, { ...one, isMissed: true });
    deviceEventEmitter.emit('deviceRemoved', path);
  }

  async function lookFor(handle: number, one: Present): Promise<void> {
    present.set(handle, one);
    const sdk = await opening!;
    const library = bind({ call: queue.entranceFor((call) => sdk.call(call)) });
    const isBack =
      (await insist(() => identify(library, handle))) ?? (await insist(() => library.GetDeviceInfo(handle)));
    if (present.get(handle) !== one) return;
    if (isBack) arrive(handle, one.path);
    else present.delete(handle);
    news.emit('change');
  }

  const open = (): Promise<Sdk> =>
    openSdk(build, {
      deviceChanged({ handle, deviceId, isPresent }) {
        if (isPresent) arrive(handle, String(deviceId));
        else leave(String(deviceId));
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
      for (const [handle, one] of present) void bindDriver(handle, one);
      await watchUsb({ arrived: openFor, left: () => undefined }, monitoring.signal);
      for (const device of await listUsbDevices()) openFor(device);
    },
    stop: () => monitoring.abort(),
  };
}

/** Editions that need firmware of their own have it under numbers with another end. */
function editionByFirmware(ids: Ids, info: Uint8Array | null): TypeId {
  const end = String((info?.[1] ?? 0) % 16);
  const packageOf = ({ PackedFirmware }: Match['mode']) => [PackedFirmware].flat()[0];
  return modesOf(ids).find(({ mode }) => packageOf(mode)?.Version.endsWith(end))?.mode.DeviceTypeId ?? 0;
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
    unidentified(ids) {
      if (!beginAnewFor(ids)) deviceEventEmitter.emit('promptMsg', 'PleaseReconnectDevice');
    },
  }),
  serviceFor({
    build: build2,
    bind: tovaniZ8M2Binding,
    async identify(library, handle) {
      const type = await library.GetDeviceType(handle);
      return type && [type.at(-1)];
    },
    assumeEdition: editionByFirmware,
    firmwareProgress: (...progress) => nativeFirmware.emit('progress', ...progress),
  }),
];
