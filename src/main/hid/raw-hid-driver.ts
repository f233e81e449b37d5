import { formatByteToStr } from '#common/bytes.ts';
import type { DeviceRequestPayloads } from '#common/messages.ts';
import type { PlainRecord } from '#common/plain-data.ts';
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
import { rawHidCommandBuilder as commands, type Report } from './protocol/commands.ts';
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

const SLOTS = [1, 2, 3, 4, 'Shift', 'Light'] as const satisfies readonly Slot[];
/** Sides and directions in the order of their numbers in reports. */
const SIDES = ['Left', 'Right'];
const DIRECTIONS = ['left', 'right', 'up', 'down'];
/** How far one request moves the centre of a stick. */
const CENTRE_STEP = 32;
/** Replies that are too frequent for the log. */
const UNLOGGED_REPLIES: ReadonlySet<CommandType> = new Set(['ReadRGBAck', 'ReadProfileAck', 'HeartBeat']);
/** Replies without further content: of several in a row, only the first is logged. */
const BARE_REPLIES: ReadonlySet<CommandType> = new Set(['Ack', 'AckWithBusy']);
const MAX_SWITCH_TRIES = 5;

/** The active slot that a reply names. Slot 1 also has the number 0. Any unknown number counts as the Shift layer. */
const activeSlotIn = ([, , number]: Uint8Array): ProfileSlot =>
  ([1, 1, 2, 3, 4] as const)[number!] ?? 'Shift';

/** Reads, edits and follows one controller that stores its profiles as images. */
export class RawHidDriver extends LiveDriver {
  readonly #link: RawLink;
  readonly #queue: ReportQueue;
  readonly #images: ImageSession;
  readonly #editor: ProfileEditor;
  readonly #activeSlot: ActiveSlot;
  #lastReplyType?: CommandType;
  /** Call with each report: a controller that was silent is loaded again then. */
  #noteSignOfLife = (): void => undefined;

