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
import { whenBitsChange, watchInput, wholeByte } from './input/input-watch.ts';
import { Presence } from './input/presence.ts';

/**
 * The functions that handle the page's requests to a controller. If a request starts or stops an activity, its function
 * must resolve to true once the controller has accepted the request.
 */
export type RequestHandlers = {
  readonly [Name in DeviceEventName]?: (payload: DeviceEvents[Name]) => unknown;
};

type Handler = (request?: unknown) => unknown;
type ReportWatcher = (report: Uint8Array) => void;
type ReportContent = 'controls and status' | 'only controls';

/** How long a controller vibrates if the request doesn't say it, in milliseconds. */
const DEFAULT_VIBRATION = 1000;
/** How often the page gets the lights' colours, in milliseconds. Every second frame is enough for soft fades. */
const COLOUR_INTERVAL = 33;

/** The commands of a controller that differ between protocols. */
export interface ControllerLink {
  /** Sets the strengths of the left and the right motor, from 0 (off) to 255. */
  vibrate(left: number, right: number, command: PendingCommand): Promise<CommandResult>;
  /**
   * Prepares the controller for new firmware. Most models restart as a drive for that. `isInDialog` is true if the
   * page's dialog for firmware updates shows the progress.
   */
  enterUpdateMode(isInDialog: boolean): void;
  /** Flashes the controller. Missing for models that restart as a drive instead. */
  flash?(request: DeviceEvents['reqDfu']): unknown;
}

/** Which activities the controller reports as running. Each one is undefined until it has been reported. */
export interface ReportedActivities {
  recording?: boolean;
  calibration?: boolean;
}

/** What all drivers have in common: input, vibration, and the start of firmware updates. */
export abstract class LiveDriver implements DeviceDriver {
  /** True once the controller has been read and the pages show it. */
  protected isLoaded = false;
  protected readonly colourReports: Throttle<Uint8Array>;
  protected readonly presence = new Presence({
    onSilence: () => mainEventBus.emit('gamepadSilent', this.path),
    onReturn: () => this.isLoaded && this.reread(),
  });
  protected readonly commands = new Commands(() => this.presence.isSilent);
  protected readonly reportedActivities: ReportedActivities = {};
  readonly #name: string;
  readonly #input: InputModel;
  readonly #inputWatch: ReturnType<typeof watchInput>;
  /** These functions get the input reports, and take the status from them, such as the battery level. */
  #reportWatchers: readonly ReportWatcher[] = [];
  readonly #cleanups: (() => void)[] = [];
  #vibrationTimer?: NodeJS.Timeout;
  /** Logs a failure to read an input report only once, as there can be 8000 reports a second. */
  readonly #failures = new FailureLog();
  /** The id and the model of the controller. Undefined until it can receive commands. */
  #device?: TargetDevice;

  constructor(
    protected readonly path: string,
    { name, input }: { name: string; input: InputModel },
    private readonly link: ControllerLink,
  ) {
    log.debug(`${name} created: `, path);
    this.#name = name;
    this.#input = input;
    this.#inputWatch = watchInput(input.controls, (oldState, newState) =>
      mainEventBus.emit('gamepadStateChanged', path, oldState, newState),
    );
    this.colourReports = new Throttle(COLOUR_INTERVAL, (report) => this.#emitColours(report));
    this.listen({
      vibrate: (request) => this.#vibrate(request),
      // The player has started the update in the page's dialog for firmware updates.
      reqQuickUpdate: () => this.#enterUpdateMode({ isInDialog: true }),
      // The player has opened a controller whose firmware is too old, and agreed to the update.
      reqQuickUpdateWithPrompt: () => this.#enterUpdateMode({ isInDialog: false }),
      reqDfu: (request) => link.flash?.(request),
    });
    this.#stopActivitiesWhenPageEnds();
  }

