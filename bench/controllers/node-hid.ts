import { EventEmitter } from 'node:events';
import type { Device, HIDAsync as RealHIDAsync } from 'node-hid';
import type { Connection, ReportListener } from './connection.ts';
import { connectionByHidPath, presentInterfaces } from './ports.ts';

type UsedMember = 'write' | 'close' | 'pause' | 'resume' | 'getDeviceInfo';

/** A handle to an open HID interface. It only receives reports while it has a listener for "data". */
export class HIDAsync extends EventEmitter implements Pick<RealHIDAsync, UsedMember> {
  readonly #connection: Connection;
  readonly #info: Device;
  readonly #listener: ReportListener = {
    onReport: (bytes) => this.#emitData(bytes),
    onDisconnect: () => {
      this.#isReading = false;
      // The real class also emits a text instead of an `Error`.
      setImmediate(() => this.#emitError('could not read from HID device'));
    },
  };
  #isClosed = false;
  #isReading = false;

  private constructor(connection: Connection, info: Device) {
    super();
    this.#connection = connection;
    this.#info = info;
    // Like the real class, this reads while it has a listener for "data". Node announces listeners before it adds them,
    // so reading starts a moment later. It also ends later, to keep the order.
    this.on('newListener', (eventName) => {
      if (eventName === 'data') process.nextTick(() => this.resume());
    });
    this.on('removeListener', (eventName) => {
      const wasLastDataListener = eventName === 'data' && this.listenerCount('data') === 0;
      if (wasLastDataListener) process.nextTick(() => this.pause());
    });
  }

  /** Opens a HID interface. Rejects if the controller is unplugged, or has the fault `failOpen`. */
  static async open(path: string): Promise<HIDAsync> {
    // Opening takes a moment. As in reality, the controller can be unplugged meanwhile.
    await new Promise(setImmediate);
    const connection = connectionByHidPath(path);
    if (!connection || connection.controller.faults.failOpen)
      throw new Error(`cannot open device with path ${path}`);
    const info = presentInterfaces().find((device) => device.path === path)!;
    return new HIDAsync(connection, info);
  }

  async write(values: number[] | Buffer): Promise<number> {
    if (this.#isClosed) throw new TypeError('device has been closed');
    await this.#connection.write(Uint8Array.from(values));
    return values.length;
  }

  getDeviceInfo = async (): Promise<Device> => this.#info;

  pause(): void {
    this.#isReading = false;
    this.#connection.removeListener(this.#listener);
  }

  /** Starts to receive reports, if there is a listener for them. */
  resume(): void {
    if (!this.listenerCount('data')) return;
    if (this.#isClosed) throw new TypeError('device has been closed');
    if (this.#isReading) throw new TypeError('read is already running');
    this.#isReading = true;
    this.#connection.addListener(this.#listener);
  }

  async close(): Promise<void> {
    if (this.#isClosed) throw new TypeError('device is already closed');
    this.#isClosed = true;
    await new Promise(setImmediate);
    this.pause();
    this.removeAllListeners();
  }

  /** Passes a report to the program, and notes how long the program takes to handle it. */
  #emitData(bytes: Buffer): void {
    const start = performance.now();
    try {
      this.emit('data', bytes);
      const microseconds = (performance.now() - start) * 1000;
      this.#connection.controller.handlingTimes.add(microseconds);
    } catch (error) {
      // The real class also turns errors of listeners into events.
      setImmediate(() => this.#emitError(error));
    }
  }

  #emitError(error: unknown): void {
    if (!this.#isClosed) this.emit('error', error);
  }
}

/** In place of an id, this stands for all ids. */
const ANY_ID = 0;

/** Lists the HID interfaces of all controllers with these ids. */
export const devicesAsync = async (vendorId = ANY_ID, productId = ANY_ID): Promise<Device[]> => {
  await new Promise(setImmediate);
  const isWanted = (device: Device): boolean =>
    (vendorId === ANY_ID || vendorId === device.vendorId) &&
    (productId === ANY_ID || productId === device.productId);
  // Returns copies, as the program may change them.
  return presentInterfaces()
    .filter(isWanted)
    .map((device) => ({ ...device }));
};