  constructor(
    private readonly family: RawHidFamily,
    path: string,
  ) {
    const link = new RawLink(path);
    super(path, family, link);
    this.#link = link;
    this.#queue = link.queue;
    this.#images = new ImageSession(this.#queue, family.protocol, (slot, image, isSetOnController) =>
      this.#editor.show(slot, this.#decode(slot, image), isSetOnController),
    );
    this.#editor = new ProfileEditor(path, new ImageStorage(family, this.#images), family.resets);
    this.#activeSlot = new ActiveSlot(path, this.#editor, this.commands, {
      open: (slot, begin) => this.#switchSlot(slot, begin),
      ask: () => this.#requestActiveSlot(),
    });
    this.listen({ ...this.#requests, ...this.#activeSlot.requests });
    if (family.clipboard) this.listen(createProfileClipboardService(path, this.#editor, family.clipboard));
  }

  readonly #requests: RequestHandlers = {
    recvdata: (report) => {
      this.#noteSignOfLife();
      if (report[0] === GamepadKeyStateReportId) this.receiveInput(report);
      else this.#receiveReply(report);
    },
    saveProfile: ({ profile, profileIndex }) => this.#editor.save(profileIndex, { ...profile }),
    reqSetProfileByProperty: (request) => this.#editor.setSections(request),
    resetProfile: (request) => this.#editor.reset(request),
    // If the controller is still silent, `presence` has it read again as soon as it sends input.
    regained: () => this.isLoaded && !this.presence.isSilent && this.reread(),
    heartBeat: () =>
      sendOnce(this.path, commands.getHeartBeatCommand()).catch((error) => log.error('heartBeat', error)),
    reqGetRgbState: () => this.#sendCommand('colours', rawCommands.reqGetRgbState()),
    reqSetLightStatus: (request) => this.#sendCommand('lights', rawCommands.reqSetLightStatus(request)),
    reqSetMacroRecordStatus: (request) => this.#recordMacro(request),
    reqToCalibrate: (request) => this.#calibrate(request),
    reqSetCalibrationState: (request) =>
      this.#sendCommand('calibration state', rawCommands.reqSetCalibrationState(request)),
    reqSetStickCenter: (request) => this.#moveStickCentre(request),
  };

  /** What to do with reports that the controller can also send by itself. All others are replies for the queue. */
  readonly #announcementHandlers: { readonly [Type in CommandType]?: (report: Uint8Array) => void } = {
    ProfileChanged: (report) => this.#followChange(report),
    ReadRGBAck: (report) =>
      this.family.input.usesReplies ? this.colourReports.push(report) : this.#queue.receive(report),
    MacroStatusAck: (report) => this.#showMacroState(macroStateIn(report, this.family.protocol.keys)),
    HeartBeat: () => undefined,
    UsbModeChange: () =>
      deviceEventEmitter.emit('deviceEventForward', {
        deviceId: this.path,
        eventName: 'usbModeChanged',
        payload: {},
      }),
  };

  async loadProfile(device: HidDevice): Promise<void> {
    this.isLoaded = false;
    if (this.family.restartsForReportRate) deviceEventEmitter.emit('reportRateSwitchSuccess');
    await hidTransport.addDevice(device);
    log.debug(`执行${this.family.name}.loadProfile: `, this.path);
    const [firstSlot, ...otherSlots] = SLOTS;
    try {
      await this.#queue.enqueue(() => this.#loadImage(firstSlot));
    } catch {
      throw new SilentController(new Promise((resolve) => (this.#noteSignOfLife = resolve)));
    }
    this.noteArrival(device);
    // The commands of `noteArrival` have to be enqueued before the rest is read, which blocks the queue for long.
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

  /** Reads everything that may have changed while the controller was disconnected or asleep. */
  protected override reread(): void {
    void this.#checkIdentity();
    void this.#images.rereadAll();
  }

  /** Loads the controller from scratch if its firmware is another one now, else only asks for its active slot. */
  async #checkIdentity(): Promise<void> {
    const request = (report: Report): Promise<Uint8Array | undefined> =>
      this.#queue.retryUntilResult(
        async () => (this.#queue.canTrustReply(report) ? this.#queue.request(report) : undefined),
        true,
      );
    const versionReply = await request(commands.getReadFWVersionCommand());
    const { record } = this.#editor;
    if (!versionReply || !record) return;
    const { fwVersion, dongleVersion } = resolveFwVersion(versionReply);
    // The controller was updated elsewhere, or replaced by another one of the same model.
    if (fwVersion !== record.fwVersion || dongleVersion !== record.dongleVersion)
      return reconnectDevice(this.path);
    const slotReply = await request(commands.getReadCurrentProfileCommand());
    if (slotReply) this.#activeSlot.followSwitch(activeSlotIn(slotReply));
  }

  /** Resolves when all edits have been sent. Before the controller is loaded, there are none. */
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

  /** A newer command of the same kind replaces this one. */
  #sendCommand(kind: string, command: RawCommand): Promise<boolean> {
    const send = (pending: PendingCommand): Promise<CommandResult> =>
      this.#link.sendCommand(command, pending, this.reportedActivities);
    return this.commands.send(kind, send, command.isStart);
  }

  #loadImage(slot: Slot): Promise<void> {
    return this.#images.load(slot, resolverOf(this.family, slot).valueSizes);
  }

  /** Reads the images of these slots, then the firmware versions and the active slot. */
  async #readRest(slots: readonly Slot[]): Promise<[versionReply: Uint8Array, slotReply: Uint8Array]> {
    for (const slot of slots) await this.#loadImage(slot);
    const versionReply = await this.#queue.requestWithRetries(commands.getReadFWVersionCommand());
    const slotReply = await this.#queue.requestWithRetries(commands.getReadCurrentProfileCommand());
    if (versionReply && slotReply) return [versionReply, slotReply];
    throw new Error('The controller does not tell its firmware or its slot');
  }

  /** Fills the record of the device with what was read, and announces it to the program. */
  #registerLoaded(device: HidDevice, versionReply: Uint8Array): void {
    for (const slot of SLOTS)
      controllerRegistry.setProfile(device, slot, this.#decode(slot, this.#images.image(slot)));
    controllerRegistry.setFwVersion(device, resolveFwVersion(versionReply));
    const record = controllerRegistry.getControllerByDeviceId(this.path) as DeviceRecord;
    this.family.complete?.(record);
    this.announceLoaded(record);
  }

  #receiveReply(reply: Uint8Array): void {
    const type = getCommandType(reply, this.family.protocol);
    const isRepeated = BARE_REPLIES.has(type) && type === this.#lastReplyType;
    if (!UNLOGGED_REPLIES.has(type) && !isRepeated) log.debug('[Recv]', type, formatByteToStr(reply));
    this.#lastReplyType = type;
    const handleAnnouncement = this.#announcementHandlers[type];
    if (handleAnnouncement) handleAnnouncement(reply);
    else if (type !== 'Unknow') this.#queue.receive(reply);
  }

  /** The player has changed a profile on the controller. Without a valid slot number, another slot is active now. */
  #followChange(announcement: Uint8Array): void {
    if (slotOf(announcement[2])) return this.#images.followAnnouncement(announcement);
    this.#activeSlot.followSwitch();
  }

  /** Resolves to true once the slot is active. Before each try, `begin` returns whether the slot is still wanted. */
  #switchSlot(slot: ProfileSlot, begin: () => boolean): Promise<boolean> {
    const report = commands.getSwitchProfileCommand(slot);
    return this.#queue.enqueue(async () => {
      for (let tries = 0; begin() && tries < MAX_SWITCH_TRIES; tries++) {
        const canTrustReply = this.#queue.canTrustReply(report);
        if ((await this.#queue.request(report, begin)) && canTrustReply) return true;
        const slotReply = await this.#queue.request(commands.getReadCurrentProfileCommand());
        if (slotReply && activeSlotIn(slotReply) === slot) return true;
      }
      return false;
    });
  }

  /**
   * Asks the controller for its active slot. A late reply to an earlier request could name the previous slot, so the
   * request is repeated until that is ruled out.
   */
  #requestActiveSlot(): Promise<boolean> {
    const report = commands.getReadCurrentProfileCommand();
    let isSure = false;
    const request = async (pending: PendingCommand): Promise<boolean> => {
      isSure ||= this.#queue.canTrustReply(report);
      const reply = await this.#queue.request(report, () => pending.isCurrent);
      if (reply && pending.isCurrent) this.#activeSlot.receiveAnswer(activeSlotIn(reply), isSure);
      return !!reply && isSure;
    };
    return this.commands.send('question', (pending) => this.#queue.enqueue(() => request(pending), true));
  }

  #decode(slot: Slot, image: readonly number[]): PlainRecord {
    return resolverOf(this.family, slot).fromBytes(image);
  }

  /**
   * The page waits for `CalibrationStateChanged`. The controller's input may not show that a calibration has begun, as
   * with a motion sensor, so this reports it as soon as the command is accepted.
   */
  async #calibrate(request: DeviceEvents['reqToCalibrate']): Promise<boolean> {
    const command = rawCommands.reqToCalibrate(request);
    const isAccepted = await this.#sendCommand('calibration', command);
    if (isAccepted && command.isStart && (command.canBeInvisible || this.reportedActivities.calibration))
      deviceEventEmitter.emit('deviceEventForward', {
        deviceId: this.path,
        eventName: 'CalibrationStateChanged',
        payload: calibrationProgress(true, 0),
      });
    return isAccepted;
  }

  #recordMacro(request: DeviceRequestPayloads['reqSetMacroRecordStatus']): Promise<boolean> {
    const command = rawCommands.reqSetMacroRecordStatus(request, this.family.protocol);
    // All other families show the recording in their input.
    if (this.family.input.usesReplies)
      this.#showMacroState({
        macroRecordState: request.recordState,
        recordKey: command.isStart ? request.key : 0,
      });
    return this.#sendCommand('macro', command);
  }

  #showMacroState(state: MacroState | undefined): void {
    if (!state) return;
    const shown = this.#editor.record?.state;
    if (shown?.macroRecordState === state.macroRecordState && shown.recordKey === state.recordKey) return;
    appStore.dispatch('updateDeviceProperties', { deviceId: this.path, state });
  }

  /**
   * Each request moves the centre by one step. It is never repeated: if both arrived, the centre would move too far.
   */
  async #moveStickCentre({ side, payload }: DeviceRequestPayloads['reqSetStickCenter']): Promise<void> {
    const [sideNumber, direction] = [SIDES.indexOf(side), DIRECTIONS.indexOf(payload?.direction)];
    if (sideNumber < 0 || direction < 0)
      return log.warn('setStickCenter ignored invalid payload', this.path, payload);
    const report = commands.getStickCenterCommand(sideNumber, direction, CENTRE_STEP);
    const reply = await this.#queue.enqueue(() => this.#queue.request(report));
    if (reply?.[2] !== 0) log.warn('SetStickCenterAck failed', this.path, reply?.[2]);
  }
}
