import { formatByteToStr } from '#common/bytes.ts';
import type { DeviceRequestPayloads } from '#common/messages.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { ProfileSlot, Slot } from '#common/records/profile.ts';
import { sleep } from '#common/times.ts';
import { controllerRegistry } from '../devices/controller-registry.ts';
import { sendOnce, type HidDevice } from '../devices/hid-port.ts';
import { comeAnew } from '../devices/hot-plug.ts';
import { SilentController } from '../devices/live-drivers.ts';
import { hidTransport } from './protocol/hid-transport.ts';
import { deviceEventEmitter, type DeviceEvents } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { ActiveSlot } from '../drivers/active-slot.ts';
import type { Answer, Wish } from '../drivers/commands.ts';
import { createProfileClipboardService } from '../drivers/clipboard/profile-clipboard-service.ts';
import { rawHidCommandBuilder as commands, type Report } from './protocol/commands.ts';
import { resolverOf, type RawHidFamily } from './families/family.ts';
import { ImageSession } from './image-session.ts';
import { LiveDriver, type Requests } from '../drivers/live-driver.ts';
import { calibrationProgress, macroStateIn, type MacroState } from '../drivers/input/input-model.ts';
import { ProfileEditor } from '../drivers/profile-editor.ts';
import { GamepadKeyStateReportId, slotOf, type CommandType } from './protocol/protocol.ts';
import type { ReportLine } from './protocol/report-line.ts';
import { rawCommands, type RawCommand } from './raw-commands.ts';
import { RawLink } from './raw-link.ts';
import { ImageStorage } from './image-storage.ts';
import { getCommandType, resolveFwVersion } from './protocol/replies.ts';

const SLOTS = [1, 2, 3, 4, 'Shift', 'Light'] as const satisfies readonly Slot[];
/** Controllers count sides and directions in this order. */
const SIDES = ['Left', 'Right'];
const DIRECTIONS = ['left', 'right', 'up', 'down'];
const CENTRE_STEP = 32;
/** Not worth a line in the log. */
const FREQUENT: ReadonlySet<CommandType> = new Set(['ReadRGBAck', 'ReadProfileAck', 'HeartBeat']);
/** They say no more than that, so one line is enough for several in a row. */
const PLAIN: ReadonlySet<CommandType> = new Set(['Ack', 'AckWithBusy']);
/** How often another slot is asked for before it is given up. */
const MOST_SWITCHES = 5;

/** The first one also goes by 0. No page follows to the Shift layer, nor anywhere else. */
const openSlotIn = ([, , number]: Uint8Array): ProfileSlot => ([1, 1, 2, 3, 4] as const)[number!] ?? 'Shift';

/** Reads, edits and follows one controller that keeps its profiles as images. */
export class RawHidDriver extends LiveDriver {
  readonly #link: RawLink;
  readonly #line: ReportLine;
  readonly #images: ImageSession;
  readonly #editor: ProfileEditor;
  readonly #slot: ActiveSlot;
  #heard?: CommandType;
  #hear = (): void => undefined;

