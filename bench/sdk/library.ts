import { sleep } from '#common/times.ts';
import { hexOf } from '../controllers/bytes.ts';
import type { Controller } from '../controllers/controller.ts';
import { deviceVariants } from '../controllers/devices.ts';
import { models } from '../controllers/models.ts';
import { nativeLibraryPorts, usbEvents, type Port } from '../controllers/ports.ts';
import { build1, build2 } from './device-functions.ts';
import {
  status,
  type Callback,
  type Device,
  type ExportedFunction,
  type FunctionTable,
  type Library,
  type Value,
} from './exported.ts';
import { modelFunctionsOfBuild2 } from './model-functions.ts';
import type { NativeMemory } from '../controllers/native/memory.ts';

interface Build {
  /** Functions that take the handle of a controller. Their names lack `DEVICE_PREFIX` here. */
  deviceFunctions: FunctionTable;
  /** Functions that take no handle, by the only model with which they work. */
  modelFunctions: Readonly<Record<string, FunctionTable>>;
}

/** The builds of the native library, by the names of their files without an extension. */
export const builds: Readonly<Record<string, Build>> = {
  'tovaniuniapis_x86_v1.0.16': { deviceFunctions: build1, modelFunctions: {} },
  tovaniuniapis_z8m2_x86_v2606151: { deviceFunctions: build2, modelFunctions: modelFunctionsOfBuild2 },
};

/** Positions in the attributes of an instance: the product ids that the program wants, and its callbacks. */
const PRODUCT_IDS_AT = 40;
const MAX_PRODUCT_IDS = 16;
const FIRMWARE_CALLBACK_AT = 72;
const DEVICE_CALLBACK_AT = 76;
const INPUT_CALLBACK_AT = 80;

/** All times are in ms. The library notices new controllers later than the system does. */
const NOTICE_DELAY = 150;
const TRANSFER_TIME = 1;
/** How long the library waits for a controller that doesn't answer. */
const TIMEOUT = 500;

const CREATE = 'TovaniUni_Create';
const RELEASE = 'TovaniUni_Release';
/** All functions that take the handle of a controller have this prefix. */
const DEVICE_PREFIX = 'TovaniUniDevice_';

const HANDLE_TYPE = 'h';
const INSTANCE_HANDLE = 7;
/** The handles of controllers are this far apart, like real addresses. */
const HANDLE_STEP = 16;
const NO_HANDLE = 0;
/** The last argument of all callbacks is what the program has given the library for them: nothing. */
const NO_CONTEXT = 0;

/** Where the input reports of build 2 have their own length, and the firmware version. */
const LENGTH_AT = 2;
const VERSION_AT = 20;
/** The length of a whole report, and of one that ends after the version. */
const FULL_LENGTH = 38;
const LENGTH_UNTIL_VERSION = 23;
const ARRIVED = 1;
const REMOVED = 0;

/** `SimulatedLibrary` carries out some functions itself, and only needs their types from `findLibraryFunction`. */
const neverRun = (): number => status.success;

interface FoundFunction {
  types: string;
  run: ExportedFunction[1];
  /**
   * The function takes no handle, but works with the first connected controller of this model. By default, it takes
   * one.
   */
  model?: string;
}

/** Finds a function by the name that the program uses. Undefined if the build has none. */
export function findLibraryFunction(
  { deviceFunctions, modelFunctions }: Build,
  name: string,
): FoundFunction | undefined {
  if (name === CREATE) return { types: 'pp', run: neverRun };
  if (name === RELEASE) return { types: HANDLE_TYPE, run: neverRun };
  const deviceFunction = name.startsWith(DEVICE_PREFIX) && deviceFunctions[name.slice(DEVICE_PREFIX.length)];
  if (deviceFunction) {
    // All device functions first take a handle, which `deviceFunctions` leaves out.
    const [types, run] = deviceFunction;
    return { types: HANDLE_TYPE + types, run };
  }
  const model = Object.keys(modelFunctions).find((candidate) => modelFunctions[candidate]![name]);
  if (model === undefined) return undefined;
  const [types, run] = modelFunctions[model]![name]!;
  return { types, run, model };
}

/** Whether a controller is of this model, or of one that is simulated in the same way. */
const isSimulatedAs = (model: string, { connection }: Device): boolean =>
  connection.controller.family === models[model];

