import { formatByteToStr } from '#common/bytes.ts';
import { openHid, type HidDevice, type HidHandle } from '../../devices/hid-port.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { rawHidCommandBuilder as commands } from './commands.ts';
import { log } from '../../support/log.ts';

const TICK = 20;
const RESEND_AFTER = 200;
const MOST_SENDS = 11;
/** After so many resends a queue leaves the controller alone for one tick. */
const RESENDS_BEFORE_PAUSE = 3;
const FAILURES_THAT_END_A_LOAD = 2;

type Status = 'new' | 'awaiting' | 'passed' | 'failed';

interface Message {
  readonly bytes: readonly number[];
  readonly needAck: boolean;
  /** Told once whether the controller has taken the report. */
  readonly settled?: (taken: boolean) => void;
  status: Status;
  sends: number;
  sentAt: number;
}

/** All that the transport holds of one controller. */
interface Link {
  readonly deviceId: string;
  handle?: HidHandle;
  /** The interface was there; a handle that broke is opened again while this holds. */
  present: boolean;
  /** Oldest first; only the oldest is ever under way. */
  readonly queue: Message[];
  resends: number;
  loading: boolean;
  loadFailures: number;
}

/** Carries reports to the raw-HID controllers, one at a time each, and their reports to the drivers. */
class HidTransport {
  readonly #links = new Map<string, Link>();
  #timer?: NodeJS.Timeout;

  start(): void {
    if (this.#timer) return;
    this.#timer = setInterval(() => this.#tick(), TICK);
    deviceEventEmitter.on('profileHeartbeat', () => this.#beat());
    deviceEventEmitter.on('deviceLoaded', ({ deviceId }) => this.setLoadProfileStatus(deviceId, false));
  }

  /** Opens the configuration interface. Rejects when that fails. */
  async addDevice(device: HidDevice): Promise<void> {
    const link = this.#link(device.path);
    try {
      await this.#open(link);
      link.present = true;
    } catch (error) {
      if (this.#links.get(device.path) === link) this.close(device.path);
      throw error;
    }
  }

  writeWithAck(deviceId: string, bytes: readonly number[], settled?: (taken: boolean) => void): void {
    this.#enqueue(deviceId, bytes, true, settled);
  }

  write(deviceId: string, bytes: readonly number[]): void {
    this.#enqueue(deviceId, bytes, false);
  }

  /** Any reply of a known type answers the oldest report that waits for one. */
  receive(deviceId: string, replyType: string): void {
    const link = this.#links.get(deviceId);
    const oldest = link?.queue[0];
    if (!link || replyType === 'Unknow' || oldest?.status !== 'awaiting') return;
    link.queue.shift();
    link.loadFailures = 0;
    oldest.settled?.(true);
  }

  /** Past the queue, for what must not wait. */
  async writeImmediately(deviceId: string, bytes: readonly number[]): Promise<void> {
    const handle = this.#links.get(deviceId)?.handle;
    if (handle) await handle.write(bytes);
    else log.error(`writeImmediately fail, cannot find deviceId: ${deviceId}, ${formatByteToStr(bytes)}`);
  }

  setLoadProfileStatus(deviceId: string, loading: boolean): void {
    if (!deviceId) return;
    const link = this.#link(deviceId);
    link.loading = loading;
    link.loadFailures = 0;
  }

  /** Forgets the device; what still waits for it is never sent. */
  close(deviceId: string): void {
    const link = this.#links.get(deviceId);
    if (!link) return;
    this.#links.delete(deviceId);
    link.handle?.close();
    for (const waiting of link.queue) waiting.settled?.(false);
    log.debug('close profileHandler finished', deviceId);
  }

  #link(deviceId: string): Link {
    const known = this.#links.get(deviceId);
    if (known) return known;
    const link: Link = { deviceId, present: false, queue: [], resends: 0, loading: false, loadFailures: 0 };
    this.#links.set(deviceId, link);
    return link;
  }

  async #open(link: Link): Promise<void> {
    const { deviceId } = link;
    const handle = await openHid(deviceId, deviceEventEmitter.deviceChannel('recvdata', deviceId), (error) =>
      this.#lose(link, handle, error),
    );
    if (this.#links.get(deviceId) !== link) {
      handle.close();
      throw new Error(`${deviceId} went while it was being opened`);
    }
    link.handle?.close();
    link.handle = handle;
    await handle.write(commands.getHeartBeatCommand());
  }

  #lose(link: Link, handle: HidHandle, error: unknown): void {
    if (link.handle !== handle) return;
    log.error('the controller does not answer', link.deviceId, error);
    link.handle = undefined;
    handle.close();
  }

