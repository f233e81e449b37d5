import { EventEmitter, once } from 'node:events';
import { createBackoff, sleep } from '#common/times.ts';
import { findMode, findModes, type DeviceIds, type TypeId } from '../devices/catalogue/mode-lookup.ts';
import type { DriverName } from '../devices/catalogue/types.ts';
import type { Service } from '../devices/device-services.ts';
import { commanderProxy, getCommanderProxy } from '../devices/live-drivers.ts';
import { loadWithRetries } from '../devices/load-device.ts';
import { listUsbDevices, watchUsb } from '../devices/usb-port.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import type { NativeResult, NativeCall } from '../support/native-library.ts';
import { CallQueue, ControllerCalls, SLOWEST_ANSWER } from './library/call-queue.ts';
import { openSdk, type Sdk, type SdkBuild, type SdkListener } from './library/sdk.ts';
import { INVALID_DEVICE } from './library/status.ts';
import { retry } from './retry.ts';

/** What a driver needs to call the native library for its controller. */
export interface NativeDevice<Library> {
  /** The functions of the native library. Once the controller is disconnected, they refuse every call. */
  library: Library;
  /** The library's number for the controller. */
  handle: number;
}

export interface ConnectedDevice<Library> extends NativeDevice<Library> {
  /** Whether the library's functions without a handle reach this controller: they use the first one of each model. */
  isFirstOfModel(): boolean;
  /** Resolves when `isFirstOfModel` becomes true, or when the controller is disconnected. */
  untilFirstOfModel(): Promise<void>;
  /** Runs a firmware update. All other calls to the controller wait until the update has ended. */
  runUpdate(update: (library: Library) => Promise<void>): Promise<void>;
}

type Ids = Pick<DeviceIds, 'vendorId' | 'productId'>;
/** The numbers that tell the model and edition of controllers with the same USB ids. */
export type TypeIds = Pick<DeviceIds, 'deviceTypeId' | 'deviceTypeThemeId'>;

interface IdentifyingLibrary {
  GetHardwareID(handle: number): Promise<Ids | null>;
  GetDeviceInfo(handle: number): Promise<Uint8Array | null>;
}

/** How to recognize the controllers that one build of the native library serves. */
export interface DetectionRules<Library> extends Pick<SdkListener, 'firmwareProgress'> {
  build: SdkBuild;
  /** Returns the functions that drivers use. They call the library through `sdk`. */
  bind(sdk: Sdk): Library;
  /**
   * Asks a controller for its model and edition. Resolves to null if it doesn't answer. A handle that is only for
   * updates needs no driver.
   */
  identify(library: Library, handle: number): Promise<TypeIds | 'only for updates' | null>;
  /**
   * Guesses the `deviceTypeId` of a controller that doesn't tell it. Returns undefined if a wrong guess could lead to
   * wrong firmware.
   */
  assumeTypeId?(ids: Ids, infoBytes: Uint8Array | null): TypeId | undefined;
  /**
   * Restarts the program if that can make a silent controller answer. If not, returns false, and the player is asked to
   * reconnect the controller.
   */
  restartProgramFor?(ids: Ids): boolean;
}

/** Answers a call as the library does for a disconnected controller. */
const refuse = async ({ values }: NativeCall): Promise<NativeResult> => ({
  result: INVALID_DEVICE,
  blocks: values.filter((value) => value instanceof Uint8Array),
});

// All times are in milliseconds.
/** A controller that has just been connected can't answer before this time has passed. */
const STARTUP_TIME = 50;
/** The first pause between attempts to identify a controller. It doubles while the controller doesn't answer. */
const FIRST_PAUSE = 500;
const LONGEST_PAUSE = 8000;
/** The longest pause between attempts to read a missing `deviceTypeId`, while the controller already has a driver. */
const LONGEST_TYPE_PAUSE = 3_600_000;
/** After this time without an answer, the player is asked to reconnect the controller. */
const PROMPT_DELAY = 3000;

