import type { DeviceRecord } from '#common/records/device.ts';
import { findDevice } from '#common/store/devices.ts';
import { deviceModels } from '../devices/catalogue/device-models.ts';
import type { DeviceIds } from '../devices/catalogue/mode-lookup.ts';
import { updateLedger } from '../devices/firmware/update-ledger.ts';
import type { DeviceDriver } from '../devices/live-drivers.ts';
import {
  deviceEventEmitter,
  mainEventBus,
  type DeviceEventName,
  type DeviceEvents,
} from '../events/event-channels.ts';
import { canBegin, endingsFor, noteArrival, noteLeaving, noteRequest, type Addressee } from './begun.ts';
import { Commands, type Answer, type Wish } from './commands.ts';
import { Pacer } from './pacer.ts';
import { appStore } from '../store/app-store.ts';
import { finishBeforeQuit } from '../support/before-quit.ts';
import { FailureLog } from '../support/failure-log.ts';
import { log } from '../support/log.ts';
import { calibrationIn, coloursIn, type InputModel } from './input/input-model.ts';
import { watchInput, watchPlaces } from './input/input-watch.ts';
import { Presence } from './input/presence.ts';

/** What begins or ends something in the controller answers true once that has been taken. */
export type Requests = { readonly [Name in DeviceEventName]?: (payload: DeviceEvents[Name]) => unknown };

type Handler = (request?: unknown) => unknown;

const VIBRATION = 1000;
/** Lights fade softly enough for every other frame of the page. In milliseconds. */
const LIGHT_PACE = 33;

/** The way to one controller, in whatever it speaks. */
export interface ControllerLink {
  vibrate(left: number, right: number, wish: Wish): Promise<Answer>;
  /** The controller comes back as a drive that takes firmware, or takes it as it is. */
  enterUpdateMode(isManual: boolean): void;
  /** The controller takes this file as it is. */
  takeFirmware?(request: DeviceEvents['reqDfu']): unknown;
}

/** What a controller says that it does at the moment. Undefined until it has said so. */
export interface GoingOn {
  recording?: boolean;
  calibration?: boolean;
}

