import { formatByteToStr } from '#common/bytes.ts';
import type { DeviceRequestPayloads } from '#common/messages.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { controllerRegistry } from '../devices/controller-registry.ts';
import { sendOnce, type HidDevice } from '../devices/hid-port.ts';
import { hidTransport } from './protocol/hid-transport.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { ActiveSlot } from '../drivers/active-slot.ts';
import { createProfileClipboardService } from '../drivers/clipboard/profile-clipboard-service.ts';
import { rawHidCommandBuilder as commands, type Report } from './protocol/commands.ts';
import { resolverOf, type RawHidFamily } from './families/family.ts';
import { ImageSession } from './image-session.ts';
import { LiveDriver, type Requests } from '../drivers/live-driver.ts';
import { macroStateIn, type MacroState } from '../drivers/input/input-model.ts';
import { ProfileEditor } from '../drivers/profile-editor.ts';
import { GamepadKeyStateReportId, slotOf, type CommandType, type ImageSlot } from './protocol/protocol.ts';
import { rawLink, sendNow } from './raw-link.ts';
import { ImageStorage } from './image-storage.ts';
import { getCommandType, resolveFwVersion } from './protocol/replies.ts';

const SLOTS: readonly ImageSlot[] = [1, 2, 3, 4, 'Shift', 'Light'];
/** How often a slot that came with gaps is asked for. */
const MOST_READS = 3;
/** These come unasked, so they answer nothing. */
const ANNOUNCEMENTS = new Set<CommandType>(['ReadRGBAck', 'ProfileChanged', 'MacroStatusAck']);
/** Controllers count sides and directions in this order. */
const SIDES = ['Left', 'Right'];
const DIRECTIONS = ['left', 'right', 'up', 'down'];
const CENTRE_STEP = 32;

/** Reads, edits and follows one controller that keeps its profiles as images. */
export class RawHidDriver extends LiveDriver {
  readonly #images: ImageSession;
  readonly #editor: ProfileEditor;
  readonly #slot: ActiveSlot;
  #device!: HidDevice;
  #reads = 0;
  #loading?: { done(): void; failed(reason: Error): void };

