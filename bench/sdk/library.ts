import { sleep } from '#common/times.ts';
import { deviceVariants } from '../controllers/devices.ts';
import { models } from '../controllers/models.ts';
import { nativeControllers, usbEvents, type Port } from '../controllers/ports.ts';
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
import { NativeMemory } from '../controllers/native/memory.ts';

interface Build {
  /** The functions that take the handle of a device. */
  deviceFunctions: FunctionTable;
  /** The functions that take no handle, by the only model that each works with. */
  modelFunctions: Readonly<Record<string, FunctionTable>>;
}

/** The two builds, by the names of their files. */
export const builds: Readonly<Record<string, Build>> = {
  'tovaniuniapis_x86_v1.0.16': { deviceFunctions: build1, modelFunctions: {} },
  tovaniuniapis_z8m2_x86_v2606151: { deviceFunctions: build2, modelFunctions: modelFunctionsOfBuild2 },
};

/** Offsets in the attributes with which a 32-bit program creates an instance. */
const PRODUCT_IDS_AT = 40;
const MAX_PRODUCT_IDS = 16;
const FIRMWARE_CALLBACK_AT = 72;
const DEVICE_CALLBACK_AT = 76;
const INPUT_CALLBACK_AT = 80;

/** How much later than the system the library notices a controller, in ms. */
const NOTICE_DELAY = 150;
const TRANSFER_TIME = 1;
/** How long the library waits for a controller that doesn't answer, in ms. */
const TIMEOUT = 500;

const CREATE = 'TovaniUni_Create';
const RELEASE = 'TovaniUni_Release';
const INSTANCE_HANDLE = 7;
const DEVICE_PREFIX = 'TovaniUniDevice_';
const HANDLE_STEP = 16;
const NO_HANDLE = 0;
/** Positions in the input report: of the number of valid bytes, and of the firmware version. */
const LENGTH_AT = 2;
const VERSION_AT = 20;
/** The number of valid bytes in a complete input report. */
const FULL_LENGTH = 38;
const ARRIVED = 1;
const REMOVED = 0;

interface FoundFunction {
  /** The types of the arguments, as letters. */
  types: string;
  run: ExportedFunction[1];
  /** Set if the function takes no handle: it works with the connected controller of this model. */
  model?: string;
}

/** Finds an exported function of a build by its full name. */
export function findExported(
  { deviceFunctions, modelFunctions }: Build,
  name: string,
): FoundFunction | undefined {
  if (name === CREATE) return { types: 'pp', run: () => status.success };
  if (name === RELEASE) return { types: 'h', run: () => status.success };
  const deviceFunction = name.startsWith(DEVICE_PREFIX) && deviceFunctions[name.slice(DEVICE_PREFIX.length)];
  if (deviceFunction) return { types: `h${deviceFunction[0]}`, run: deviceFunction[1] };
  for (const [model, table] of Object.entries(modelFunctions))
    if (table[name]) return { types: table[name][0], run: table[name][1], model };
  return undefined;
}

/** Whether a device is simulated as this model. Several models can share a simulation. */
const isModel =
  (model: string) =>
  ({ connection: { controller } }: Device): boolean =>
    controller.family === models[model];

const hex = (bytes: Uint8Array): string => Buffer.from(bytes).toString('hex');

/** Simulates one build of the controllers' native library. */
export class SimulatedLibrary implements Library {
  /** The connected devices, by their handles. */
  readonly #devices = new Map<number, Device>();
  #productIds: readonly number[] = [];
  #onFirmwareProgress: Callback | undefined;
  #onDeviceChange: Callback | undefined;
  #onInput: Callback | undefined;
  #lastHandle = 0x10000;

  constructor(
    private readonly build: Build,
    /** Finds the callback that the program has registered at an address. */
    private readonly findCallback: (address: number) => Callback | undefined,
  ) {}

  get names(): string[] {
    const { deviceFunctions, modelFunctions } = this.build;
    const deviceNames = Object.keys(deviceFunctions).map((name) => DEVICE_PREFIX + name);
    return [CREATE, RELEASE, ...deviceNames, ...Object.values(modelFunctions).flatMap(Object.keys)];
  }

  typesOf = (name: string): string | undefined => findExported(this.build, name)?.types;

  /**
   * Only creates and releases instances. All other functions wait for a controller, which would block the program's
   * main thread.
   */
  callSync(name: string, values: readonly Value[]): number {
    if (name === RELEASE && values[0] === INSTANCE_HANDLE) return this.#release();
    if (name !== CREATE) throw new Error(`${name} takes too long for the main thread`);
    return this.#create(...(values as [Uint8Array, Uint8Array]));
  }

