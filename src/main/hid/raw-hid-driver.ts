import { formatByteToStr } from '#common/bytes.ts';
import type { DeviceRequestPayloads } from '#common/messages.ts';
import type { PlainObject } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { ProfileSlot, Slot } from '#common/records/profile.ts';
import { sleep } from '#common/times.ts';
import { controllerRegistry } from '../devices/controller-registry.ts';
import { sendOnce, type HidDevice } from '../devices/hid-port.ts';
import { reconnectDevice } from '../devices/hot-plug.ts';
import { SilentController } from '../devices/live-drivers.ts';
import { hidTransport } from './protocol/hid-transport.ts';
import { deviceEventEmitter, type DeviceEvents } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { ActiveSlot } from '../drivers/active-slot.ts';
import type { CommandResult, PendingCommand } from '../drivers/commands.ts';
import { createProfileClipboardService } from '../drivers/clipboard/profile-clipboard-service.ts';
import { rawHidCommandBuilder as reports, type Report } from './protocol/commands.ts';
import { resolverOf, type RawHidFamily } from './families/family.ts';
import { ImageSession } from './image-session.ts';
import { LiveDriver, type RequestHandlers } from '../drivers/live-driver.ts';
import { calibrationProgress, macroStateIn, type MacroState } from '../drivers/input/input-model.ts';
import { ProfileEditor } from '../drivers/profile-editor.ts';
import { GamepadKeyStateReportId, slotOf, type CommandType } from './protocol/protocol.ts';
import type { ReportQueue } from './protocol/report-queue.ts';
import { rawCommands, type RawCommand } from './raw-commands.ts';
import { RawLink } from './raw-link.ts';
import { ImageStorage } from './image-storage.ts';
import { getCommandType, resolveFwVersion } from './protocol/replies.ts';

/** All slots, in the order in which they are read. */
const SLOTS = [1, 2, 3, 4, 'Shift', 'Light'] as const satisfies readonly Slot[];
/** In reports, sticks and directions are numbers: their indexes in these lists. */
const SIDES = ['Left', 'Right'];
const DIRECTIONS = ['left', 'right', 'up', 'down'];
/** How far one report moves the centre of a stick, in the controller's own unit. */
const CENTRE_STEP = 32;
/** Replies of these types are too frequent for the log. */
const UNLOGGED_REPLIES: ReadonlySet<CommandType> = new Set(['ReadRGBAck', 'ReadProfileAck', 'HeartBeat']);
/** Replies of these types hold nothing but their type. Of several equal ones in a row, only the first is logged. */
const BARE_REPLIES: ReadonlySet<CommandType> = new Set(['Ack', 'AckWithBusy']);
const MAX_SWITCH_TRIES = 5;

/**
 * Returns the slot that the controller uses, according to its reply. The numbers 0 and 1 stand for slot 1, and any
 * number above 4 for the Shift layer.
 */
function activeSlotIn(reply: Uint8Array): ProfileSlot {
  const slotNumber = reply[2]!;
  const slotsByNumber = [1, 1, 2, 3, 4] as const;
  return slotsByNumber[slotNumber] ?? 'Shift';
}

/** Serves one controller that stores its profiles as images. */
export class RawHidDriver extends LiveDriver {
  readonly #link: RawLink;
  readonly #queue: ReportQueue;
  readonly #images: ImageSession;
  readonly #editor: ProfileEditor;
  readonly #activeSlot: ActiveSlot;
  #lastReplyType?: CommandType;
  /** Ends the wait of `#untilNextReport`. Called whenever the controller sends a report. */
  #resolveNextReport = (): void => undefined;

