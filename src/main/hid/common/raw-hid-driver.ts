import { formatByteToStr } from '#common/bytes.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { controllerRegistry } from '../../devices/controller-registry.ts';
import type { HidDevice } from '../../devices/hid-port.ts';
import { hidTransport } from '../../devices/hid-transport.ts';
import { retryLater } from '../../devices/hot-plug.ts';
import { deviceEventEmitter } from '../../messages/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { log } from '../../support/log.ts';
import { rawHidCommandBuilder as commands, type Report } from './commands.ts';
import { resolverOf, type RawHidFamily } from './family.ts';
import { ImageSession } from './image-session.ts';
import { InputDriver, type Requests } from './input-driver.ts';
import { ProfileEditor } from './profile-editor.ts';
import { GamepadKeyStateReportId, slotOf, type CommandType, type ImageSlot } from './protocol.ts';
import { getCommandType, resolveFwVersion } from './replies.ts';

const SLOTS: readonly ImageSlot[] = [1, 2, 3, 4, 'Shift', 'Light'];
const LOAD_DELAY = 100;
/** How often a slot that came with gaps is asked for. */
const MOST_READS = 3;
/** These come unasked, so they answer nothing. */
const ANNOUNCEMENTS = new Set<CommandType>(['ReadRGBAck', 'ProfileChanged']);

/** Reads, edits and follows one controller that keeps its profiles as images. */
export class RawHidDriver extends InputDriver {
  readonly #images: ImageSession;
  readonly #editor: ProfileEditor;
  #device!: HidDevice;
  #reads = 0;
  #lastSlot: ProfileSlot = 1;
  #loadTimer?: NodeJS.Timeout;

  constructor(
    private readonly family: RawHidFamily,
    path: string,
  ) {
    super(path, family);
    this.#images = new ImageSession(path, family.protocol, {
      onRead: (slot, image) => this.#keep(slot, image),
      onRefreshed: (slot, image) => this.#followImage(slot, image),
    });
    this.#editor = new ProfileEditor(path, family, this.#images);
    this.listen(this.#requests);
  }

  readonly #requests: Requests = {
    recvdata: (report) =>
      report[0] === GamepadKeyStateReportId ? this.receiveInput(report) : this.#receiveReply(report),
    loadProfileFailed: () => this.#giveUp('no answer'),
    saveProfile: ({ profile, profileIndex }) => this.#editor.change(profileIndex, { ...profile }),
    reqSetKeyProfile: ({ keyName, model }) => this.#editor.setKey(keyName, model),
    reqSetProfileByProperty: (request) => this.#editor.setSections(request),
    resetProfile: ({ type }) => this.#editor.reset(type),
    switchProfile: ({ profileIndex }) => this.#queue(commands.getSwitchProfileCommand(profileIndex)),
    reqSwitchProfile: ({ profileIndex }) => {
      this.#lastSlot = this.#editor.slot;
      this.#switchTo(profileIndex);
    },
    reqBackToLastProfile: () => this.#switchTo(this.#lastSlot === 'Shift' ? 1 : this.#lastSlot),
    heartBeat: () => hidTransport.sendHidData(this.path, commands.getHeartBeatCommand()),
    reqGetRgbState: () => this.sendNow(commands.getReadRGBCommand()),
    reqSetLightStatus: ({ isPlaying, frameIndex }) =>
      this.sendNow(commands.getSetLightStatusCommand(isPlaying, frameIndex)),
    reqSetMacroRecordStatus: ({ key, recordState }) =>
      this.sendNow(commands.getSetMacroStatusCommand(this.family.protocol, key, recordState)),
  };

  readonly #replies: { readonly [Type in CommandType]?: (reply: Uint8Array) => void } = {
    ReadProfileAck: (reply) => this.#images.receiveRead(reply),
    ReadProfileComplete: (reply) => this.#images.receiveRead(reply),
    ReadFirmwareVersionAck: (reply) => this.#finishLoading(reply),
    ReadCurrentProfileAck: (reply) => this.#followSlot(reply[2]!),
    ProfileChanged: (reply) => this.#followChange(reply),
    RefreshProfileAck: (reply) => this.#images.receiveRefresh(reply),
  };

  loadProfile(device: HidDevice): void {
    log.debug(`执行${this.family.name}.loadProfile: `, this.path);
    this.#device = device;
    this.#reads = 0;
    clearTimeout(this.#loadTimer);
    this.#loadTimer = setTimeout(() => void this.#load(), LOAD_DELAY);
  }

  override destroy(): void {
    clearTimeout(this.#loadTimer);
    super.destroy();
  }

  async #load(): Promise<void> {
    try {
      await hidTransport.addDevice(this.#device);
      this.#read(SLOTS);
    } catch (error) {
      this.#giveUp(error);
    }
  }

  #read(slots: readonly ImageSlot[]): void {
    this.#reads += 1;
    for (const slot of slots) this.#images.read(slot);
    this.#queue(commands.getReadFWVersionCommand());
    this.#queue(commands.getReadCurrentProfileCommand());
  }

  /** The next look at what is connected tries again. */
  #giveUp(reason: unknown): void {
    if (this.isDestroyed) return;
    log.error('loading failed', this.path, reason);
    hidTransport.close(this.path);
    retryLater(this.path);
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
    if (this.isLoaded) return;
    const unread = this.#images.unread();
    if (unread.length) {
      if (this.#reads < MOST_READS) this.#read(unread);
      else this.#giveUp(`slots ${unread.join()} never came whole`);
      return;
    }
    controllerRegistry.setFwVersion(this.#device, resolveFwVersion(reply));
    deviceEventEmitter.emit(
      'deviceLoaded',
      controllerRegistry.getControllerByDeviceId(this.path) as DeviceRecord,
    );
    this.isLoaded = true;
  }

  /** The program shows slots 1 to 4; a controller that stands elsewhere is brought back to the first. */
  #followSlot(number: number): void {
    log.debug('ReadCurrentProfileAck', number);
    if (number > 4) {
      log.warn('forcibly switch to Profile1');
      this.#queue(commands.getSwitchProfileCommand(1));
    }
    this.#showSlot(number >= 1 && number <= 4 ? (number as ProfileSlot) : 1);
  }

  #switchTo(slot: ProfileSlot): void {
    this.#queue(commands.getSwitchProfileCommand(slot));
    this.#showSlot(slot);
  }

  #showSlot(profileIndex: ProfileSlot): void {
    appStore.dispatch('setDeviceProfileIndex', { deviceId: this.path, profileIndex });
    deviceEventEmitter.emit('reqSyncProfile');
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

  #queue(report: Report): void {
    hidTransport.writeWithAck(this.path, report);
  }
}