/** Writes the firmware version into the input report of build 2, and how many of the report's bytes are used. */
function writeVersionAndLength({ inputReport, firmware }: Controller, memory: NativeMemory): void {
  const { versionBytes, slotAt } = memory.model;
  inputReport.write(VERSION_AT, versionBytes(firmware.controller));
  // Plain controllers leave out what comes after the version, unless the program needs the open slot from there.
  const endsAfterVersion = memory.isPlain && !slotAt;
  inputReport.write(LENGTH_AT, [endsAfterVersion ? LENGTH_UNTIL_VERSION : FULL_LENGTH]);
}

/** Simulates a build of the native library. The program loads the build for the first controller that needs it. */
export class SimulatedLibrary implements Library {
  /** The connected controllers, by their handles. */
  readonly #devices = new Map<number, Device>();
  /** The program wants controllers with these product ids. Empty without an instance. */
  #productIds: readonly number[] = [];
  // The program's callbacks. Undefined until the program has created an instance.
  #onUpdateProgress: Callback | undefined;
  #onDeviceChange: Callback | undefined;
  /** The callback of an update script, which runs on another thread. */
  #onScriptInput: Callback | undefined;
  #lastHandle = 0x10000;

  constructor(
    private readonly build: Build,
    private readonly findCallback: (address: number) => Callback | undefined,
  ) {}

  get names(): string[] {
    const { deviceFunctions, modelFunctions } = this.build;
    const deviceNames = Object.keys(deviceFunctions).map((name) => DEVICE_PREFIX + name);
    return [CREATE, RELEASE, ...deviceNames, ...Object.values(modelFunctions).flatMap(Object.keys)];
  }

  typesOf = (name: string): string | undefined => findLibraryFunction(this.build, name)?.types;

  /** Creates or releases the instance. All other functions wait for a controller, which would block the main thread. */
  callSync(name: string, values: readonly Value[]): number {
    if (name === RELEASE && values[0] === INSTANCE_HANDLE) return this.#release();
    if (name !== CREATE) throw new Error(`${name} takes too long for the main thread`);
    return this.#create(...(values as [Uint8Array, Uint8Array]));
  }

  /** Calls a function as on another thread: the result comes later. The controller's faults can make the call fail. */
  async call(name: string, values: readonly Value[]): Promise<number> {
    if (name === CREATE) return this.#createForScript(values[0] as Uint8Array);
    const { model, run } = findLibraryFunction(this.build, name)!;
    // The first value is the controller's handle, except for functions that only work with one model.
    const device = model ? this.#findByModel(model) : this.#devices.get(values[0] as number);
    const parameters = model ? values : values.slice(1);
    await sleep(TRANSFER_TIME);
    if (!device || device.connection.isDisconnected) return status.invalidDevice;

    const loggedValues = parameters.map((value) => (value instanceof Uint8Array ? hexOf(value) : value));
    device.memory.calls.add({ name, values: loggedValues });
    // Functions may return nothing if they have succeeded.
    const carryOut = (): number => run(device, ...(parameters as never[])) ?? status.success;
    // Requests for faults name the functions without this prefix.
    return this.#runWithFaults(device, name.replace(DEVICE_PREFIX, ''), carryOut);
  }

  #findByModel(model: string): Device | undefined {
    return [...this.#devices.values()].find((device) => isSimulatedAs(model, device));
  }