  constructor(
    private readonly family: RawHidFamily,
    path: string,
  ) {
    const link = new RawLink(path);
    super(path, family, link);
    this.#link = link;
    this.#queue = link.queue;
    this.#images = new ImageSession(this.#queue, family.protocol, (slot, image, mayBePlayerChange) =>
      // The session only calls this function after the constructor has set `#editor`.
      this.#editor.show(slot, this.#decode(slot, image), mayBePlayerChange),
    );
    this.#editor = new ProfileEditor(path, new ImageStorage(family, this.#images), family.resets);
    this.#activeSlot = new ActiveSlot(path, this.#editor, this.commands, {
      openSlot: (slot, beginTry) => this.#openSlot(slot, beginTry),
      askForActiveSlot: () => this.#askForActiveSlot(),
    });
    this.listen({ ...this.#eventHandlers, ...this.#activeSlot.requestHandlers });
    if (family.clipboard) {
      const clipboardHandlers = createProfileClipboardService(path, this.#editor, family.clipboard);
      this.listen(clipboardHandlers);
    }
  }

  readonly #eventHandlers: RequestHandlers = {
    recvdata: (report) => {
      this.#resolveNextReport();
      if (report[0] === GamepadKeyStateReportId) this.receiveInput(report);
      else this.#receiveReply(report);
    },
    saveProfile: ({ profile, profileIndex }) => this.#editor.save(profileIndex, { ...profile }),
    reqSetProfileByProperty: (request) => this.#editor.setSections(request),
    resetProfile: (request) => this.#editor.reset(request),
    // Reads the controller again when its connection is back. A silent controller is read later, when `presence`
    // notices its first input.
    regained: () => this.isLoaded && !this.presence.isSilent && this.reread(),
    heartBeat: () =>
      sendOnce(this.path, reports.getHeartBeatCommand()).catch((error) => log.error('heartBeat', error)),
    reqGetRgbState: () => this.#sendCommand('colours', rawCommands.reqGetRgbState()),
    reqSetLightStatus: (request) => this.#sendCommand('lights', rawCommands.reqSetLightStatus(request)),
    reqSetMacroRecordStatus: (request) => this.#changeRecording(request),
    reqToCalibrate: (request) => this.#calibrate(request),
    reqSetCalibrationState: (request) =>
      this.#sendCommand('calibration state', rawCommands.reqSetCalibrationState(request)),
    reqSetStickCenter: (request) => this.#moveStickCentre(request),
  };

  /**
   * Handles reports that the controller can also send unasked. All other reports are replies to what the queue has
   * sent.
   */
  readonly #announcementHandlers: { readonly [Type in CommandType]?: (report: Uint8Array) => void } = {
    ProfileChanged: (report) => this.#followChange(report),
    ReadRGBAck: (report) =>
      this.family.input.hasColoursInReplies ? this.colourReports.push(report) : this.#queue.receive(report),
    MacroStatusAck: (report) => this.#showMacroState(macroStateIn(report, this.family.protocol.keys)),
    HeartBeat: () => undefined,
    UsbModeChange: () =>
      deviceEventEmitter.emit('deviceEventForward', {
        deviceId: this.path,
        eventName: 'usbModeChanged',
        payload: {},
      }),
  };

  /**
   * Reads the controller, and makes the pages show it. Rejects with `SilentController` if not even the first image
   * comes. The connection then stays open, to notice the controller's next report. Any other failure closes it.
   */
  async loadProfile(device: HidDevice): Promise<void> {
    this.isLoaded = false;
    // The controller may have restarted to switch its polling rate. The page then waits for this event.
    if (this.family.restartsForReportRate) deviceEventEmitter.emit('reportRateSwitchSuccess');
    await hidTransport.addDevice(device);
    log.debug(`执行${this.family.name}.loadProfile: `, this.path);
    const [firstSlot, ...otherSlots] = SLOTS;
    try {
      await this.#queue.enqueue(() => this.#loadImage(firstSlot));
    } catch {
      // `#loadImage` only fails if the controller doesn't send the whole image.
      throw new SilentController(this.#untilNextReport());
    }
    // Leftovers are stopped before the rest is read, as that takes long. Their commands enter the queue during `sleep`.
    this.stopLeftovers(device);
    await sleep(0);
    try {
      const [versionReply, slotReply] = await this.#queue.enqueue(() => this.#readRest(otherSlots));
      this.#registerLoaded(device, versionReply);
      this.#activeSlot.start(activeSlotIn(slotReply));
    } catch (error) {
      hidTransport.close(this.path);
      throw error;
    }
  }

  #untilNextReport(): Promise<void> {
    return new Promise((resolve) => (this.#resolveNextReport = resolve));
  }

  protected override reread(): void {
    void this.#rereadFirmwareAndSlot();
    void this.#images.rereadAll();
  }

  /** Loads the controller from scratch if its firmware has changed. Otherwise, makes the pages show its active slot. */
  async #rereadFirmwareAndSlot(): Promise<void> {
    const versionReply = await this.#sendUntilReply(reports.getReadFWVersionCommand());
    const { deviceRecord } = this.#editor;
    if (!versionReply || !deviceRecord) return;
    const { fwVersion, dongleVersion } = resolveFwVersion(versionReply);
    const hasSameFirmware =
      fwVersion === deviceRecord.fwVersion && dongleVersion === deviceRecord.dongleVersion;
    // With other firmware, the controller was updated elsewhere, or is another one of the same model.
    if (!hasSameFirmware) return reconnectDevice(this.path);
    const slotReply = await this.#sendUntilReply(reports.getReadCurrentProfileCommand());
    if (slotReply) this.#activeSlot.followSwitch(activeSlotIn(slotReply));
  }

  /**
   * Sends a report until the controller replies. Waits while a late reply to an earlier report may still come, as that
   * reply could be outdated.
   */
  #sendUntilReply(report: Report): Promise<Uint8Array | undefined> {
    const send = async (): Promise<Uint8Array | undefined> =>
      this.#queue.canIdentifyReply(report) ? this.#queue.sendForReply(report) : undefined;
    return this.#queue.retryUntilResult(send, { isUrgent: true });
  }

  /** Resolves when all edits have been sent to the controller. */
  async finish(): Promise<void> {
    if (this.isLoaded) await this.#images.settled();
  }

  override destroy(isGone: boolean): void {
    super.destroy(isGone);
    this.#editor.end();
  }

  protected override close(): void {
    this.#queue.close();
    hidTransport.close(this.path);
  }

  /**
   * Sends a command until the controller has accepted it. Resolves to false if a newer command of the same kind has
   * replaced it.
   */
  #sendCommand(kind: string, command: RawCommand): Promise<boolean> {
    const send = (pending: PendingCommand): Promise<CommandResult> =>
      this.#link.sendCommand(command, pending, this.reportedActivities);
    return this.commands.send(kind, send, { mustNotArriveTwice: command.isStart });
  }

  #loadImage(slot: Slot): Promise<void> {
    return this.#images.load(slot, resolverOf(this.family, slot).valueSizes);
  }

  /**
   * Reads the images of these slots, the firmware versions and the active slot. Rejects if the controller doesn't send
   * all of this.
   */
  async #readRest(slots: readonly Slot[]): Promise<[versionReply: Uint8Array, slotReply: Uint8Array]> {
    for (const slot of slots) await this.#loadImage(slot);
    const versionReply = await this.#queue.sendForReplyWithRetries(reports.getReadFWVersionCommand());
    const slotReply = await this.#queue.sendForReplyWithRetries(reports.getReadCurrentProfileCommand());
    if (versionReply && slotReply) return [versionReply, slotReply];
    throw new Error('The controller does not tell its firmware or its slot');
  }

  /** Completes the device record with what was read, and makes the pages show the controller. */
  #registerLoaded(device: HidDevice, versionReply: Uint8Array): void {
    for (const slot of SLOTS)
      controllerRegistry.setProfile(device, slot, this.#decode(slot, this.#images.image(slot)));
    controllerRegistry.setFwVersion(device, resolveFwVersion(versionReply));
    const record = controllerRegistry.getControllerByDeviceId(this.path) as DeviceRecord;
    this.family.completeRecord?.(record);
    this.announceLoaded(record);
  }

  #logReply(type: CommandType, reply: Uint8Array): void {
    const isRepetition = BARE_REPLIES.has(type) && type === this.#lastReplyType;
    this.#lastReplyType = type;
    if (!UNLOGGED_REPLIES.has(type) && !isRepetition) log.debug('[Recv]', type, formatByteToStr(reply));
  }

  /** Handles a report that isn't input: a reply, or a report that the controller sends unasked. */
  #receiveReply(reply: Uint8Array): void {
    const type = getCommandType(reply, this.family.protocol);
    this.#logReply(type, reply);
    const handleAnnouncement = this.#announcementHandlers[type];
    if (handleAnnouncement) handleAnnouncement(reply);
    else if (type !== 'Unknow') this.#queue.receive(reply);
  }

  /** Reacts to the controller's announcement that the player has changed a profile or switched to another slot. */
  #followChange(announcement: Uint8Array): void {
    const isProfileChange = slotOf(announcement[2]) !== undefined;
    if (isProfileChange) this.#images.followAnnouncement(announcement);
    else this.#activeSlot.followSwitch();
  }

  /**
   * Switches the controller to a slot, and resolves to true once the slot is active. Resolves to false after
   * `MAX_SWITCH_TRIES` tries, or once `beginTry` returns false: the player wants another slot then.
   */
  #openSlot(slot: ProfileSlot, beginTry: () => boolean): Promise<boolean> {
    const switchReport = reports.getSwitchProfileCommand(slot);
    const slotQuestion = reports.getReadCurrentProfileCommand();
    return this.#queue.enqueue(async () => {
      for (let tries = 0; tries < MAX_SWITCH_TRIES && beginTry(); tries++) {
        // The queue may wait before it sends the report. So it calls `beginTry` again right before that.
        const isConfirmed = await this.#queue.sendAndConfirm(switchReport, beginTry);
        if (isConfirmed) return true;
        // Without a confirmation, the controller may still have switched. So it's asked for its slot.
        const slotReply = await this.#queue.sendForReply(slotQuestion);
        if (slotReply && activeSlotIn(slotReply) === slot) return true;
      }
      return false;
    });
  }

  /**
   * Asks the controller for its active slot. A late answer to an earlier call could name the previous slot, so this
   * function asks again until no such answer can come any more.
   */
  #askForActiveSlot(): Promise<boolean> {
    const slotQuestion = reports.getReadCurrentProfileCommand();
    // Once this is true, it stays true: a late answer can then only belong to an earlier try of this call.
    let areOldAnswersOver = false;
    /** Resolves to false if the controller has to be asked again. */
    const askOnce = async (command: PendingCommand): Promise<boolean> => {
      areOldAnswersOver ||= this.#queue.canIdentifyReply(slotQuestion);
      const answer = await this.#queue.sendForReply(slotQuestion, () => command.isCurrent);
      if (!answer) return false;
      if (command.isCurrent) this.#activeSlot.receiveAnswer(activeSlotIn(answer), areOldAnswersOver);
      return areOldAnswersOver;
    };
    return this.commands.send('question', (command) =>
      this.#queue.enqueue(() => askOnce(command), { isUrgent: true }),
    );
  }

  #decode(slot: Slot, image: readonly number[]): PlainObject {
    return resolverOf(this.family, slot).fromBytes(image);
  }

  /** Starts or ends a calibration. */
  async #calibrate(request: DeviceEvents['reqToCalibrate']): Promise<boolean> {
    const command = rawCommands.reqToCalibrate(request);
    const wasCalibrating = this.reportedActivities.calibration;
    const isAccepted = await this.#sendCommand('calibration', command);
    const hasStarted = isAccepted && command.isStart;
    // The page waits until the input shows the start. If the input can stay the same, the driver announces the start.
    const canInputStaySame = command.canLeaveInputUnchanged || wasCalibrating;
    if (hasStarted && canInputStaySame) this.#announceCalibrationStart();
    return isAccepted;
  }

  #announceCalibrationStart(): void {
    const partsDone = 0;
    deviceEventEmitter.emit('deviceEventForward', {
      deviceId: this.path,
      eventName: 'CalibrationStateChanged',
      payload: calibrationProgress(true, partsDone),
    });
  }

  /** Starts, ends or cancels the recording of a macro. */
  #changeRecording(request: DeviceRequestPayloads['reqSetMacroRecordStatus']): Promise<boolean> {
    const { input, protocol } = this.family;
    const command = rawCommands.reqSetMacroRecordStatus(request, protocol);
    // Some controllers tell of a recording only in replies, and not in their input. For these, the pages show the
    // requested state at once.
    if (input.hasRecordingInReplies) {
      const recordKey = command.isStart ? request.key : 0;
      this.#showMacroState({ macroRecordState: request.recordState, recordKey });
    }
    return this.#sendCommand('macro', command);
  }

  #showMacroState(state: MacroState | undefined): void {
    if (!state) return;
    const shown = this.#editor.deviceRecord?.state;
    const isShown = shown?.macroRecordState === state.macroRecordState && shown.recordKey === state.recordKey;
    if (isShown) return;
    appStore.dispatch('updateDeviceProperties', { deviceId: this.path, state });
  }

  /**
   * Moves the centre of a stick by one step. The report is sent only once, even if no reply comes: if it arrived twice,
   * the centre would move too far.
   */
  async #moveStickCentre({ side, payload }: DeviceRequestPayloads['reqSetStickCenter']): Promise<void> {
    const sideNumber = SIDES.indexOf(side);
    const directionNumber = DIRECTIONS.indexOf(payload?.direction);
    if (sideNumber < 0 || directionNumber < 0)
      return log.warn('setStickCenter ignored invalid payload', this.path, payload);
    const report = reports.getStickCenterCommand(sideNumber, directionNumber, CENTRE_STEP);
    const reply = await this.#queue.enqueue(() => this.#queue.sendForReply(report));
    const result = reply?.[2];
    const hasMoved = result === 0;
    if (!hasMoved) log.warn('SetStickCenterAck failed', this.path, result);
  }
}
