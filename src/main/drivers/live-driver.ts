import type { DeviceRecord } from '#common/records/device.ts';
import { findDevice } from '#common/store/devices.ts';
import type { DeviceDriver } from '../devices/live-drivers.ts';
import {
  deviceEventEmitter,
  mainEventBus,
  type DeviceEventName,
  type DeviceEvents,
} from '../events/event-channels.ts';
import { endOfRecording, noteRecording } from './left-recordings.ts';
import { Pacer } from './pacer.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { calibrationIn, coloursIn, type InputModel } from './input/input-model.ts';
import { watchInput, watchPlaces } from './input/input-watch.ts';

export type Requests = { readonly [Name in DeviceEventName]?: (payload: DeviceEvents[Name]) => unknown };

const VIBRATION = 1000;
/** Lights fade softly enough for every other frame of the page. In milliseconds. */
const LIGHT_PACE = 33;

/** The way to one controller, in whatever it speaks. */
export interface ControllerLink {
  vibrate(left: number, right: number): void;
  /** The controller comes back as a drive that takes firmware, or takes it as it is. */
  enterUpdateMode(isManual: boolean): void;
  /** The controller takes this file as it is. */
  takeFirmware?(request: DeviceEvents['reqDfu']): unknown;
}

/** What every controller can do: tell its input, vibrate, and go into its update mode. */
export abstract class LiveDriver implements DeviceDriver {
  protected isLoaded = false;
  /** Takes the reports that tell colours. */
  protected readonly lights: Pacer<Uint8Array>;
  readonly #name: string;
  readonly #input: InputModel;
  readonly #controls: ReturnType<typeof watchInput>;
  /** Take the reports of a loaded controller. */
  #status: readonly ((report: Uint8Array) => void)[] = [];
  readonly #endings: (() => void)[] = [];
  #vibrationTimer?: NodeJS.Timeout;

  constructor(
    protected readonly path: string,
    { name, input }: { name: string; input: InputModel },
    private readonly link: ControllerLink,
  ) {
    log.debug(`${name} created: `, path);
    this.#name = name;
    this.#input = input;
    this.#controls = watchInput(input.controls, (oldState, newState) =>
      mainEventBus.emit('gamepadStateChanged', path, oldState, newState),
    );
    this.lights = new Pacer(LIGHT_PACE, (report) => this.#tellColours(report));
    this.listen({
      vibrate: (strengths) => this.#vibrate(strengths),
      reqQuickUpdate: () => this.#enterUpdateMode(true),
      reqQuickUpdateWithPrompt: () => this.#enterUpdateMode(false),
      reqDfu: (request) => link.takeFirmware?.(request),
      reqSetMacroRecordStatus: (request) => {
        const record = this.isLoaded && this.#record;
        if (record) noteRecording(record, request);
      },
    });
  }

  destroy(): void {
    log.debug(`${this.#name} destroy: `, this.path);
    this.#controls.end();
    this.lights.end();
    if (this.#vibrationTimer) this.#stopVibration();
    // One that was pulled out hears it when it is back.
    this.isLoaded = false;
    this.#endRecording();
    for (const end of this.#endings.splice(0)) end();
  }

  /** Until the driver is destroyed. */
  protected listen(requests: Requests): void {
    for (const [name, handler] of Object.entries(requests) as [DeviceEventName, () => unknown][]) {
      deviceEventEmitter.onDevice(name, this.path, handler);
      this.#endings.push(() => deviceEventEmitter.offDevice(name, this.path, handler));
    }
  }

  protected tellLoaded(record: DeviceRecord): void {
    deviceEventEmitter.emit('deviceLoaded', record);
    // A controller can be read anew, and its new record knows nothing of its state.
    this.#status = this.#watchStatus();
    this.isLoaded = true;
    this.#endRecording();
  }

  protected receiveInput(report: Uint8Array, hasStatus = true): void {
    try {
      this.#controls.take(report);
      if (hasStatus) for (const take of this.#status) take(report);
    } catch (error) {
      log.error('receivedGamepadData', error);
    }
  }

  #watchStatus(): ((report: Uint8Array) => void)[] {
    const { status, colours, usesReplies, calibrationAt } = this.#input;
    const deviceId = this.path;
    const watches: ((report: Uint8Array) => void)[] = [];
    if (status)
      watches.push(
        watchPlaces(status.places, (report) =>
          appStore.dispatch('updateDeviceProperties', { deviceId, state: status.liveState(report) }),
        ),
      );
    if (calibrationAt !== undefined) {
      const places = [calibrationAt, calibrationAt + 1].map((at) => [at, 255] as const);
      watches.push(
        watchPlaces(places, (report) =>
          deviceEventEmitter.emit('deviceEventForward', {
            deviceId,
            eventName: 'CalibrationStateChanged',
            payload: calibrationIn(report, calibrationAt),
          }),
        ),
      );
    }
    if (colours && !usesReplies) watches.push((report) => this.lights.put(report));
    return watches;
  }

  get #record(): DeviceRecord | undefined {
    return findDevice(appStore.state.AppModel, this.path);
  }

  #endRecording(): void {
    const request = this.#record && endOfRecording(this.#record);
    if (request) deviceEventEmitter.emitDevice('reqSetMacroRecordStatus', this.path, request);
  }

  #tellColours(report: Uint8Array): void {
    const { colours } = this.#input;
    const shown = colours && coloursIn(report, colours);
    if (shown) deviceEventEmitter.emit('reqGetRgbStateAck', { ...shown, deviceId: this.path });
    else log.warn('colours of a short report dropped', this.path, report.length);
  }

  #vibrate({ left, right, duration }: DeviceEvents['vibrate']): void {
    clearTimeout(this.#vibrationTimer);
    this.link.vibrate(left, right);
    this.#vibrationTimer = setTimeout(() => this.#stopVibration(), duration || VIBRATION);
  }

  #stopVibration(): void {
    clearTimeout(this.#vibrationTimer);
    this.#vibrationTimer = undefined;
    this.link.vibrate(0, 0);
  }

  /** The page shows a manual update where it was asked for, and any other over everything. */
  #enterUpdateMode(isManual: boolean): void {
    log.info('reqQuickUpdate', this.path, { isManual });
    appStore.dispatch('setIsManualUpdating', isManual);
    this.link.enterUpdateMode(isManual);
  }
}
