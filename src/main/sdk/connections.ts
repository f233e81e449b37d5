import { EventEmitter, once } from 'node:events';
import { growingPause, sleep } from '#common/times.ts';
import { findMode, modesOf, type DeviceIds, type TypeId } from '../devices/catalogue/mode-lookup.ts';
import type { DriverName } from '../devices/catalogue/types.ts';
import type { Service } from '../devices/device-services.ts';
import { commanderProxy, getCommanderProxy } from '../devices/live-drivers.ts';
import { loadWithRetries } from '../devices/load-device.ts';
import { listUsbDevices, watchUsb } from '../devices/usb-port.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import type { NativeAnswer, NativeCall } from '../support/native-library.ts';
import { CallQueue, SLOWEST_ANSWER } from './library/call-queue.ts';
import { openSdk, type Sdk, type SdkBuild, type SdkListener } from './library/sdk.ts';
import { INVALID_DEVICE } from './library/status.ts';
import { retry } from './retry.ts';

/** What a driver needs to call the native library for its controller. */
export interface NativeDevice<Library> {
  /** Its functions refuse every call once the controller is disconnected. */
  library: Library;
  /** The library's number for the controller. */
  handle: number;
}

/**
 * A connected controller. Some functions of the library don't name a controller: of several of the same model, they
 * then use the one that was connected first.
 */
export interface ConnectedDevice<Library> extends NativeDevice<Library> {
  isFirstOfModel(): boolean;
  /** Resolves once the controller is the first of its model, or disconnected. */
  untilFirstOfModel(): Promise<void>;
  /** Runs a firmware update. All other calls to the controller wait until it has ended. */
  runUpdate(update: (library: Library) => Promise<void>): Promise<void>;
}

type Ids = Pick<DeviceIds, 'vendorId' | 'productId'>;
/** The numbers of the model and of its edition, or a single number that stands for both. */
type Types = readonly [deviceTypeId: TypeId, deviceTypeThemeId?: TypeId];

interface IdentifyingLibrary {
  GetHardwareID(handle: number): Promise<Ids | null>;
  GetDeviceInfo(handle: number): Promise<Uint8Array | null>;
}

/** How the controllers of one build of the native library are recognized when they are connected. */
export interface DetectionRules<Library> extends Pick<SdkListener, 'firmwareProgress'> {
  build: SdkBuild;
  bind(sdk: Sdk): Library;
  /** Resolves to an empty list for a handle that no driver needs, and to null if the controller doesn't answer. */
  identify(library: Library, handle: number): Promise<[] | Types | null>;
  /**
   * The edition to assume for a controller that doesn't tell its own. Undefined if the controller could then get the
   * firmware of another edition.
   */
  assumeEdition?(ids: Ids, info: Uint8Array | null): TypeId | undefined;
  /**
   * Restarts the program for a controller that hasn't answered for long, if that can help. Returns false if it can't:
   * the player is then asked to reconnect the controller.
   */
  restartProgramFor?(ids: Ids): boolean;
}

const refuse = async ({ values }: NativeCall): Promise<NativeAnswer> => ({
  result: INVALID_DEVICE,
  blocks: values.filter((value) => value instanceof Uint8Array),
});

// In milliseconds:
/** A controller that has just been connected can't answer yet. */
const STARTUP_TIME = 50;
/** Between the first attempts to identify a controller. */
const FIRST_PAUSE = 500;
/** While calls take long, as the controller doesn't answer, the pause doubles up to this. */
const LONGEST_PAUSE = 8000;
/** After so long without an answer, the player is asked to reconnect the controller. */
const PROMPT_DELAY = 3000;
/** The same for a controller that already has a driver, and is only asked for its edition. */
const LONGEST_EDITION_PAUSE = 3_600_000;

/** What all connections of one build share. */
interface ServiceState<Library extends IdentifyingLibrary> {
  rules: DetectionRules<Library>;
  sdk: Sdk;
  queue: CallQueue;
  /** By handle, in the order in which the controllers were connected. */
  connections: Map<number, Connection<Library>>;
  /** Emits `change` when a controller is identified or disconnected, or its update has ended. */
  events: EventEmitter<{ change: [] }>;
}