  constructor(
    private readonly family: RawHidFamily,
    path: string,
  ) {
    const link = new RawLink(path);
    super(path, family, link);
    this.#link = link;
    this.#line = link.line;
    this.#images = new ImageSession(this.#line, family.protocol, (slot, image, isSetThere) =>
      this.#editor.show(slot, this.#decode(slot, image), isSetThere),
    );
    this.#editor = new ProfileEditor(path, new ImageStorage(family, this.#images), family.resets);
    this.#slot = new ActiveSlot(path, this.#editor, this.commands, {
      open: (...wish) => this.#openSlot(...wish),
      ask: () => this.#askForSlot(),
    });
    this.listen({ ...this.#requests, ...this.#slot.requests });
    if (family.clipboard) this.listen(createProfileClipboardService(path, this.#editor, family.clipboard));
  }

  readonly #requests: Requests = {
    recvdata: (report) => {
      this.#hear();
      if (report[0] === GamepadKeyStateReportId) this.receiveInput(report);
      else this.#receiveReply(report);
    },
    saveProfile: ({ profile, profileIndex }) => this.#editor.save(profileIndex, { ...profile }),
    reqSetProfileByProperty: (request) => this.#editor.setSections(request),
    resetProfile: (request) => this.#editor.reset(request),
    // One that is still silent will be noticed when it speaks.
    regained: () => this.isLoaded && !this.presence.isSilent && this.readAnew(),
    heartBeat: () =>
      sendOnce(this.path, commands.getHeartBeatCommand()).catch((error) => log.error('heartBeat', error)),
    reqGetRgbState: () => this.#tell('colours', rawCommands.reqGetRgbState()),
    reqSetLightStatus: (request) => this.#tell('lights', rawCommands.reqSetLightStatus(request)),
    reqSetMacroRecordStatus: (request) => this.#recordMacro(request),
    reqToCalibrate: (request) => this.#calibrate(request),
    reqSetCalibrationState: (request) =>
      this.#tell('calibration state', rawCommands.reqSetCalibrationState(request)),
    reqSetStickCenter: (request) => this.#moveStickCentre(request),
  };

  /** These come unasked: they answer nothing. */
  readonly #announcements: { readonly [Type in CommandType]?: (reply: Uint8Array) => void } = {
    ProfileChanged: (reply) => this.#followChange(reply),
    ReadRGBAck: (reply) =>
      this.family.input.usesReplies ? this.lights.put(reply) : this.#line.receive(reply),
    MacroStatusAck: (reply) => this.#showMacro(macroStateIn(reply, this.family.protocol.keys)),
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
    const [first, ...others] = SLOTS;
    try {
      await this.#line.turn(() => this.#load(first));
    } catch {
      throw new SilentController(new Promise((resolve) => (this.#hear = resolve)));
    }
    this.greet(device);
    // What that has to say goes first: reading takes its time, and the line.
    await sleep(0);
    try {
      const [versions, slot] = await this.#line.turn(() => this.#read(others));
      this.#announce(device, versions);
      this.#slot.begin(openSlotIn(slot));
    } catch (error) {
      hidTransport.close(this.path);
      throw error;
    }
  }

  /** As if the controller had announced it all. */
  protected override readAnew(): void {
    void this.#recognize();
    void this.#images.followAll();
  }

  async #recognize(): Promise<void> {
    const tell = (question: Report): Promise<Uint8Array | undefined> =>
      this.#line.untilAnswered(
        async () => (this.#line.isClear(question) ? this.#line.ask(question) : undefined),
        true,
      );
    const versions = await tell(commands.getReadFWVersionCommand());
    const { record } = this.#editor;
    if (!versions || !record) return;
    const { fwVersion, dongleVersion } = resolveFwVersion(versions);
    // It was updated elsewhere, or is another one of its model.
    if (fwVersion !== record.fwVersion || dongleVersion !== record.dongleVersion) return comeAnew(this.path);
    const slot = await tell(commands.getReadCurrentProfileCommand());
    if (slot) this.#slot.move(openSlotIn(slot));
  }

  /** While it is read for the first time, there is nothing to finish. */
  async finish(): Promise<void> {
    if (this.isLoaded) await this.#images.settled();
  }

  override destroy(isGone: boolean): void {
    super.destroy(isGone);
    this.#editor.end();
  }

  protected override close(): void {
    this.#line.close();
    hidTransport.close(this.path);
  }

  #tell(kind: string, command: RawCommand): Promise<boolean> {
    const send = (wish: Wish): Promise<Answer> => this.#link.tell(command, wish, this.goingOn);
    return this.commands.tell(kind, send, command.isBegin);
  }

  #load = (slot: Slot): Promise<void> => this.#images.load(slot, resolverOf(this.family, slot).parts);

  /** These images, and then the answers that tell the firmware and the active slot. */
  async #read(slots: readonly Slot[]): Promise<[versions: Uint8Array, slot: Uint8Array]> {
    for (const slot of slots) await this.#load(slot);
    const versions = await this.#line.askOften(commands.getReadFWVersionCommand());
    const slot = await this.#line.askOften(commands.getReadCurrentProfileCommand());
    if (versions && slot) return [versions, slot];
    throw new Error('The controller does not tell its firmware or its slot');
  }

  #announce(device: HidDevice, versions: Uint8Array): void {
    for (const slot of SLOTS)
      controllerRegistry.setProfile(device, slot, this.#decode(slot, this.#images.image(slot)));
    controllerRegistry.setFwVersion(device, resolveFwVersion(versions));
    const record = controllerRegistry.getControllerByDeviceId(this.path) as DeviceRecord;
    this.family.complete?.(record);
    this.tellLoaded(record);
  }

  #receiveReply(reply: Uint8Array): void {
    const type = getCommandType(reply, this.family.protocol);
    const isNews = !FREQUENT.has(type) && !(PLAIN.has(type) && type === this.#heard);
    if (isNews) log.debug('[Recv]', type, formatByteToStr(reply));
    this.#heard = type;
    const follow = this.#announcements[type];
    if (follow) follow(reply);
    else if (type !== 'Unknow') this.#line.receive(reply);
  }

  /** A number that is no slot says that another slot is active. */
  #followChange(reply: Uint8Array): void {
    if (slotOf(reply[2])) return this.#images.follow(reply);
    this.#slot.move();
  }

  #openSlot(slot: ProfileSlot, begin: () => boolean): Promise<boolean> {
    const report = commands.getSwitchProfileCommand(slot);
    return this.#line.turn(async () => {
      for (let tries = 0; begin() && tries < MOST_SWITCHES; tries++) {
        const isClear = this.#line.isClear(report);
        if ((await this.#line.ask(report, begin)) && isClear) return true;
        const answer = await this.#line.ask(commands.getReadCurrentProfileCommand());
        if (answer && openSlotIn(answer) === slot) return true;
      }
      return false;
    });
  }

  /** An answer to an older question would tell where it stood before, so it is asked again until that can't be. */
  #askForSlot(): Promise<boolean> {
    const question = commands.getReadCurrentProfileCommand();
    let isSure = false;
    const ask = async (wish: Wish): Promise<boolean> => {
      isSure ||= this.#line.isClear(question);
      const answer = await this.#line.ask(question, () => wish.isHeld);
      if (answer && wish.isHeld) this.#slot.answer(openSlotIn(answer), isSure);
      return !!answer && isSure;
    };
    return this.commands.tell('question', (wish) => this.#line.turn(() => ask(wish), true));
  }

  #decode(slot: Slot, image: readonly number[]): PlainRecord {
    return resolverOf(this.family, slot).fromBytes(image);
  }

  /** The page waits for a word, and the input can look as before: a motion sensor is measured unseen. */
  async #calibrate(request: DeviceEvents['reqToCalibrate']): Promise<boolean> {
    const command = rawCommands.reqToCalibrate(request);
    const isTaken = await this.#tell('calibration', command);
    if (isTaken && command.isBegin && (command.isHidden || this.goingOn.calibration))
      deviceEventEmitter.emit('deviceEventForward', {
        deviceId: this.path,
        eventName: 'CalibrationStateChanged',
        payload: calibrationProgress(true, 0),
      });
    return isTaken;
  }

  #recordMacro(request: DeviceRequestPayloads['reqSetMacroRecordStatus']): Promise<boolean> {
    const command = rawCommands.reqSetMacroRecordStatus(request, this.family.protocol);
    // Others show it with their input.
    if (this.family.input.usesReplies)
      this.#showMacro({
        macroRecordState: request.recordState,
        recordKey: command.isBegin ? request.key : 0,
      });
    return this.#tell('macro', command);
  }

  #showMacro(told: MacroState | undefined): void {
    const held = this.#editor.record?.state;
    if (!told || (held?.macroRecordState === told.macroRecordState && held.recordKey === told.recordKey))
      return;
    appStore.dispatch('updateDeviceProperties', { deviceId: this.path, state: told });
  }

  /** Each request moves it by one step, so none is sent again. */
  async #moveStickCentre({ side, payload }: DeviceRequestPayloads['reqSetStickCenter']): Promise<void> {
    const [sideNumber, direction] = [SIDES.indexOf(side), DIRECTIONS.indexOf(payload?.direction)];
    if (sideNumber < 0 || direction < 0)
      return log.warn('setStickCenter ignored invalid payload', this.path, payload);
    const report = commands.getStickCenterCommand(sideNumber, direction, CENTRE_STEP);
    const answer = await this.#line.turn(() => this.#line.ask(report));
    if (answer?.[2] !== 0) log.warn('SetStickCenterAck failed', this.path, answer?.[2]);
  }
}
