import type { HidDevice } from '../../devices/hid-port.ts';
import { hidTransport } from '../../devices/hid-transport.ts';
import type { DeviceDriver } from '../../devices/live-drivers.ts';
import {
  deviceEventEmitter,
  mainEventBus,
  type DeviceEventName,
  type DeviceEvents,
} from '../../messages/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { log } from '../../support/log.ts';
import { rawHidCommandBuilder as commands, type Report } from './commands.ts';
import type { InputParser } from './input-report.ts';
import { watchInput, watchStatus, type StatusLayout } from './input-watch.ts';

export type Requests = { readonly [Name in DeviceEventName]?: (payload: DeviceEvents[Name]) => unknown };

interface InputModel {
  /** Names the driver in the log. */
  readonly name: string;
  readonly input: InputParser;
  readonly status: StatusLayout;
}

const VIBRATION = 1000;

/** What every raw-HID controller can do: tell its input, vibrate, and go into its update mode. */
export abstract class InputDriver implements DeviceDriver {
  protected isLoaded = false;
  protected isDestroyed = false;
  readonly #name: string;
  readonly #takeInput: (report: Uint8Array) => void;
  readonly #takeStatus: (report: Uint8Array) => void;
  readonly #endings: (() => void)[] = [];
  #vibrationTimer?: NodeJS.Timeout;

  constructor(
    protected readonly path: string,
    { name, input, status }: InputModel,
  ) {
    log.debug(`${name} created: `, path);
    this.#name = name;
    this.#takeInput = watchInput(input, (oldState, newState) =>
      mainEventBus.emit('gamepadStateChanged', path, oldState, newState),
    );
    this.#takeStatus = watchStatus(
      status,
      (state) => appStore.dispatch('updateDeviceProperties', { deviceId: path, state }),
      (colours) => deviceEventEmitter.emit('reqGetRgbStateAck', { ...colours, deviceId: path }),
    );
    this.listen({
      vibrate: (strengths) => this.#vibrate(strengths),
      reqQuickUpdate: () => this.#enterUpdateMode(),
    });
  }

  abstract loadProfile(device: HidDevice): void;

  destroy(): void {
    log.debug(`${this.#name} destroy: `, this.path);
    this.isDestroyed = true;
    if (this.#vibrationTimer) this.#stopVibration();
    for (const end of this.#endings.splice(0)) end();
  }

  /** Until the driver is destroyed. */
  protected listen(requests: Requests): void {
    for (const [name, handler] of Object.entries(requests) as [DeviceEventName, () => unknown][]) {
      deviceEventEmitter.onDevice(name, this.path, handler);
      this.#endings.push(() => deviceEventEmitter.offDevice(name, this.path, handler));
    }
  }

  protected receiveInput(report: Uint8Array): void {
    try {
      this.#takeInput(report);
      if (this.isLoaded) this.#takeStatus(report);
    } catch (error) {
      log.error('receivedGamepadData', error);
    }
  }

  protected sendNow(report: Report): void {
    hidTransport
      .writeImmediately(this.path, report)
      .catch((error) => log.error('not sent', this.path, error));
  }

  #vibrate({ left, right, duration }: DeviceEvents['vibrate']): void {
    clearTimeout(this.#vibrationTimer);
    this.sendNow(commands.getVibrationCommand(left, right));
    this.#vibrationTimer = setTimeout(() => this.#stopVibration(), duration || VIBRATION);
  }

  #stopVibration(): void {
    clearTimeout(this.#vibrationTimer);
    this.#vibrationTimer = undefined;
    this.sendNow(commands.getVibrationCommand(0, 0));
  }

  #enterUpdateMode(): void {
    log.info('reqQuickUpdate', this.path);
    appStore.dispatch('setIsManualUpdating', true);
    this.sendNow(commands.getQuickUpdateCommand());
  }
}