/** A controller from the moment it gets a handle until it is disconnected. Reconnected, it gets a new `Connection`. */
class Connection<Library extends IdentifyingLibrary> implements ConnectedDevice<Library> {
  readonly library: Library;
  /** The driver of the controller's model. Undefined until the model is known. */
  #driver: DriverName | undefined;
  readonly #disconnecting = new AbortController();
  #isUpdating = false;

  constructor(
    readonly handle: number,
    readonly path: string,
    private readonly service: ServiceState<Library>,
  ) {
    const call = this.#queuedCall();
    this.library = service.rules.bind({
      call: async (request) => {
        while (this.#isUpdating && !this.isDisconnected) await once(service.events, 'change');
        return call(request);
      },
    });
  }

  get isDisconnected(): boolean {
    return this.#disconnecting.signal.aborted;
  }

  /** Refuses all further calls. The connection keeps its place among those of its model until `remove`. */
  disconnect(): void {
    this.#disconnecting.abort();
    this.service.events.emit('change');
  }

  remove(): void {
    this.service.connections.delete(this.handle);
    this.disconnect();
  }

  /** A controller whose model isn't known yet counts as one of the same model. */
  isFirstOfModel(): boolean {
    const canBeSameModel = (connection: Connection<Library>): boolean =>
      !connection.#driver || connection.#driver === this.#driver;
    return (
      this.isDisconnected ||
      !this.#driver ||
      [...this.service.connections.values()].find(canBeSameModel) === this
    );
  }

  async untilFirstOfModel(): Promise<void> {
    while (!this.isFirstOfModel()) await once(this.service.events, 'change');
  }

  runUpdate = async (update: (library: Library) => Promise<void>): Promise<void> => {
    this.#isUpdating = true;
    try {
      await update(this.service.rules.bind({ call: this.#queuedCall() }));
    } finally {
      this.#isUpdating = false;
      this.service.events.emit('change');
    }
  };

  /** Whether a controller answers at this handle. */
  async isPresent(): Promise<boolean> {
    const { handle, library } = this;
    const { identify } = this.service.rules;
    return !!(
      (await retry(() => identify(library, handle))) ?? (await retry(() => library.GetDeviceInfo(handle)))
    );
  }

  /** Asks the controller for its model until it answers, and then starts its driver. */
  async detect(stopped: AbortSignal): Promise<void> {
    const { handle, library } = this;
    const { rules } = this.service;
    const signal = AbortSignal.any([this.#disconnecting.signal, stopped]);
    await sleep(STARTUP_TIME);
    const begin = performance.now();
    let isPromptDue = true;
    let pause = FIRST_PAUSE;
    while (!signal.aborted) {
      const attemptBegin = performance.now();
      const ids = await retry(() => library.GetHardwareID(handle));
      // The ids alone tell the model. Controllers of other models then needn't wait for this one.
      this.#driver ??= ids ? modesOf(ids)[0]?.entry.Proxy : undefined;
      const types = ids && (await retry(() => rules.identify(library, handle)));
      if (signal.aborted) return;
      if (types) return types.length ? this.#startDriver(ids!, types) : undefined;
      const waited = performance.now() - begin;
      if (ids && rules.assumeEdition && waited > FIRST_PAUSE) {
        const edition = rules.assumeEdition(ids, await retry(() => library.GetDeviceInfo(handle)));
        if (signal.aborted) return;
        if (edition !== undefined) {
          this.#startDriver(ids, [edition]);
          return this.#correctEdition(ids, edition, signal);
        }
      }
      if (ids && isPromptDue && waited > PROMPT_DELAY) {
        isPromptDue = false;
        // A wireless controller may only be switched off, while its receiver is connected.
        const canBeOff = modesOf(ids)[0]?.mode.Mode === 'Wireless';
        if (!rules.restartProgramFor?.(ids) && !canBeOff)
          deviceEventEmitter.emit('promptMsg', 'PleaseReconnectDevice');
      }
      if (performance.now() - attemptBegin > SLOWEST_ANSWER) pause = Math.min(2 * pause, LONGEST_PAUSE);
      await sleep(pause);
    }
  }

  /**
   * Keeps asking a controller that was too busy to tell its edition. If that isn't the assumed one, the driver is
   * started anew, so that the controller gets its own firmware.
   */
  async #correctEdition(ids: Ids, assumed: TypeId, signal: AbortSignal): Promise<void> {
    if (new Set(modesOf(ids).map(({ mode }) => mode.DeviceTypeId)).size < 2) return;
    const pause = growingPause(FIRST_PAUSE, LONGEST_EDITION_PAUSE);
    for (await pause(); !signal.aborted; await pause()) {
      const types = await this.service.rules.identify(this.library, this.handle);
      if (!types?.length) continue;
      if (types[0] === assumed) return;
      await commanderProxy.get(this.path)?.finish?.();
      if (!signal.aborted) this.#startDriver(ids, types);
      return;
    }
  }

  #startDriver(ids: Ids, [deviceTypeId, deviceTypeThemeId]: Types): void {
    const { path } = this;
    const { connections, events } = this.service;
    // The controller was reconnected before the library reported its disconnection.
    if (commanderProxy.has(path)) deviceEventEmitter.emit('deviceRemoved', path);
    for (const connection of connections.values())
      if (connection !== this && connection.path === path && connection.#driver) connection.remove();
    const device = { ...ids, path, deviceTypeId, deviceTypeThemeId };
    this.#driver = findMode(device)?.entry.Proxy;
    events.emit('change');
    const driver = getCommanderProxy(device);
    if (driver) void loadWithRetries(device, driver, async () => driver.bindDevice?.(this));
  }

  /** After the disconnection, calls are refused: the library would send them to the next controller of the model. */
  #queuedCall(): Sdk['call'] {
    const { queue, sdk } = this.service;
    return queue.queued((request) => (this.isDisconnected ? refuse(request) : sdk.call(request)));
  }
}

/**
 * Serves the controllers of one build of the native library. Loads the library as soon as a controller needs it, and
 * starts a driver for each one that is connected.
 */
export function connectionService<Library extends IdentifyingLibrary>(
  rules: DetectionRules<Library>,
): Service {
  const { build, firmwareProgress } = rules;
  const connections = new Map<number, Connection<Library>>();
  let monitoring = new AbortController();
  let opening: Promise<Sdk> | undefined;
  const sdk: Sdk = { call: async (request) => (await opening!).call(request) };
  const events = new EventEmitter<{ change: [] }>().setMaxListeners(0);
  const state = { rules, sdk, queue: new CallQueue(), connections, events };

  function add(connection: Connection<Library>): void {
    connections.get(connection.handle)?.disconnect();
    connections.set(connection.handle, connection);
    void connection.detect(monitoring.signal);
  }

  /**
   * The library reports a disconnection only by the controller's path, and the controller can already be back. So
   * each of its handles is tried once more.
   */
  function disconnect(path: string): void {
    const disconnected = [...connections.values()].filter(
      (connection) => connection.path === path && !connection.isDisconnected,
    );
    if (!disconnected.length) return;
    for (const connection of disconnected) {
      connection.disconnect();
      void reconnectOrRemove(connection);
    }
    deviceEventEmitter.emit('deviceRemoved', path);
  }

  async function reconnectOrRemove(disconnected: Connection<Library>): Promise<void> {
    const { handle, path } = disconnected;
    const next = new Connection(handle, path, state);
    const isBack = await next.isPresent();
    // Meanwhile the library may have given the handle to another connection.
    if (connections.get(handle) !== disconnected) return;
    if (isBack) add(next);
    else disconnected.remove();
  }

  const open = (): Promise<Sdk> =>
    openSdk(build, {
      deviceChanged({ handle, deviceId, isPresent }) {
        const path = String(deviceId);
        if (isPresent) add(new Connection(handle, path, state));
        else disconnect(path);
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
      for (const connection of connections.values()) void connection.detect(monitoring.signal);
      await watchUsb({ arrived: openFor, left: () => undefined }, monitoring.signal);
      for (const device of await listUsbDevices()) openFor(device);
    },
    stop: () => monitoring.abort(),
  };
}