  /** Tells every controller that the program is there, and wins back those that were lost. */
  #beat(): void {
    const report = commands.getHeartBeatCommand(appStore.getters.IsTestMode ? 1 : 0);
    for (const link of this.#links.values()) {
      const { handle } = link;
      if (handle) handle.write(report).catch((error) => this.#lose(link, handle, error));
      else if (link.present) this.#open(link).catch((error) => log.warn('still lost', link.deviceId, error));
    }
  }

  #enqueue(
    deviceId: string,
    bytes: readonly number[],
    needAck: boolean,
    settled?: (taken: boolean) => void,
  ): void {
    this.#link(deviceId).queue.push({ bytes, needAck, settled, status: 'new', sends: 0, sentAt: 0 });
  }

  /** At most one step a controller, so that a slow one is never flooded. */
  #tick(): void {
    for (const link of this.#links.values()) {
      const [oldest] = link.queue;
      if (link.resends >= RESENDS_BEFORE_PAUSE) link.resends = 0;
      else if (oldest) this.#step(link, oldest);
    }
  }

  #step(link: Link, message: Message): void {
    if (message.status === 'new') this.#send(link, message);
    else if (message.status === 'awaiting') this.#resend(link, message);
    else if (message.status === 'passed') this.#pass(link, message);
    else this.#drop(link, message);
  }

  #send(link: Link, message: Message): void {
    const failed = (error: unknown): void => {
      log.error('writeData Error', error);
      message.status = message.sends >= MOST_SENDS ? 'failed' : 'new';
    };
    this.#put(link, message).catch(failed);
    message.status = message.needAck ? 'awaiting' : 'passed';
  }

  #resend(link: Link, message: Message): void {
    if (Date.now() - message.sentAt <= RESEND_AFTER) return;
    if (message.sends >= MOST_SENDS) {
      message.status = 'failed';
      return;
    }
    log.debug(`[Resend] ${formatByteToStr(message.bytes)}`);
    link.resends += 1;
    this.#put(link, message).catch((error) => log.error('writeData Error', error));
  }

  async #put(link: Link, message: Message): Promise<void> {
    message.sends += 1;
    message.sentAt = Date.now();
    if (!link.handle) throw new Error(`${link.deviceId} is not open`);
    await link.handle.write(message.bytes);
  }

  #pass(link: Link, message: Message): void {
    link.resends = 0;
    link.loadFailures = 0;
    link.queue.shift();
    message.settled?.(true);
    log.debug(`[Dequeue] ${formatByteToStr(message.bytes)} - by Timer`);
  }

  #drop(link: Link, message: Message): void {
    log.debug(`[Dequeue] ${formatByteToStr(message.bytes)} - Cancel`);
    link.queue.shift();
    message.settled?.(false);
    if (!link.loading || ++link.loadFailures < FAILURES_THAT_END_A_LOAD) return;
    this.setLoadProfileStatus(link.deviceId, false);
    link.resends = 0;
    for (const waiting of link.queue.splice(0)) waiting.settled?.(false);
    deviceEventEmitter.emitDevice('loadProfileFailed', link.deviceId);
  }
}

export const hidTransport = new HidTransport();
