import type { CalibrationProgress } from '#common/messages.ts';
import type { DeviceLiveState, DeviceRecord } from '#common/records/device.ts';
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
import {
  controlsActivity,
  noteDisconnected,
  noteRequest,
  stopRequestsFor,
  type TargetDevice,
} from './activities.ts';
import { Commands, type CommandResult, type PendingCommand } from './commands.ts';
import { Throttle } from './throttle.ts';
import { appStore } from '../store/app-store.ts';
import { finishBeforeQuit } from '../support/before-quit.ts';
import { FailureLog } from '../support/failure-log.ts';
import { log } from '../support/log.ts';
import { calibrationIn, coloursIn, type InputModel } from './input/input-model.ts';
import { watchBits, watchInput } from './input/input-watch.ts';
import { Presence } from './input/presence.ts';

/**
 * What to do with the requests to one controller. A handler that starts or stops an activity, such as a calibration,
 * has to return true once the controller has accepted that.
 */
export type RequestHandlers = {
  readonly [Name in DeviceEventName]?: (payload: DeviceEvents[Name]) => unknown;
};

type Handler = (request?: unknown) => unknown;

/** How long a controller vibrates if the request doesn't say it, in milliseconds. */
const DEFAULT_VIBRATION = 1000;
/** How often the page gets the colours of the lights, in milliseconds. Every other frame is enough for soft fades. */
const COLOUR_INTERVAL = 33;

/** Sends commands to one controller in its protocol. */
export interface ControllerLink {
  vibrate(left: number, right: number, command: PendingCommand): Promise<CommandResult>;
  /** Makes the controller ready for new firmware. Most models restart as a drive for that. */
  enterUpdateMode(isManual: boolean): void;
  /** Flashes the controller with a firmware file, if its model can do that without restarting as a drive. */
  flash?(request: DeviceEvents['reqDfu']): unknown;
}

/** Which activities the controller reports as running. Undefined until it has reported anything about them. */
export interface ReportedActivities {
  recording?: boolean;
  calibration?: boolean;
}

/** What the drivers of all controllers have in common: input, vibration, and the start of firmware updates. */
export abstract class LiveDriver implements DeviceDriver {
  protected isLoaded = false;
  /** Takes the reports that hold the colours of the lights. */
  protected readonly colourReports: Throttle<Uint8Array>;
  protected readonly commands = new Commands(() => this.presence.isSilent);
  protected readonly presence = new Presence({
    onSilence: () => mainEventBus.emit('gamepadSilent', this.path),
    onReturn: () => this.isLoaded && this.reread(),
  });
  protected readonly reportedActivities: ReportedActivities = {};
  readonly #name: string;
  readonly #input: InputModel;
  readonly #controls: ReturnType<typeof watchInput>;
  /** Functions that look for changes in the status, such as the battery level. Each gets all input reports. */
  #statusWatchers: readonly ((report: Uint8Array) => void)[] = [];
  readonly #cleanups: (() => void)[] = [];
  #vibrationTimer?: NodeJS.Timeout;
  /** Logs a failure once, not with each report: there can be 8000 a second. */
  readonly #failures = new FailureLog();
  /** Undefined until the controller can receive commands. */
  #device?: TargetDevice;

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
    this.colourReports = new Throttle(COLOUR_INTERVAL, (report) => this.#emitColours(report));
    this.listen({
      vibrate: (strengths) => this.#vibrate(strengths),
      reqQuickUpdate: () => this.#enterUpdateMode(true),
      reqQuickUpdateWithPrompt: () => this.#enterUpdateMode(false),
      reqDfu: (request) => link.flash?.(request),
    });
    // The page that has started the activities is gone, or will be soon.
    const stopActivities = (): void => this.#stopActivities();
    for (const event of ['pageLoaded', 'sessionEnding'] as const) {
      deviceEventEmitter.on(event, stopActivities);
      this.#cleanups.push(() => deviceEventEmitter.off(event, stopActivities));
    }
  }

