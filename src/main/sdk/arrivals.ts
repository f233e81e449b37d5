import { EventEmitter, once } from 'node:events';
import { growingPause, sleep } from '#common/times.ts';
import { findMode, modesOf, type DeviceIds, type TypeId } from '../devices/catalogue/mode-lookup.ts';
import type { DriverName } from '../devices/catalogue/types.ts';
import type { Service } from '../devices/device-services.ts';
import { commanderProxy, getCommanderProxy } from '../devices/live-drivers.ts';
import { load } from '../devices/load-device.ts';
import { listUsbDevices, watchUsb } from '../devices/usb-port.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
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

type Ids = Pick<DeviceIds, 'vendorId' | 'productId'>;
/** The model's number and the edition's, or what tells both. */
type Types = readonly [deviceTypeId: TypeId, deviceTypeThemeId?: TypeId];

interface Identified {
  GetHardwareID(handle: number): Promise<Ids | null>;
  GetDeviceInfo(handle: number): Promise<Uint8Array | null>;
}

/** What is known of a build's controllers when they arrive. */
export interface Build<Library> extends Pick<SdkListener, 'firmwareProgress'> {
  build: SdkBuild;
  bind(sdk: Sdk): Library;
  /** None for a handle that no driver needs, and null without an answer. */
  identify(library: Library, handle: number): Promise<[] | Types | null>;
  /** The edition that one counts as which doesn't tell it. None where it could then get another one's firmware. */
  assumeEdition?(ids: Ids, info: Uint8Array | null): TypeId | undefined;
  /** True where the program begins anew for one that has not answered for long. Otherwise the player is told. */
  beginAnewFor?(ids: Ids): boolean;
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

/** What the controllers of one build share. */
interface Shared<Library extends Identified> {
  row: Build<Library>;
  sdk: Sdk;
  queue: CallQueue;
  /** By their handles, in the order in which they came. */
  present: Map<number, Arrival<Library>>;
  news: EventEmitter<{ change: [] }>;
}

/** One controller behind a handle, until it leaves. If that is bound anew, there is another one. */
class Arrival<Library extends Identified> implements ArrivedDevice<Library> {
  readonly library: Library;
  /** Of its model, once that is known. */
  #driver: DriverName | undefined;
  readonly #leaving = new AbortController();
  #takesFirmware = false;

