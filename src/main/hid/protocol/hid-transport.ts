import { formatByteToStr } from '#common/bytes.ts';
import { focusHeartbeat } from '../../devices/focus-heartbeat.ts';
import { openHid, type HidDevice, type HidHandle } from '../../devices/hid-port.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { FailureLog } from '../../support/failure-log.ts';
import { log } from '../../support/log.ts';
import { rawHidCommandBuilder as commands, type Report } from './commands.ts';

/** The open interface of one controller. */
interface Link {
  readonly deviceId: string;
  handle?: HidHandle;
  /** The interface was there; a handle that broke is opened again while this holds. */
  isPresent: boolean;
}

/** Holds the raw-HID controllers open, keeps them awake, and hands their reports to the drivers. */
class HidTransport {
  readonly #links = new Map<string, Link>();
  readonly #failures = new FailureLog();
  #isTesting = false;

  /** Call once. */
  start(): void {
    deviceEventEmitter.on('profileHeartbeat', () => this.#beat());
    focusHeartbeat.onFocusStatusChanged(() => this.#followTestMode());
    appStore.subscribe(({ mutation }) => mutation === 'SET_TEST_MODE' && this.#followTestMode());
  }

  /** Opens the configuration interface. Rejects when that fails. */
  async addDevice({ path }: HidDevice): Promise<void> {
    this.close(path);
    const link: Link = { deviceId: path, isPresent: false };
    this.#links.set(path, link);
    try {
      await this.#open(link);
      link.isPresent = true;
    } catch (error) {
      if (this.#links.get(path) === link) this.close(path);
      throw error;
    }
  }

  /** Rejects when the controller can't be reached. */
  async writeImmediately(deviceId: string, bytes: Report): Promise<void> {
    const handle = this.#links.get(deviceId)?.handle;
    if (!handle)
      throw new Error(`writeImmediately fail, cannot find deviceId: ${deviceId}, ${formatByteToStr(bytes)}`);
    await handle.write(bytes);
  }

  close(deviceId: string): void {
    const link = this.#links.get(deviceId);
    if (!link) return;
    this.#links.delete(deviceId);
    if (!link.handle) return;
    link.handle.close();
    log.debug('close profileHandler finished', deviceId);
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

  #lose(link: Link, handle: HidHandle | undefined, error: unknown): void {
    if (link.handle !== handle) return;
    this.#failures.tell(link.deviceId, 'the controller does not answer', link.deviceId, error);
    link.handle = undefined;
    handle?.close();
  }

  /** At once, as no heartbeat may follow: a player who goes on to a game finds the controller as always. */
  #followTestMode(): void {
    const isTesting = appStore.getters.IsTestMode && focusHeartbeat.isFocused();
    if (isTesting === this.#isTesting) return;
    this.#isTesting = isTesting;
    this.#beat();
  }

  /** Tells every controller that the program is there, and wins back those that were lost. */
  #beat(): void {
    const report = commands.getHeartBeatCommand(this.#isTesting ? 1 : 0);
    for (const link of this.#links.values()) {
      const { handle, deviceId } = link;
      const isFine = (): void => this.#failures.end(deviceId);
      if (handle) handle.write(report).then(isFine, (error) => this.#lose(link, handle, error));
      else if (link.isPresent)
        this.#open(link).then(
          () => deviceEventEmitter.emitDevice('regained', deviceId),
          (error) => this.#lose(link, link.handle, error),
        );
    }
  }
}

export const hidTransport = new HidTransport();