/** What every controller can do: tell its input, vibrate, and go into its update mode. */
export abstract class LiveDriver implements DeviceDriver {
  protected isLoaded = false;
  /** Takes the reports that tell colours. */
  protected readonly lights: Pacer<Uint8Array>;
  protected readonly commands = new Commands(() => this.presence.isSilent);
  protected readonly presence = new Presence({
    onSilence: () => mainEventBus.emit('gamepadSilent', this.path),
    onReturn: () => this.isLoaded && this.readAnew(),
  });
  protected readonly goingOn: GoingOn = {};
  readonly #name: string;
  readonly #input: InputModel;
  readonly #controls: ReturnType<typeof watchInput>;
  /** Take the reports of a loaded controller. */
  #status: readonly ((report: Uint8Array) => void)[] = [];
  readonly #endings: (() => void)[] = [];
  #vibrationTimer?: NodeJS.Timeout;
  /** Reports come up to 8000 times a second. */
  readonly #failures = new FailureLog();
  #addressee?: Addressee;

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
    });
    const endAll = (): void => this.#endAll();
    for (const event of ['pageLoaded', 'sessionEnding'] as const) {
      deviceEventEmitter.on(event, endAll);
      this.#endings.push(() => deviceEventEmitter.off(event, endAll));
    }
  }

  destroy(isGone: boolean): void {
    log.debug(`${this.#name} destroy: `, this.path);
    clearTimeout(this.#vibrationTimer);
    // One that was pulled out hears it when it is back.
    if (isGone) {
      noteLeaving(this.path);
      return void this.#end();
    }
    this.#endAll();
    // Its answers are heard until the last of that has been taken.
    const settled = this.commands.settled().then(() => this.hush());
    void finishBeforeQuit(settled.then(() => this.#end()));
  }

  #end(): unknown {
    this.presence.end();
    this.#controls.end();
    this.lights.end();
    this.isLoaded = false;
    for (const end of this.#endings.splice(0)) end();
    this.commands.end();
    return this.close();
  }

  /** The last command. Before it, a silent controller counts as one that has not heard the others. */
  protected async hush(): Promise<unknown> {
    return undefined;
  }

  /** Lets go of the controller, which has heard its last command. */
  protected abstract close(): unknown;

  /** It was away, and can have been changed meanwhile. Its pages stay open, and what is on its way there goes on. */
  protected readAnew(): void {}

  /** Until the driver is destroyed. */
  protected listen(requests: Requests): void {
    for (const [name, handle] of Object.entries(requests) as [DeviceEventName, Handler][]) {
      const handler = canBegin(name) ? (request: unknown) => this.#carryOut(name, handle, request) : handle;
      deviceEventEmitter.onDevice(name, this.path, handler);
      this.#endings.push(() => deviceEventEmitter.offDevice(name, this.path, handler));
    }
  }

  async #carryOut(name: DeviceEventName, handle: Handler, request: unknown): Promise<void> {
    const finish = this.#addressee && noteRequest(this.#addressee, name, request);
    if ((await handle(request)) === true) finish?.();
  }

  /** Call as soon as the controller can be told something. It may still go on with what it did before it was away. */
  protected greet(device: DeviceIds): void {
    const { productType = '' } = deviceModels.getConfig(device);
    this.#addressee = { deviceId: this.path, productType };
    noteArrival(this.#addressee);
    this.#endAll();
  }

  protected tellLoaded(record: DeviceRecord): void {
    deviceEventEmitter.emit('deviceLoaded', record);
    // A controller can be read anew, and its new record knows nothing of its state.
    this.#status = this.#watchStatus();
    this.isLoaded = true;
    this.#endAll();
  }

  protected receiveInput(report: Uint8Array, hasStatus = true): void {
    try {
      this.presence.hear(report);
      this.#controls.take(report);
      if (hasStatus) for (const take of this.#status) take(report);
    } catch (error) {
      this.#failures.tell('input', 'receivedGamepadData', error);
    }
  }

  #watchStatus(): ((report: Uint8Array) => void)[] {
    const { status, colours, usesReplies, calibrationAt } = this.#input;
    const deviceId = this.path;
    const watches: ((report: Uint8Array) => void)[] = [];
    if (status)
      watches.push(
        watchPlaces(status.places, (report) => {
          const state = status.liveState(report);
          if (state.macroRecordState !== undefined) this.goingOn.recording = !!state.macroRecordState;
          appStore.dispatch('updateDeviceProperties', { deviceId, state });
        }),
      );
    if (calibrationAt !== undefined) {
      const places = [calibrationAt, calibrationAt + 1].map((at) => [at, 255] as const);
      watches.push(
        watchPlaces(places, (report) => {
          const payload = calibrationIn(report, calibrationAt);
          this.goingOn.calibration = payload.isCalMode;
          deviceEventEmitter.emit('deviceEventForward', {
            deviceId,
            eventName: 'CalibrationStateChanged',
            payload,
          });
        }),
      );
    }
    if (colours && !usesReplies) watches.push((report) => this.lights.put(report));
    return watches;
  }

  /** Whoever began something has gone. */
  #endAll(): void {
    const record = findDevice(appStore.state.AppModel, this.path);
    const endings = this.#addressee ? endingsFor({ ...record, ...this.#addressee }) : [];
    for (const { event, request } of endings) deviceEventEmitter.emitAny(event, this.path, request);
  }

  #tellColours(report: Uint8Array): void {
    const { colours } = this.#input;
    const shown = colours && coloursIn(report, colours);
    if (shown) deviceEventEmitter.emit('reqGetRgbStateAck', { ...shown, deviceId: this.path });
    else log.warn('colours of a short report dropped', this.path, report.length);
  }

  #vibrate({ left, right, duration }: DeviceEvents['vibrate']): Promise<boolean> {
    clearTimeout(this.#vibrationTimer);
    const stop = (): void =>
      deviceEventEmitter.emitDevice('vibrate', this.path, { left: 0, right: 0, duration: 0 });
    // Each request is followed by a stop, and that by nothing.
    if (left + right + duration > 0) this.#vibrationTimer = setTimeout(stop, duration || VIBRATION);
    return this.commands.tell('vibrate', (wish) => this.link.vibrate(left, right, wish));
  }

  /** The page shows a manual update where it was asked for, and any other over everything. */
  #enterUpdateMode(isManual: boolean): void {
    log.info('reqQuickUpdate', this.path, { isManual });
    if (updateLedger.ask(this.path, isManual)) this.link.enterUpdateMode(isManual);
  }
}