  constructor(
    private readonly family: RawHidFamily,
    path: string,
  ) {
    super(path, family, rawLink(path));
    this.#images = new ImageSession(path, family.protocol, {
      onRead: (slot, image) => this.#keep(slot, image),
      onRefreshed: (slot, image) => this.#followImage(slot, image),
    });
    this.#editor = new ProfileEditor(path, new ImageStorage(family, this.#images), family.resets);
    this.#slot = new ActiveSlot(path, this.#editor, (slot) =>
      this.#queue(commands.getSwitchProfileCommand(slot)),
    );
    this.listen(this.#requests);
    if (family.clipboard) this.listen(createProfileClipboardService(path, this.#editor, family.clipboard));
  }

  readonly #requests: Requests = {
    recvdata: (report) =>
      report[0] === GamepadKeyStateReportId ? this.receiveInput(report) : this.#receiveReply(report),
    loadProfileFailed: () => this.#giveUp('no answer'),
    saveProfile: ({ profile, profileIndex }) => this.#editor.change(profileIndex, { ...profile }),
    reqSetProfileByProperty: (request) => this.#editor.setSections(request),
    resetProfile: (request) => this.#editor.reset(request),
    switchProfile: ({ profileIndex }) => this.#queue(commands.getSwitchProfileCommand(profileIndex)),
    reqSwitchProfile: ({ profileIndex }) => this.#slot.choose(profileIndex),
    reqBackToLastProfile: () => this.#slot.goBack(),
    syncFromMasterProfile: () => this.#slot.copyToShift(),
    heartBeat: () =>
      sendOnce(this.path, commands.getHeartBeatCommand()).catch((error) => log.error('heartBeat', error)),
    reqGetRgbState: () => sendNow(this.path, commands.getReadRGBCommand()),
    reqSetLightStatus: ({ isPlaying, frameIndex }) =>
      sendNow(this.path, commands.getSetLightStatusCommand(isPlaying, frameIndex)),
    reqSetMacroRecordStatus: ({ key, recordState }) => {
      sendNow(this.path, commands.getSetMacroStatusCommand(this.family.protocol, key, recordState));
      if (this.family.input.usesReplies)
        this.#tellMacro({ macroRecordState: recordState, recordKey: recordState === 1 ? key : 0 });
    },
    reqToCalibrate: ({ calType, calPart }) =>
      sendNow(this.path, commands.getCalibrateCommand(calType, calPart)),
    reqSetStickCenter: (request) => this.#moveStickCentre(request),
  };

  readonly #replies: { readonly [Type in CommandType]?: (reply: Uint8Array) => void } = {
    ReadProfileAck: (reply) => this.#images.receiveRead(reply),
    ReadProfileComplete: (reply) => this.#images.receiveRead(reply),
    ReadFirmwareVersionAck: (reply) => this.#finishLoading(reply),
    ReadCurrentProfileAck: (reply) => this.#slot.follow(reply[2]!),
    ProfileChanged: (reply) => this.#followChange(reply),
    RefreshProfileAck: (reply) => this.#images.receiveRefresh(reply),
    ReadRGBAck: (reply) => this.family.input.usesReplies && this.lights.put(reply),
    MacroStatusAck: (reply) => this.#tellMacro(macroStateIn(reply, this.family.protocol.keys)),
    SetStickCenterAck: (reply) => reply[2] && log.warn('SetStickCenterAck failed', this.path, reply[2]),
    UsbModeChange: () =>
      deviceEventEmitter.emit('deviceEventForward', {
        deviceId: this.path,
        eventName: 'usbModeChanged',
        payload: {},
      }),
  };

  async loadProfile(device: HidDevice): Promise<void> {
    log.debug(`执行${this.family.name}.loadProfile: `, this.path);
    hidTransport.setLoadProfileStatus(this.path, true);
    this.#device = device;
    this.#reads = 0;
    if (this.family.restartsForReportRate) deviceEventEmitter.emit('reportRateSwitchSuccess');
    await hidTransport.addDevice(device);
    await new Promise<void>((done, failed) => {
      this.#loading = { done, failed };
      this.#read(SLOTS);
    });
  }

  override destroy(): void {
    this.#loading = undefined;
    super.destroy();
    hidTransport.close(this.path);
  }

  #read(slots: readonly ImageSlot[]): void {
    this.#reads += 1;
    for (const slot of slots) this.#images.read(slot);
    hidTransport.writeWithAck(
      this.path,
      commands.getReadFWVersionCommand(),
      (taken) => taken || this.#giveUp('no firmware version'),
    );
    this.#queue(commands.getReadCurrentProfileCommand());
  }

  #giveUp(reason: string): void {
    const loading = this.#loading;
    this.#loading = undefined;
    if (!loading) return;
    hidTransport.close(this.path);
    loading.failed(new Error(reason));
  }

  #receiveReply(reply: Uint8Array): void {
    const type = getCommandType(reply, this.family.protocol);
    if (type !== 'ReadRGBAck' && type !== 'ReadProfileAck') log.debug('[Recv]', type, formatByteToStr(reply));
    // A busy controller has not taken the report, which is sent again.
    if (type === 'AckWithBusy') return;
    if (!ANNOUNCEMENTS.has(type)) hidTransport.receive(this.path, type);
    this.#replies[type]?.(reply);
  }

  #keep(slot: ImageSlot, image: readonly number[]): void {
    controllerRegistry.setProfile(this.#device, slot, resolverOf(this.family, slot).fromBytes(image));
  }

  /** Answers the request after all images; what came with gaps is read again before the device is announced. */
  #finishLoading(reply: Uint8Array): void {
    if (!this.#loading) return;
    const unread = this.#images.unread();
    if (unread.length) {
      if (this.#reads < MOST_READS) this.#read(unread);
      else this.#giveUp(`slots ${unread.join()} never came whole`);
      return;
    }
    controllerRegistry.setFwVersion(this.#device, resolveFwVersion(reply));
    const record = controllerRegistry.getControllerByDeviceId(this.path) as DeviceRecord;
    this.family.complete?.(record);
    deviceEventEmitter.emit('deviceLoaded', record);
    this.isLoaded = true;
    this.#loading.done();
    this.#loading = undefined;
  }

  /** A number that is no slot says that another slot is active. */
  #followChange(reply: Uint8Array): void {
    if (slotOf(reply[2])) this.#images.refresh(reply);
    else this.#queue(commands.getReadCurrentProfileCommand());
  }

  #followImage(slot: ImageSlot, image: readonly number[]): void {
    const profile = resolverOf(this.family, slot).fromBytes(image);
    const deviceId = this.path;
    appStore.dispatch('updateProfileProperties', { deviceId, profileIndex: slot, payload: profile });
    deviceEventEmitter.emit('onProfileRefresh', { deviceId, profileNum: slot, profile });
  }

  #tellMacro(told: MacroState | undefined): void {
    const held = this.#editor.record?.state;
    if (!told || (held?.macroRecordState === told.macroRecordState && held.recordKey === told.recordKey))
      return;
    appStore.dispatch('updateDeviceProperties', { deviceId: this.path, state: told });
  }

  /** Each request moves it by one step. */
  #moveStickCentre({ side, payload }: DeviceRequestPayloads['reqSetStickCenter']): void {
    const [sideNumber, direction] = [SIDES.indexOf(side), DIRECTIONS.indexOf(payload?.direction)];
    if (sideNumber < 0 || direction < 0)
      log.warn('setStickCenter ignored invalid payload', this.path, payload);
    else this.#queue(commands.getStickCenterCommand(sideNumber, direction, CENTRE_STEP));
  }

  #queue(report: Report): void {
    hidTransport.writeWithAck(this.path, report);
  }
}
