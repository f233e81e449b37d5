import { EventEmitter } from 'node:events';
import type { Device, HIDAsync as RealHIDAsync } from 'node-hid';
import type { Connection, ReportListener } from './connection.ts';
import { connectionAt, presentInterfaces } from './ports.ts';

type UsedMember = 'write' | 'close' | 'pause' | 'resume' | 'getDeviceInfo';

/**
 * Replaces the class of the same name in the package `node-hid`. Like the real one, it emits some errors as mere texts.
 */
export class HIDAsync extends EventEmitter implements Pick<RealHIDAsync, UsedMember> {
  readonly #connection: Connection;
  readonly #info: Device;
  readonly #listener: ReportListener = {
    onReport: (bytes) => this.#emitData(bytes),
    onDisconnect: () => {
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
    this.#connection.removeListener(this.#listener);
  }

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

  #emitData(bytes: Buffer): void {
    const start = performance.now();
    try {
      this.emit('data', bytes);
      this.#connection.controller.deliveries.add((performance.now() - start) * 1000);
    } catch (error) {
      setImmediate(() => this.#emitError(error));
    }
  }

  #emitError(error: unknown): void {
    if (!this.#isClosed) this.emit('error', error);
  }
}

/** Lists the HID interfaces with these ids. 0 matches all. */
export const devicesAsync = async (vendorId = 0, productId = 0): Promise<Device[]> => {
  await new Promise(setImmediate);
  return presentInterfaces()
    .filter((device) => [device.vendorId, 0].includes(vendorId) && [device.productId, 0].includes(productId))
    .map((device) => ({ ...device }));
};