  /** Calls a function on another thread. It fails or is late if the controller has faults. */
  async call(name: string, values: readonly Value[]): Promise<number> {
    const { model, run } = findExported(this.build, name)!;
    const device = model
      ? [...this.#devices.values()].find(isModel(model))
      : this.#devices.get(values[0] as number);
    const deviceArguments = model ? values : values.slice(1);
    await sleep(TRANSFER_TIME);
    // An instance that wasn't created on the main thread has no message loop. So it is never told about controllers,
    // but still about their input.
    if (name === CREATE) {
      const attributes = Buffer.from(values[0] as Uint8Array);
      this.#onInput = this.findCallback(attributes.readUInt32LE(INPUT_CALLBACK_AT));
      return status.success;
    }
    if (!device || device.connection.isDisconnected) return status.invalidDevice;
    const { controller } = device.connection;
    device.memory.calls.add({
      name,
      values: deviceArguments.map((value) => (value instanceof Uint8Array ? hex(value) : value)),
    });
    const command = name.replace(DEVICE_PREFIX, '');
    // While a controller is asleep, its receiver only returns its own ids.
    const isUnreachable = controller.isAsleep && command !== 'GetHardwareID';
    const fault = isUnreachable ? 'ignore' : controller.faults.nextFault(command);
    if (fault === 'refuse') return status.readFailed;
    // From here on, only the reply can get lost: the controller has carried out the call.
    const result =
      fault === 'ignore' ? undefined : (run(device, ...(deviceArguments as never[])) ?? status.success);
    const hasReply = !fault && controller.faults.nextCopies() > 0;
    await sleep(hasReply ? controller.faults.delayMs : TIMEOUT);
    if (device.connection.isDisconnected) return status.invalidDevice;
    return hasReply ? result! : status.readFailed;
  }

  #release(): number {
    this.#productIds = [];
    this.#devices.clear();
    return status.success;
  }

  #create(attributeBytes: Uint8Array, instance: Uint8Array): number {
    instance[0] = INSTANCE_HANDLE;
    const attributes = Buffer.from(attributeBytes);
    const ids = Array.from({ length: MAX_PRODUCT_IDS }, (_, index) =>
      attributes.readUInt16LE(PRODUCT_IDS_AT + 2 * index),
    );
    this.#productIds = ids.filter(Boolean);
    this.#onFirmwareProgress = this.findCallback(attributes.readUInt32LE(FIRMWARE_CALLBACK_AT));
    this.#onDeviceChange = this.findCallback(attributes.readUInt32LE(DEVICE_CALLBACK_AT));
    const updateLater = (): unknown => setTimeout(() => this.#updateDevices(), NOTICE_DELAY);
    usbEvents.on('connect', updateLater);
    usbEvents.on('disconnect', () => this.#updateDevices());
    updateLater();
    return status.success;
  }

  /** Reports all controllers that have connected or disconnected since the last call. */
  #updateDevices(): void {
    this.#onInput?.(0, 0);
    for (const [handle, { connection, id }] of this.#devices) {
      if (!connection.isDisconnected) continue;
      this.#devices.delete(handle);
      // The program is told the id of the controller, but not its handle.
      const notify = (): void => this.#onDeviceChange?.(NO_HANDLE, REMOVED, id, 0);
      const { leavingDelayMs } = connection.controller.faults;
      if (leavingDelayMs) setTimeout(notify, leavingDelayMs);
      else notify();
    }
    const knownConnections = new Set([...this.#devices.values()].map(({ connection }) => connection));
    for (const port of nativeControllers())
      if (this.#isWanted(port) && !knownConnections.has(port.connection)) this.#addDevice(port);
  }

  /**
   * Whether the program has asked for controllers of this model. One product id of a model is enough, also for those
   * that are connected through a dongle.
   */
  #isWanted({ variant: { model } }: Port): boolean {
    return deviceVariants.some(
      (variant) => variant.model === model && this.#productIds.includes(variant.productId),
    );
  }

  #addDevice({ connection, variant, entry }: Port): void {
    const { controller } = connection;
    const memory = controller.native as NativeMemory;
    const { build, version, slotAt } = memory.model;
    // Build 1 has a second handle that is only for firmware updates. Build 2 has the firmware version in its input
    // reports.
    if (build === 2) {
      controller.input.write(VERSION_AT, version(controller.firmware.controller));
      // A plain controller's reports end after the version, unless they must also contain the active slot.
      controller.input.write(LENGTH_AT, [memory.isPlain && !slotAt ? VERSION_AT + 3 : FULL_LENGTH]);
    }
    for (const isForFirmware of build === 1 ? [false, true] : [false]) {
      const handle = (this.#lastHandle += HANDLE_STEP);
      const reportFirmware = (progress: number, result: number): void =>
        this.#onFirmwareProgress?.(handle, progress, result, 0);
      const id = Number(entry.path);
      this.#devices.set(handle, { id, connection, variant, memory, isForFirmware, reportFirmware });
      this.#onDeviceChange?.(handle, ARRIVED, id, 0);
    }
  }
}
