import { EventEmitter } from 'node:events';
import type { Device, HIDAsync as RealHIDAsync } from 'node-hid';
import type { Connection, Reader } from './connection.ts';
import { connectionAt, presentInterfaces } from './ports.ts';

type Used = 'write' | 'close' | 'pause' | 'resume' | 'getDeviceInfo';

/** Behaves like the real one, down to errors that are events with a text. */
export class HIDAsync extends EventEmitter implements Pick<RealHIDAsync, Used> {
  readonly #connection: Connection;
  readonly #info: Device;
  readonly #reader: Reader = {
    report: (bytes) => this.#emitData(bytes),
    lost: () => {
      this.#isReading = false;
      setImmediate(() => this.#emitError('could not read from HID device'));
    },
  };
  #isClosed = false;
  #isReading = false;

  private constructor(connection: Connection, info: Device) {
    super();
    this.#connection = connection;
    this.#info = info;
    this.on('newListener', (name) => name === 'data' && process.nextTick(() => this.resume()));
    this.on('removeListener', (name) => {
      if (name === 'data' && !this.listenerCount('data')) process.nextTick(() => this.pause());
    });
  }

  static async open(path: string): Promise<HIDAsync> {
    await new Promise(setImmediate);
    const connection = connectionAt(path);
    if (!connection || connection.controller.faults.failOpen)
      throw new Error(`cannot open device with path ${path}`);
    return new HIDAsync(
      connection,
      presentInterfaces().find((device) => device.path === path)!,
    );
  }

  async write(values: number[] | Buffer): Promise<number> {
    if (this.#isClosed) throw new TypeError('device has been closed');
    await this.#connection.write(Uint8Array.from(values));
    return values.length;
  }

  getDeviceInfo = async (): Promise<Device> => this.#info;

  pause(): void {
    this.#isReading = false;
    this.#connection.removeReader(this.#reader);
  }

  resume(): void {
    if (!this.listenerCount('data')) return;
    if (this.#isClosed) throw new TypeError('device has been closed');
    if (this.#isReading) throw new TypeError('read is already running');
    this.#isReading = true;
    this.#connection.addReader(this.#reader);
  }

  async close(): Promise<void> {
    if (this.#isClosed) throw new TypeError('device is already closed');
    this.#isClosed = true;
    await new Promise(setImmediate);
    this.pause();
    this.removeAllListeners();
  }

  #emitData(bytes: Buffer): void {
    const begin = performance.now();
    try {
      this.emit('data', bytes);
      this.#connection.controller.deliveries.add((performance.now() - begin) * 1000);
    } catch (error) {
      setImmediate(() => this.#emitError(error));
    }
  }

  #emitError(error: unknown): void {
    if (!this.#isClosed) this.emit('error', error);
  }
}

/** 0 stands for any. */
export const devicesAsync = async (vendorId = 0, productId = 0): Promise<Device[]> => {
  await new Promise(setImmediate);
  return presentInterfaces()
    .filter((device) => [device.vendorId, 0].includes(vendorId) && [device.productId, 0].includes(productId))
    .map((device) => ({ ...device }));
};