/** What the connections to all controllers of one build share. */
interface ServiceState<Library extends IdentifyingLibrary> {
  rules: DetectionRules<Library>;
  sdk: Sdk;
  queue: CallQueue;
  /** By handle, in the order in which the controllers were connected. `isFirstOfModel` relies on this order. */
  connections: Map<number, Connection<Library>>;
  /** Emits `connectionsChanged` when a controller is identified or disconnected, or when its update has ended. */
  events: EventEmitter<{ connectionsChanged: [] }>;
}

/** The connection to a controller. Identifies the model, and starts its driver. A reconnection needs a new object. */
class Connection<Library extends IdentifyingLibrary> implements ConnectedDevice<Library> {
  readonly library: Library;
  /** Undefined until the controller's model is known. */
  #driverName: DriverName | undefined;
  readonly #disconnecting = new AbortController();
  #isUpdating = false;

  constructor(
    readonly handle: number,
    readonly path: string,
    private readonly service: ServiceState<Library>,
  ) {
    const sdk = this.#createSdk();
    /** Lets the driver's calls wait while the controller is updated. After a disconnection, `sdk` refuses them. */
    const callAfterUpdate: Sdk['call'] = async (call) => {
      // This event also comes when an update ends.
      while (this.#isUpdating && !this.isDisconnected) await once(service.events, 'connectionsChanged');
      return sdk.call(call);
    };
    this.library = service.rules.bind({ call: callAfterUpdate });
  }

  get isDisconnected(): boolean {
    return this.#disconnecting.signal.aborted;
  }

  /** Refuses all further calls to the controller. `isFirstOfModel` still counts the connection until `remove`. */
  disconnect(): void {
    this.#disconnecting.abort();
    this.service.events.emit('connectionsChanged');
  }

  /** Ends the connection, so that the next controller of its model becomes the first one. */
  remove(): void {
    this.service.connections.delete(this.handle);
    this.disconnect();
  }

  /**
   * Whether no controller of the same model was connected earlier. One whose model isn't known yet counts as the same.
   * Also true after the disconnection, which ends the wait in `untilFirstOfModel`.
   */
  isFirstOfModel(): boolean {
    if (this.isDisconnected) return true;
    // The earliest connection comes first.
    for (const connection of this.service.connections.values()) {
      if (connection === this) return true;
      const canBeSameModel = !connection.#driverName || connection.#driverName === this.#driverName;
      if (canBeSameModel) return false;
    }
    return false;
  }

  async untilFirstOfModel(): Promise<void> {
    while (!this.isFirstOfModel()) await once(this.service.events, 'connectionsChanged');
  }

  runUpdate = async (update: (library: Library) => Promise<void>): Promise<void> => {
    this.#isUpdating = true;
    try {
      // The update needs functions of its own, as those of `this.library` wait until the update has ended.
      const library = this.service.rules.bind(this.#createSdk());
      await update(library);
    } finally {
      this.#isUpdating = false;
      this.service.events.emit('connectionsChanged');
    }
  };

  /** Resolves to whether a controller answers at this handle. Any answer counts, even one without the model. */
  async isPresent(): Promise<boolean> {
    const { handle, library } = this;
    const { identify } = this.service.rules;
    const typeIds = await retry(() => identify(library, handle));
    const answer = typeIds ?? (await retry(() => library.GetDeviceInfo(handle)));
    return answer !== null;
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
      if (ids && !this.#driverName) this.#setDriverName(findModes(ids)[0]?.entry.Proxy);
      const typeIds = ids && (await retry(() => rules.identify(library, handle)));
      if (signal.aborted || typeIds === 'only for updates') return;
      if (typeIds) return this.#startDriver({ ...ids, ...typeIds });
      const waited = performance.now() - begin;
      // A missing type is only guessed after a while, as the controller may just be busy for a moment.
      if (ids && rules.assumeTypeId && waited > FIRST_PAUSE) {
        const infoBytes = await retry(() => library.GetDeviceInfo(handle));
        const assumedTypeId = rules.assumeTypeId(ids, infoBytes);
        if (signal.aborted) return;
        if (assumedTypeId !== undefined) {
          this.#startDriver({ ...ids, deviceTypeId: assumedTypeId });
          return this.#correctTypeId(ids, assumedTypeId, signal);
        }
      }
      if (ids && isPromptDue && waited > PROMPT_DELAY) {
        isPromptDue = false;
        this.#askForReconnection(ids);
      }
      const isSilent = performance.now() - attemptBegin > SLOWEST_ANSWER;
      if (isSilent) pause = Math.min(2 * pause, LONGEST_PAUSE);
      await sleep(pause);
    }
  }

  #askForReconnection(ids: Ids): void {
    const isRestarting = this.service.rules.restartProgramFor?.(ids);
    // A silent wireless controller may just be switched off, while its receiver is connected.
    const canBeOff = findModes(ids)[0]?.mode.Mode === 'Wireless';
    if (!isRestarting && !canBeOff) deviceEventEmitter.emit('promptMsg', 'PleaseReconnectDevice');
  }

  /** Asks the controller for its `deviceTypeId` until it answers. If the assumed id was wrong, replaces the driver. */
  async #correctTypeId(ids: Ids, assumedTypeId: TypeId, signal: AbortSignal): Promise<void> {
    const possibleTypeIds = new Set(findModes(ids).map(({ mode }) => mode.DeviceTypeId));
    if (possibleTypeIds.size <= 1) return;
    const typeIds = await this.#waitForTypeIds(signal);
    if (!typeIds || typeIds.deviceTypeId === assumedTypeId) return;
    const oldDriver = commanderProxy.get(this.path);
    // The old driver first sends the edits that are still pending.
    await oldDriver?.finish?.();
    if (!signal.aborted) this.#startDriver({ ...ids, ...typeIds });
  }