  /** Carries out a function with the requested faults, and returns the status for the program. */
  async #runWithFaults({ connection }: Device, name: string, carryOut: () => number): Promise<number> {
    const { isAsleep, faults } = connection.controller;
    // While a controller is asleep, its receiver only returns its own ids.
    const isUnreachable = isAsleep && name !== 'GetHardwareID';
    const fault = isUnreachable ? 'ignore' : faults.takeFault(name);
    if (fault === 'refuse') return status.readFailed;
    const result = fault === 'ignore' ? undefined : carryOut();
    // With the fault "lose", the controller has carried out the function, but its reply gets lost.
    const reply = !fault && faults.nextCopyCount() > 0 ? result : undefined;
    await sleep(reply === undefined ? TIMEOUT : faults.delayMs);
    if (connection.isDisconnected) return status.invalidDevice;
    return reply ?? status.readFailed;
  }

  /** Creates the instance of an update script. It gets input, but learns of no controllers. */
  #createForScript(attributeBytes: Uint8Array): number {
    const attributes = Buffer.from(attributeBytes);
    this.#onScriptInput = this.findCallback(attributes.readUInt32LE(INPUT_CALLBACK_AT));
    return status.success;
  }

  #release(): number {
    this.#productIds = [];
    this.#devices.clear();
    return status.success;
  }

  /** Creates the program's instance. The attributes tell which controllers are reported to it, and its callbacks. */
  #create(attributeBytes: Uint8Array, handleBuffer: Uint8Array): number {
    handleBuffer[0] = INSTANCE_HANDLE;
    const attributes = Buffer.from(attributeBytes);
    const storedIds = Array.from({ length: MAX_PRODUCT_IDS }, (_, index) =>
      attributes.readUInt16LE(PRODUCT_IDS_AT + 2 * index),
    );
    // Unused places for product ids are 0.
    this.#productIds = storedIds.filter(Boolean);
    this.#onUpdateProgress = this.findCallback(attributes.readUInt32LE(FIRMWARE_CALLBACK_AT));
    this.#onDeviceChange = this.findCallback(attributes.readUInt32LE(DEVICE_CALLBACK_AT));
    const reportLater = (): void => void setTimeout(() => this.#reportChanges(), NOTICE_DELAY);
    usbEvents.on('connect', reportLater);
    usbEvents.on('disconnect', () => this.#reportChanges());
    // Some controllers are already connected.
    reportLater();
    return status.success;
  }

  /** Reports all controllers that have connected or disconnected since the last call. */
  #reportChanges(): void {
    // The real library goes on calling the update script, too. That fails if the program has ended the script's thread.
    this.#onScriptInput?.(0, 0);
    for (const [handle, device] of this.#devices) {
      if (!device.connection.isDisconnected) continue;
      this.#devices.delete(handle);
      this.#reportRemoval(device);
    }
    const knownConnections = new Set([...this.#devices.values()].map(({ connection }) => connection));
    for (const port of nativeLibraryPorts()) {
      const isNew = !knownConnections.has(port.connection);
      if (isNew && this.#isWanted(port)) this.#addDevice(port);
    }
  }

  /** Reports that a controller has disconnected. The fault `leavingDelayMs` delays the report. */
  #reportRemoval({ connection, id }: Device): void {
    // The library reports the controller's id, but not its handle.
    const report = (): void => this.#onDeviceChange?.(NO_HANDLE, REMOVED, id, NO_CONTEXT);
    const { leavingDelayMs } = connection.controller.faults;
    if (leavingDelayMs) setTimeout(report, leavingDelayMs);
    else report();
  }

  /** Whether the program wants this controller. Any product id of its model is enough, even if it has another one. */
  #isWanted({ variant: { model } }: Port): boolean {
    return deviceVariants.some(
      (variant) => variant.model === model && this.#productIds.includes(variant.productId),
    );
  }

  /** Adds a controller that has connected, and reports it to the program. */
  #addDevice(port: Port): void {
    const { controller } = port.connection;
    const memory = controller.nativeMemory!;
    const { build } = memory.model;
    if (build === 2) writeVersionAndLength(controller, memory);
    this.#reportArrival(port, memory, { isForFirmware: false });
    // Controllers of build 1 have a second handle, which is only for firmware updates.
    if (build === 1) this.#reportArrival(port, memory, { isForFirmware: true });
  }

  /** Gives a controller a new handle, and reports to the program that the controller has arrived. */
  #reportArrival(port: Port, memory: NativeMemory, { isForFirmware }: { isForFirmware: boolean }): void {
    const { connection, variant, entry } = port;
    // The library has a number for each controller, which is also the `path` in the controller's entry.
    const id = Number(entry.path);
    this.#lastHandle += HANDLE_STEP;
    const handle = this.#lastHandle;
    const reportUpdate = (progress: number, result: number): void =>
      this.#onUpdateProgress?.(handle, progress, result, NO_CONTEXT);
    this.#devices.set(handle, { id, connection, variant, memory, isForFirmware, reportUpdate });
    this.#onDeviceChange?.(handle, ARRIVED, id, NO_CONTEXT);
  }
}