  constructor(
    readonly handle: number,
    readonly path: string,
    private readonly shared: Shared<Library>,
  ) {
    const enter = this.#entrance();
    this.library = shared.row.bind({
      call: async (call) => {
        while (this.#takesFirmware && !this.hasLeft) await once(shared.news, 'change');
        return enter(call);
      },
    });
  }

  get hasLeft(): boolean {
    return this.#leaving.signal.aborted;
  }

  /** Nobody reaches it any more, but until it is forgotten it keeps its place. */
  leave(): void {
    this.#leaving.abort();
    this.shared.news.emit('change');
  }

  forget(): void {
    this.shared.present.delete(this.handle);
    this.leave();
  }

  /** One that has not told its model yet can be of any. */
  isFirst(): boolean {
    const isRival = (other: Arrival<Library>): boolean => !other.#driver || other.#driver === this.#driver;
    return this.hasLeft || !this.#driver || [...this.shared.present.values()].find(isRival) === this;
  }

  async untilFirst(): Promise<void> {
    while (!this.isFirst()) await once(this.shared.news, 'change');
  }

  alone = async (update: (library: Library) => Promise<void>): Promise<void> => {
    this.#takesFirmware = true;
    try {
      await update(this.shared.row.bind({ call: this.#entrance() }));
    } finally {
      this.#takesFirmware = false;
      this.shared.news.emit('change');
    }
  };

  async isThere(): Promise<boolean> {
    const { handle, library } = this;
    const { identify } = this.shared.row;
    return !!(
      (await insist(() => identify(library, handle))) ?? (await insist(() => library.GetDeviceInfo(handle)))
    );
  }

  /** Finds out which model it is, and has it served. */
  async introduce(stopped: AbortSignal): Promise<void> {
    const { handle, library } = this;
    const { row } = this.shared;
    const signal = AbortSignal.any([this.#leaving.signal, stopped]);
    await sleep(SETTLING);
    const arrival = performance.now();
    let isAwaited = true;
    let pause = BEFORE_NEXT_TRY;
    while (!signal.aborted) {
      const begin = performance.now();
      const ids = await insist(() => library.GetHardwareID(handle));
      // Even one that tells no more has its own model, and keeps no other waiting.
      this.#driver ??= ids ? modesOf(ids)[0]?.entry.Proxy : undefined;
      const types = ids && (await insist(() => row.identify(library, handle)));
      if (signal.aborted) return;
      if (types) return types.length ? this.#serve(ids!, types) : undefined;
      const waited = performance.now() - arrival;
      if (ids && row.assumeEdition && waited > BEFORE_NEXT_TRY) {
        const edition = row.assumeEdition(ids, await insist(() => library.GetDeviceInfo(handle)));
        if (signal.aborted) return;
        if (edition !== undefined) {
          this.#serve(ids, [edition]);
          return this.#awaitEdition(ids, edition, signal);
        }
      }
      if (ids && isAwaited && waited > PATIENCE) {
        isAwaited = false;
        // Behind its receiver, it may only be off.
        const canBeOff = modesOf(ids)[0]?.mode.Mode === 'Wireless';
        if (!row.beginAnewFor?.(ids) && !canBeOff)
          deviceEventEmitter.emit('promptMsg', 'PleaseReconnectDevice');
      }
      if (performance.now() - begin > SILENCE) pause = Math.min(2 * pause, LONGEST_PAUSE);
      await sleep(pause);
    }
  }

  /** One that was too busy to tell its edition comes anew as that, so that it gets its own firmware. */
  async #awaitEdition(ids: Ids, assumed: TypeId, signal: AbortSignal): Promise<void> {
    if (new Set(modesOf(ids).map(({ mode }) => mode.DeviceTypeId)).size < 2) return;
    const pause = growingPause(BEFORE_NEXT_TRY, LONGEST_REST);
    for (await pause(); !signal.aborted; await pause()) {
      const types = await this.shared.row.identify(this.library, this.handle);
      if (!types?.length) continue;
      if (types[0] === assumed) return;
      await commanderProxy.get(this.path)?.finish?.();
      if (!signal.aborted) this.#serve(ids, types);
      return;
    }
  }

  #serve(ids: Ids, [deviceTypeId, deviceTypeThemeId]: Types): void {
    const { path } = this;
    const { present, news } = this.shared;
    // It came back before it was missed.
    if (commanderProxy.has(path)) deviceEventEmitter.emit('deviceRemoved', path);
    for (const other of present.values())
      if (other !== this && other.path === path && other.#driver) other.forget();
    const device = { ...ids, path, deviceTypeId, deviceTypeThemeId };
    this.#driver = findMode(device)?.entry.Proxy;
    news.emit('change');
    const driver = getCommanderProxy(device);
    if (driver) void load(device, driver, async () => driver.bindDevice?.(this));
  }

  /** Once it has left, a call would go to the next one of the model. */
  #entrance(): Sdk['call'] {
    const { queue, sdk } = this.shared;
    return queue.entranceFor((call) => (this.hasLeft ? refuse(call) : sdk.call(call)));
  }
}

/** Loads the library as soon as there is a controller that needs it, and binds each one to its driver. */
export function serviceFor<Library extends Identified>(row: Build<Library>): Service {
  const { build, firmwareProgress } = row;
  const present = new Map<number, Arrival<Library>>();
  let monitoring = new AbortController();
  let opening: Promise<Sdk> | undefined;
  const sdk: Sdk = { call: async (call) => (await opening!).call(call) };
  const news = new EventEmitter<{ change: [] }>().setMaxListeners(0);
  const shared = { row, sdk, queue: new CallQueue(), present, news };

  function arrive(one: Arrival<Library>): void {
    present.get(one.handle)?.leave();
    present.set(one.handle, one);
    void one.introduce(monitoring.signal);
  }

  /** Only its id tells who has left, and that controller can be back already. So its handles are tried once more. */
  function leave(path: string): void {
    const left = [...present.values()].filter((one) => one.path === path && !one.hasLeft);
    if (!left.length) return;
    for (const one of left) {
      one.leave();
      void replace(one);
    }
    deviceEventEmitter.emit('deviceRemoved', path);
  }

  async function replace(one: Arrival<Library>): Promise<void> {
    const next = new Arrival(one.handle, one.path, shared);
    const isBack = await next.isThere();
    if (present.get(one.handle) !== one) return;
    if (isBack) arrive(next);
    else one.forget();
  }

  const open = (): Promise<Sdk> =>
    openSdk(build, {
      deviceChanged({ handle, deviceId, isPresent }) {
        const path = String(deviceId);
        if (isPresent) arrive(new Arrival(handle, path, shared));
        else leave(path);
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
      for (const one of present.values()) void one.introduce(monitoring.signal);
      await watchUsb({ arrived: openFor, left: () => undefined }, monitoring.signal);
      for (const device of await listUsbDevices()) openFor(device);
    },
    stop: () => monitoring.abort(),
  };
}