  /** The page that has started an activity can't stop it any more once it's loaded again or Windows shuts down. */
  #stopActivitiesWhenPageEnds(): void {
    const stopActivities = (): void => this.#stopActivities();
    for (const event of ['pageLoaded', 'sessionEnding'] as const) {
      deviceEventEmitter.on(event, stopActivities);
      this.#cleanups.push(() => deviceEventEmitter.off(event, stopActivities));
    }
  }

  /** Ends the driver. If the controller is still connected, its activities are stopped first. */
  destroy(isDisconnected: boolean): void {
    log.debug(`${this.#name} destroy: `, this.path);
    clearTimeout(this.#vibrationTimer);
    if (isDisconnected) {
      // The activities of a disconnected controller are stopped when it reconnects.
      noteDisconnected(this.path);
      this.#release();
      return;
    }
    this.#stopActivities();
    void finishBeforeQuit(this.#releaseWhenStopped());
  }

  /** Ends the driver after its activities, as it has to receive the replies to the commands that stop them. */
  async #releaseWhenStopped(): Promise<void> {
    await this.commands.settled();
    await this.stopInput();
    await this.#release();
  }

  /** Ends everything that belongs to this driver, and then closes the connection. */
  #release(): unknown {
    this.presence.end();
    this.#inputWatch.end();
    this.colourReports.end();
    this.isLoaded = false;
    for (const cleanUp of this.#cleanups.splice(0)) cleanUp();
    this.commands.end();
    return this.close();
  }

  /**
   * Override to make the controller stop sending input reports, if its protocol allows that. Send no command
   * afterwards, as the controller then counts as silent.
   */
  protected async stopInput(): Promise<unknown> {
    return undefined;
  }

  /** Closes the connection to the controller. Called last when the driver ends. */
  protected abstract close(): unknown;

  /** Override to read the settings again that may have changed while the controller was silent. */
  protected reread(): void {}

  /** Handles the pages' requests to this controller until the driver is destroyed. */
  protected listen(handlers: RequestHandlers): void {
    for (const [event, handle] of Object.entries(handlers) as [DeviceEventName, Handler][]) {
      const listener = controlsActivity(event)
        ? (request: unknown) => this.#handleActivityRequest(event, handle, request)
        : handle;
      deviceEventEmitter.onDevice(event, this.path, listener);
      this.#cleanups.push(() => deviceEventEmitter.offDevice(event, this.path, listener));
    }
  }

  /** Handles a request that controls an activity, and notes it: if no page stops the activity, the driver does. */
  async #handleActivityRequest(event: DeviceEventName, handle: Handler, request: unknown): Promise<void> {
    const noteAccepted = this.#device && noteRequest(this.#device, event, request);
    const isAccepted = (await handle(request)) === true;
    if (isAccepted) noteAccepted?.();
  }

  /** Stops activities that were running when the controller disconnected. Call once it can receive commands. */
  protected stopLeftovers(device: DeviceIds): void {
    const { productType = '' } = deviceModels.getConfig(device);
    this.#device = { deviceId: this.path, productType };
    this.#stopActivities({ includesLeftovers: true });
  }

  /** Makes the pages show the controller. Call when it has been read, also when it was read again from scratch. */
  protected announceLoaded(record: DeviceRecord): void {
    deviceEventEmitter.emit('deviceLoaded', record);
    // The new record lacks the status, such as the battery level. The new watchers add it with the next input report.
    this.#reportWatchers = this.#createReportWatchers();
    this.isLoaded = true;
    this.#stopActivities({ includesLeftovers: true });
  }

  /** Call with each input report. Some reports have only the controls, and no status such as the battery level. */
  protected receiveInput(report: Uint8Array, content: ReportContent = 'controls and status'): void {
    try {
      this.presence.noteReport(report);
      this.#inputWatch.receive(report);
      if (content === 'only controls') return;
      for (const watch of this.#reportWatchers) watch(report);
    } catch (error) {
      this.#failures.logOnce('input', 'receivedGamepadData', error);
    }
  }

  /** Returns a function for each kind of news in the input reports: the status, a calibration and the light colours. */
  #createReportWatchers(): ReportWatcher[] {
    const { status, colours, hasColoursInReplies, calibrationAt } = this.#input;
    const watchers: ReportWatcher[] = [];
    if (status) {
      const updateState: ReportWatcher = (report) => this.#updateState(status.liveState(report));
      watchers.push(whenBitsChange(status.watchedBits, updateState));
    }
    if (calibrationAt !== undefined) {
      const progressBits = [wholeByte(calibrationAt), wholeByte(calibrationAt + 1)];
      const announceProgress: ReportWatcher = (report) =>
        this.#announceCalibration(calibrationIn(report, calibrationAt));
      watchers.push(whenBitsChange(progressBits, announceProgress));
    }
    // If the colours come in replies instead, the model's own driver passes them on.
    if (colours && !hasColoursInReplies) watchers.push((report) => this.colourReports.push(report));
    return watchers;
  }

  #updateState(state: Partial<DeviceLiveState>): void {
    if (state.macroRecordState !== undefined) this.reportedActivities.recording = !!state.macroRecordState;
    appStore.dispatch('updateDeviceProperties', { deviceId: this.path, state });
  }

  #announceCalibration(progress: CalibrationProgress): void {
    this.reportedActivities.calibration = progress.isCalMode;
    deviceEventEmitter.emit('deviceEventForward', {
      deviceId: this.path,
      eventName: 'CalibrationStateChanged',
      payload: progress,
    });
  }

  /** Stops what the controller is doing, as if a page had sent the requests for that. */
  #stopActivities({ includesLeftovers = false } = {}): void {
    if (!this.#device) return;
    // Until the controller is loaded, it has no record, and only the id and the model in `#device` are known.
    const record = findDevice(appStore.state.AppModel, this.path);
    const device = { ...record, ...this.#device };
    for (const { event, request } of stopRequestsFor(device, { includesLeftovers }))
      deviceEventEmitter.emitAny(event, this.path, request);
  }

  #emitColours(report: Uint8Array): void {
    const { colours: layout } = this.#input;
    const colours = layout && coloursIn(report, layout);
    if (colours) deviceEventEmitter.emit('reqGetRgbStateAck', { ...colours, deviceId: this.path });
    else log.warn('colours of a short report dropped', this.path, report.length);
  }

  /** Makes the controller vibrate for `duration` milliseconds. Resolves to true once it has accepted the strengths. */
  #vibrate({ left, right, duration }: DeviceEvents['vibrate']): Promise<boolean> {
    clearTimeout(this.#vibrationTimer);
    // The driver sends itself a request to stop, as only a request also ends the activity in `activities.ts`.
    const requestStop = (): void =>
      deviceEventEmitter.emitDevice('vibrate', this.path, { left: 0, right: 0, duration: 0 });
    const isStopRequest = !left && !right && !duration;
    // In all other requests, a `duration` of 0 stands for the default.
    if (!isStopRequest) this.#vibrationTimer = setTimeout(requestStop, duration || DEFAULT_VIBRATION);
    return this.commands.send('vibrate', (command) => this.link.vibrate(left, right, command));
  }

  /** Prepares the controller for a firmware update, unless it's being updated already. */
  #enterUpdateMode({ isInDialog }: { isInDialog: boolean }): void {
    log.info('reqQuickUpdate', this.path, { isInDialog });
    if (updateLedger.request(this.path, { isInDialog })) this.link.enterUpdateMode(isInDialog);
  }
}
