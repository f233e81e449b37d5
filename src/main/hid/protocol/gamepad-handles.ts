import { formatByteToStr } from '#common/bytes.ts';
import { uniqueIdOf } from '../../devices/controller-registry.ts';
import { openHid, type HidDevice, type HidHandle } from '../../devices/hid-port.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import type { Report } from './commands.ts';

/**
 * Keeps the controllers' gamepad interfaces open, which are those that games use. The program configures a controller
 * through another interface.
 */
class GamepadHandles {
  /** The open gamepad interfaces, by their paths. */
  readonly #handles = new Map<string, HidHandle>();

  /** Opens a gamepad interface, and emits its reports as the event `recvdata`. */
  async open({ path }: HidDevice): Promise<void> {
    const onReport = deviceEventEmitter.deviceChannel('recvdata', path);
    const onFailure = (error: unknown): void => {
      log.error('the gamepad does not answer', path, error);
      // If the interface was opened again meanwhile, its new handle stays open.
      const isCurrent = this.#handles.get(path) === handle;
      if (isCurrent) this.#closeHandle(path);
    };
    // `onFailure` needs the handle, but is only called after `openHid` has returned it.
    const handle = await openHid(path, onReport, onFailure);
    // If the interface was open already, its older handle is closed.
    this.#closeHandle(path);
    this.#handles.set(path, handle);
  }

  /**
   * Sends a report to a controller's gamepad interface, without the queue. `deviceId` is the path of its configuration
   * interface.
   */
  async writeToGamepadImmediately(deviceId: string, bytes: Report): Promise<void> {
    // Most controllers have one gamepad interface. Of several, the first gets the report.
    const [gamepadPath = ''] = this.#pathsOf(deviceId);
    const handle = this.#handles.get(gamepadPath);
    if (!handle) {
      const report = formatByteToStr(bytes);
      log.error(`writeToGamepadImmediately fail, cannot find deviceId: ${deviceId}, ${report}`);
      return;
    }
    await handle.write(bytes);
  }

  close(deviceId: string): void {
    for (const path of this.#pathsOf(deviceId)) this.#closeHandle(path);
  }

  closeAll(): void {
    for (const path of [...this.#handles.keys()]) this.#closeHandle(path);
  }

  /** The paths of all open gamepad interfaces of this controller. */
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
