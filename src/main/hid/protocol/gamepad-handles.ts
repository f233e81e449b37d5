import { formatByteToStr } from '#common/bytes.ts';
import { uniqueIdOf } from '../../devices/controller-registry.ts';
import { openHid, type HidDevice, type HidHandle } from '../../devices/hid-port.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import type { Report } from './commands.ts';

/** Holds open what controllers have for games, beside the interface that they are set up by. */
class GamepadHandles {
  readonly #handles = new Map<string, HidHandle>();

  /** Rejects when the interface can't be opened. */
  async add({ path }: HidDevice): Promise<void> {
    const onReport = deviceEventEmitter.deviceChannel('recvdata', path);
    const handle = await openHid(path, onReport, (error) => {
      log.error('the gamepad does not answer', path, error);
      if (this.#handles.get(path) === handle) this.#drop(path);
    });
    this.#drop(path);
    this.#handles.set(path, handle);
  }

  /** The device is named by the interface that it is set up by, here and for closing. */
  async writeToGamepadImmediately(deviceId: string, bytes: Report): Promise<void> {
    const [path = ''] = this.#pathsOf(deviceId);
    const handle = this.#handles.get(path);
    if (handle) await handle.write(bytes);
    else
      log.error(
        `writeToGamepadImmediately fail, cannot find deviceId: ${deviceId}, ${formatByteToStr(bytes)}`,
      );
  }

  close(deviceId: string): void {
    for (const path of this.#pathsOf(deviceId)) this.#drop(path);
  }

  closeAll(): void {
    for (const path of [...this.#handles.keys()]) this.#drop(path);
  }

  #pathsOf(deviceId: string): string[] {
    const id = uniqueIdOf(deviceId);
    return id ? [...this.#handles.keys()].filter((path) => uniqueIdOf(path) === id) : [];
  }

  #drop(path: string): void {
    this.#handles.get(path)?.close();
    this.#handles.delete(path);
  }
}

export const gamepadHandles = new GamepadHandles();

deviceEventEmitter.on('disconnected', (deviceId) => gamepadHandles.close(deviceId));
deviceEventEmitter.on('destroy', () => gamepadHandles.closeAll());