  /** Asks the controller for its type until it answers. Resolves to undefined if `signal` is aborted before that. */
  async #waitForTypeIds(signal: AbortSignal): Promise<TypeIds | undefined> {
    const backOff = createBackoff(FIRST_PAUSE, LONGEST_TYPE_PAUSE);
    await backOff();
    while (!signal.aborted) {
      const typeIds = await this.service.rules.identify(this.library, this.handle);
      if (typeIds && typeIds !== 'only for updates') return typeIds;
      await backOff();
    }
    return undefined;
  }

  /** Starts the driver of the controller's model, in place of an older driver of the same controller. */
  #startDriver(ids: DeviceIds): void {
    // Older connections must end first: their driver has the same path, so `getCommanderProxy` would return it.
    this.#endOlderConnections();
    const device = { ...ids, path: this.path };
    this.#setDriverName(findMode(device)?.entry.Proxy);
    const driver = getCommanderProxy(device);
    if (driver) void loadWithRetries(device, driver, async () => driver.bindDevice?.(this));
  }

  /**
   * Notes which driver, and so which model, the controller has. Controllers of other models then stop waiting for this
   * one in `untilFirstOfModel`.
   */
  #setDriverName(driverName: DriverName | undefined): void {
    this.#driverName = driverName;
    this.service.events.emit('connectionsChanged');
  }

  /**
   * Ends the driver and the connections that this controller had before it was reconnected. They still exist if the
   * library hasn't reported the disconnection yet.
   */
  #endOlderConnections(): void {
    const { path } = this;
    // This event ends the driver.
    if (commanderProxy.has(path)) deviceEventEmitter.emit('deviceRemoved', path);
    for (const connection of this.service.connections.values()) {
      const isOtherOfController = connection !== this && connection.path === path;
      // Another connection without a known model can be new, too, as a controller can have several handles.
      const isModelKnown = connection.#driverName !== undefined;
      if (isOtherOfController && isModelKnown) connection.remove();
    }
  }

  /**
   * Returns an `Sdk` for this controller alone. After a disconnection, it refuses all calls, as the library would send
   * them to the next controller of the same model.
   */
  #createSdk(): Sdk {
    const { queue, sdk } = this.service;
    return new ControllerCalls(queue, (call) => (this.isDisconnected ? refuse(call) : sdk.call(call)));
  }
}

