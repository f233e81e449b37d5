import { sleep } from '#common/times.ts';
import { connectables } from '../controllers/devices.ts';
import { models } from '../controllers/models.ts';
import { nativeControllers, usbEvents, type Port } from '../controllers/ports.ts';
import { build1, build2 } from './device-functions.ts';
import {
  status,
  type Callback,
  type Device,
  type Exported,
  type Library,
  type Table,
  type Value,
} from './exported.ts';
import { ofModel } from './model-functions.ts';
import { NativeMemory } from '../controllers/native/memory.ts';

interface Build {
  /** For every device that it serves. */
  ofDevice: Table;
  /** For the only one of a model. */
  ofModel: Readonly<Record<string, Table>>;
}

/** By the names of their files. */
export const builds: Readonly<Record<string, Build>> = {
  'tovaniuniapis_x86_v1.0.16': { ofDevice: build1, ofModel: {} },
  tovaniuniapis_z8m2_x86_v2606151: { ofDevice: build2, ofModel },
};

/** Where a 32-bit program has what in the attributes of an instance. */
const PRODUCT_IDS_AT = 40;
const MOST_IDS = 16;
const FIRMWARE_CALLBACK_AT = 72;
const DEVICE_CALLBACK_AT = 76;
const INPUT_CALLBACK_AT = 80;

/** In milliseconds. The library notices a controller so much later than the system does. */
const NOTICED_AFTER = 150;
const TRANSFER = 1;
/** So long it waits for a controller that doesn't answer. */
const TIME_OUT = 500;

const CREATE = 'TovaniUni_Create';
const RELEASE = 'TovaniUni_Release';
const INSTANCE = 7;
const OF_DEVICE = 'TovaniUniDevice_';
const HANDLES_APART = 16;
const NO_HANDLE = 0;
/** In the input: how much of it there is, and the firmware's version. */
const LENGTH_AT = 2;
const WHOLE = 38;
const VERSION_AT = 20;
const ARRIVED = 1;
const LEFT = 0;

interface Found {
  letters: string;
  run: Exported[1];
  /** The function finds its device itself: the one of this model. */
  model?: string;
}

export function findExported({ ofDevice, ofModel }: Build, name: string): Found | undefined {
  if (name === CREATE) return { letters: 'pp', run: () => status.success };
  if (name === RELEASE) return { letters: 'h', run: () => status.success };
  const own = name.startsWith(OF_DEVICE) && ofDevice[name.slice(OF_DEVICE.length)];
  if (own) return { letters: `h${own[0]}`, run: own[1] };
  for (const [model, table] of Object.entries(ofModel))
    if (table[name]) return { letters: table[name][0], run: table[name][1], model };
  return undefined;
}

/** One model can be made like another. */
const isOf =
  (model: string) =>
  ({ connection: { controller } }: Device): boolean =>
    controller.family === models[model];

const hex = (bytes: Uint8Array): string => Buffer.from(bytes).toString('hex');

/** Stands in for one build of the controllers' library. */
export class SimulatedLibrary implements Library {
  /** By their handles. */
  readonly #devices = new Map<number, Device>();
  #productIds: readonly number[] = [];
  #firmwareProgressed: Callback | undefined;
  #deviceChanged: Callback | undefined;
  #inputChanged: Callback | undefined;
  #lastHandle = 0x10000;

  constructor(
    private readonly build: Build,
    /** What is at an address that the program handed over. */
    private readonly callbackAt: (address: number) => Callback | undefined,
  ) {}

  get names(): string[] {
    const { ofDevice, ofModel } = this.build;
    const own = Object.keys(ofDevice).map((name) => OF_DEVICE + name);
    return [CREATE, RELEASE, ...own, ...Object.values(ofModel).flatMap(Object.keys)];
  }

  typesOf = (name: string): string | undefined => findExported(this.build, name)?.letters;

  /** On the main thread. Whatever goes to a controller would keep the program waiting there. */
  callHere(name: string, values: readonly Value[]): number {
    if (name === RELEASE && values[0] === INSTANCE) return this.#release();
    if (name !== CREATE) throw new Error(`${name} takes too long for the main thread`);
    return this.#create(...(values as [Uint8Array, Uint8Array]));
  }