  destroy(isGone: boolean): void {
    log.debug(`${this.#name} destroy: `, this.path);
    clearTimeout(this.#vibrationTimer);
    if (isGone) {
      // The activities of a disconnected controller are stopped when it reconnects.
      noteDisconnected(this.path);
      return void this.#release();
    }
    this.#stopActivities();
    // The driver still has to receive the replies to these commands.
    const inputStopped = this.commands.settled().then(() => this.stopInput());
    void finishBeforeQuit(inputStopped.then(() => this.#release()));
  }

  #release(): unknown {
    this.presence.end();
    this.#controls.end();
    this.colourReports.end();
    this.isLoaded = false;
    for (const cleanUp of this.#cleanups.splice(0)) cleanUp();
    this.commands.end();
    return this.close();
  }

  /**
   * Tells the controller to stop sending input, where that is possible. This has to be its last command: without input,
   * it would count as silent, and further commands as not received.
   */
  protected async stopInput(): Promise<unknown> {
    return undefined;
  }

  /** Closes the connection to the controller. */
  protected abstract close(): unknown;

  /**
   * Reads everything again that may have changed while the controller was silent or disconnected. Its pages stay open,
   * and pending edits are still sent.
   */
  protected reread(): void {}

  /** Handles these requests until the driver is destroyed. */
  protected listen(handlers: RequestHandlers): void {
    for (const [name, handle] of Object.entries(handlers) as [DeviceEventName, Handler][]) {
      const handler = controlsActivity(name)
        ? (request: unknown) => this.#handleActivityRequest(name, handle, request)
        : handle;
      deviceEventEmitter.onDevice(name, this.path, handler);
      this.#cleanups.push(() => deviceEventEmitter.offDevice(name, this.path, handler));
    }
  }

  /** Also notes what the request starts or stops on the controller. What is left running can be stopped later. */
  async #handleActivityRequest(name: DeviceEventName, handle: Handler, request: unknown): Promise<void> {
    const noteAccepted = this.#device && noteRequest(this.#device, name, request);
    const isAccepted = (await handle(request)) === true;
    if (isAccepted) noteAccepted?.();
  }

  /**
   * Call as soon as the controller can receive commands. Activities that were running when it disconnected can still be
   * running, and are stopped.
   */
  protected noteArrival(device: DeviceIds): void {
    const { productType = '' } = deviceModels.getConfig(device);
    this.#device = { deviceId: this.path, productType };
    this.#stopActivities(true);
  }

  /** Call when the controller has been read, also when it was loaded again. */
  protected announceLoaded(record: DeviceRecord): void {
    deviceEventEmitter.emit('deviceLoaded', record);
    // New watchers report the whole status with the next input, as the new record doesn't have it yet.
    this.#statusWatchers = this.#watchStatus();
    this.isLoaded = true;
    this.#stopActivities(true);
  }

  /** Call with each input report. Without `hasStatus`, it holds only the state of the controls. */
  protected receiveInput(report: Uint8Array, hasStatus = true): void {
    try {
      this.presence.noteReport(report);
      this.#controls.receive(report);
      if (hasStatus) for (const watch of this.#statusWatchers) watch(report);
    } catch (error) {
      this.#failures.tell('input', 'receivedGamepadData', error);
    }
  }

  #watchStatus(): ((report: Uint8Array) => void)[] {
    const { status, colours, usesReplies, calibrationAt } = this.#input;
    const watchers: ((report: Uint8Array) => void)[] = [];
    if (status)
      watchers.push(watchBits(status.watchedBits, (report) => this.#updateState(status.liveState(report))));
    if (calibrationAt !== undefined) {
      const calibrationBytes = [calibrationAt, calibrationAt + 1].map((at) => [at, 255] as const);
      watchers.push(
        watchBits(calibrationBytes, (report) =>
          this.#updateCalibration(calibrationIn(report, calibrationAt)),
        ),
      );
    }
    if (colours && !usesReplies) watchers.push((report) => this.colourReports.push(report));
    return watchers;
  }

  #updateState(state: Partial<DeviceLiveState>): void {
    if (state.macroRecordState !== undefined) this.reportedActivities.recording = !!state.macroRecordState;
    appStore.dispatch('updateDeviceProperties', { deviceId: this.path, state });
  }

  #updateCalibration(progress: CalibrationProgress): void {
    this.reportedActivities.calibration = progress.isCalMode;
    deviceEventEmitter.emit('deviceEventForward', {
      deviceId: this.path,
      eventName: 'CalibrationStateChanged',
      payload: progress,
    });
  }

  /**
   * Stops everything that was started on the controller and may still be running, such as vibration. On a controller
   * that has just connected, that includes what was left running on any controller of its model.
   */
  #stopActivities(hasJustConnected = false): void {
    if (!this.#device) return;
    const record = findDevice(appStore.state.AppModel, this.path);
    for (const { event, request } of stopRequestsFor({ ...record, ...this.#device }, hasJustConnected))
      deviceEventEmitter.emitAny(event, this.path, request);
  }

  #emitColours(report: Uint8Array): void {
    const { colours } = this.#input;
    const shown = colours && coloursIn(report, colours);
    if (shown) deviceEventEmitter.emit('reqGetRgbStateAck', { ...shown, deviceId: this.path });
    else log.warn('colours of a short report dropped', this.path, report.length);
  }

  #vibrate({ left, right, duration }: DeviceEvents['vibrate']): Promise<boolean> {
    clearTimeout(this.#vibrationTimer);
    const stop = (): void =>
      deviceEventEmitter.emitDevice('vibrate', this.path, { left: 0, right: 0, duration: 0 });
    // A request with zeros only stops the vibration, and needs no timer.
    if (left + right + duration > 0) this.#vibrationTimer = setTimeout(stop, duration || DEFAULT_VIBRATION);
    return this.commands.send('vibrate', (command) => this.link.vibrate(left, right, command));
  }

  /** The page shows a manual update where it was requested, and any other one above everything else. */
  #enterUpdateMode(isManual: boolean): void {
    log.info('reqQuickUpdate', this.path, { isManual });
    if (updateLedger.request(this.path, isManual)) this.link.enterUpdateMode(isManual);
  }
}