/** Creates the service that connects the controllers of one build. It loads the library once a controller needs it. */
export function connectionService<Library extends IdentifyingLibrary>(
  rules: DetectionRules<Library>,
): Service {
  const { build, firmwareProgress } = rules;
  const connections = new Map<number, Connection<Library>>();
  let monitoring = new AbortController();
  /** Undefined until a controller needs the library. */
  let openedSdk: Promise<Sdk> | undefined;
  const sdk: Sdk = { call: async (call) => (await openedSdk!).call(call) };
  const events = new EventEmitter<{ connectionsChanged: [] }>().setMaxListeners(0);
  const serviceState = { rules, sdk, queue: new CallQueue(), connections, events };

  /** Adds a connection, and identifies its controller. An older connection with the same handle ends. */
  function add(connection: Connection<Library>): void {
    connections.get(connection.handle)?.disconnect();
    connections.set(connection.handle, connection);
    void connection.detect(monitoring.signal);
  }

  /** Ends all connections of the controller with this path. If it's back already, it gets new connections. */
  function disconnect(path: string): void {
    const endedConnections = [...connections.values()].filter(
      (connection) => connection.path === path && !connection.isDisconnected,
    );
    if (!endedConnections.length) return;
    for (const connection of endedConnections) connection.disconnect();
    // The event `deviceRemoved` ends the driver. A new connection can only start another driver after that.
    deviceEventEmitter.emit('deviceRemoved', path);
    for (const connection of endedConnections) void reconnectOrRemove(connection);
  }

  /** Replaces the ended connection with a new one if a controller answers at the same handle. Otherwise, removes it. */
  async function reconnectOrRemove(endedConnection: Connection<Library>): Promise<void> {
    const { handle, path } = endedConnection;
    const newConnection = new Connection(handle, path, serviceState);
    const isBack = await newConnection.isPresent();
    // Nothing is left to do if the library has meanwhile reported a new connection with the same handle.
    if (connections.get(handle) !== endedConnection) return;
    if (isBack) add(newConnection);
    else endedConnection.remove();
  }

  /** Loads the library, which from then on reports its controllers. */
  const loadLibrary = (): Promise<Sdk> =>
    openSdk(build, {
      deviceChanged({ handle, deviceId, isPresent }) {
        // The program identifies devices by path. Those of the native library have none, so their ids replace it.
        const path = String(deviceId);
        if (isPresent) add(new Connection(handle, path, serviceState));
        else disconnect(path);
      },
      firmwareProgress,
    });

  /** Loads the library if the device needs it. After a failure, the next call tries again. */
  function loadLibraryFor(device: DeviceIds): void {
    const driverName = findMode(device)?.entry.Proxy;
    const needsLibrary = driverName !== undefined && build.drivers.includes(driverName);
    if (!needsLibrary || openedSdk) return;
    openedSdk = loadLibrary();
    openedSdk.catch((error) => {
      log.error('native library not loaded', error);
      openedSdk = undefined;
    });
  }

  return {
    name: build.file,
    async start() {
      monitoring = new AbortController();
      for (const connection of connections.values()) void connection.detect(monitoring.signal);
      await watchUsb({ onConnect: loadLibraryFor, onDisconnect: () => undefined }, monitoring.signal);
      for (const device of await listUsbDevices()) loadLibraryFor(device);
    },
    stop: () => monitoring.abort(),
  };
}