  async call(name: string, values: readonly Value[]): Promise<number> {
    const { model, run } = findExported(this.build, name)!;
    const [device, rest] = model
      ? [[...this.#devices.values()].find(isOf(model)), values]
      : [this.#devices.get(values[0] as number), values.slice(1)];
    await sleep(TRANSFER);
    // Nobody serves this thread's messages, so it never hears of a controller, but of what its keys do.
    if (name === CREATE) {
      const attributes = Buffer.from(values[0] as Uint8Array);
      this.#inputChanged = this.callbackAt(attributes.readUInt32LE(INPUT_CALLBACK_AT));
      return status.success;
    }
    if (!device || device.connection.isLost) return status.invalidDevice;
    const { controller } = device.connection;
    device.memory.calls.add({
      name,
      values: rest.map((value) => (value instanceof Uint8Array ? hex(value) : value)),
    });
    const command = name.replace(OF_DEVICE, '');
    // The receiver of one that sleeps tells only what it is itself.
    const isUnheard = controller.isAsleep && command !== 'GetHardwareID';
    const fate = isUnheard ? 'ignore' : controller.faults.fateOf(command);
    if (fate === 'refuse') return status.readFailed;
    // What goes wrong from here on is the answer's way: the controller has done it.
    const result = fate === 'ignore' ? undefined : (run(device, ...(rest as never[])) ?? status.success);
    const isAnswered = !fate && controller.faults.copies() > 0;
    await sleep(isAnswered ? controller.faults.delayMs : TIME_OUT);
    if (device.connection.isLost) return status.invalidDevice;
    return isAnswered ? result! : status.readFailed;
  }

  #release(): number {
    this.#productIds = [];
    this.#devices.clear();
    return status.success;
  }

  #create(bytes: Uint8Array, instance: Uint8Array): number {
    instance[0] = INSTANCE;
    const attributes = Buffer.from(bytes);
    const ids = Array.from({ length: MOST_IDS }, (_, index) =>
      attributes.readUInt16LE(PRODUCT_IDS_AT + 2 * index),
    );
    this.#productIds = ids.filter(Boolean);
    this.#firmwareProgressed = this.callbackAt(attributes.readUInt32LE(FIRMWARE_CALLBACK_AT));
    this.#deviceChanged = this.callbackAt(attributes.readUInt32LE(DEVICE_CALLBACK_AT));
    const lookLater = (): unknown => setTimeout(() => this.#look(), NOTICED_AFTER);
    usbEvents.on('connect', lookLater);
    usbEvents.on('disconnect', () => this.#look());
    lookLater();
    return status.success;
  }

  /** Tells of all that came or went since the last look. */
  #look(): void {
    this.#inputChanged?.(0, 0);
    for (const [handle, { connection, id }] of this.#devices) {
      if (!connection.isLost) continue;
      this.#devices.delete(handle);
      // Only the id tells which one it was.
      const tell = (): void => this.#deviceChanged?.(NO_HANDLE, LEFT, id, 0);
      const { leavingDelayMs } = connection.controller.faults;
      if (leavingDelayMs) setTimeout(tell, leavingDelayMs);
      else tell();
    }
    const known = new Set([...this.#devices.values()].map(({ connection }) => connection));
    for (const port of nativeControllers())
      if (this.#serves(port) && !known.has(port.connection)) this.#announce(port);
  }

  /** Those behind a dongle, too. */
  #serves({ connectable: { model } }: Port): boolean {
    return connectables.some((one) => one.model === model && this.#productIds.includes(one.productId));
  }

  #announce({ connection, connectable, entry }: Port): void {
    const { controller } = connection;
    const memory = controller.native as NativeMemory;
    const { build, version, slotAt } = memory.model;
    // Each build has one or the other: a handle that only takes firmware, or the version among the input.
    if (build === 2) {
      controller.input.put(VERSION_AT, version(controller.firmware.controller));
      // Only where the slot comes behind it must there be more.
      controller.input.put(LENGTH_AT, [memory.isPlain && !slotAt ? VERSION_AT + 3 : WHOLE]);
    }
    for (const isForFirmware of build === 1 ? [false, true] : [false]) {
      const handle = (this.#lastHandle += HANDLES_APART);
      const reportFirmware = (progress: number, result: number): void =>
        this.#firmwareProgressed?.(handle, progress, result, 0);
      const id = Number(entry.path);
      this.#devices.set(handle, { id, connection, connectable, memory, isForFirmware, reportFirmware });
      this.#deviceChanged?.(handle, ARRIVED, id, 0);
    }
  }
}
