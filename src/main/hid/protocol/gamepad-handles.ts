import { formatByteToStr } from '#common/bytes.ts';
import { uniqueIdOf } from '../../devices/controller-registry.ts';
import { openHid, type HidDevice, type HidHandle } from '../../devices/hid-port.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import type { Report } from './commands.ts';

/** Keeps the gamepad interfaces of controllers open. Games use these; another interface is for configuration. */
class GamepadHandles {
  readonly #handles = new Map<string, HidHandle>();

  /** Opens the gamepad interface at this path. Rejects when that fails. */
  async add({ path }: HidDevice): Promise<void> {
    const onReport = deviceEventEmitter.deviceChannel('recvdata', path);
    const handle = await openHid(path, onReport, (error) => {
      log.error('the gamepad does not answer', path, error);
      if (this.#handles.get(path) === handle) this.#closeHandle(path);
    });
    this.#closeHandle(path);
    this.#handles.set(path, handle);
  }

  /** `deviceId` is the path of the controller's configuration interface, here and in `close`. */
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
    for (const path of this.#pathsOf(deviceId)) this.#closeHandle(path);
  }

  closeAll(): void {
    for (const path of [...this.#handles.keys()]) this.#closeHandle(path);
  }

  /** The paths of the open gamepad interfaces that belong to a controller. */
  #pathsOf(deviceId: string): string[] {
    const controllerId = uniqueIdOf(deviceId);
    if (!controllerId) return [];
    return [...this.#handles.keys()].filter((path) => uniqueIdOf(path) === controllerId);
  }

  #closeHandle(path: string): void {
    this.#handles.get(path)?.close();
    this.#handles.delete(path);
  }
}

export const gamepadHandles = new GamepadHandles();

deviceEventEmitter.on('disconnected', (deviceId) => gamepadHandles.close(deviceId));
deviceEventEmitter.on('destroy', () => gamepadHandles.closeAll());
