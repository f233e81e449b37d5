import { formatByteToStr } from '#common/bytes.ts';
import { focusHeartbeat } from '../../devices/focus-heartbeat.ts';
import { openHid, type HidDevice, type HidHandle } from '../../devices/hid-port.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { FailureLog } from '../../support/failure-log.ts';
import { log } from '../../support/log.ts';
import { rawHidCommandBuilder as commands, type Report } from './commands.ts';

/** The connection to the configuration interface of one controller. */
interface Connection {
  readonly deviceId: string;
  /** Undefined while the interface is not open. */
  handle?: HidHandle;
  /** The interface has been opened once. From then on, the heartbeat opens it again after a failure. */
  canReopen: boolean;
}

/** Keeps raw-HID controllers open and awake, and passes their reports to the drivers. */
class HidTransport {
  readonly #connections = new Map<string, Connection>();
  readonly #failures = new FailureLog();
  #isTestMode = false;

  /** Call once. */
  start(): void {
    deviceEventEmitter.on('profileHeartbeat', () => this.#sendHeartbeats());
    focusHeartbeat.onFocusStatusChanged(() => this.#updateTestMode());
    appStore.subscribe(({ mutation }) => mutation === 'SET_TEST_MODE' && this.#updateTestMode());
  }

  /** Opens the configuration interface. Rejects when that fails. */
  async addDevice({ path }: HidDevice): Promise<void> {
    this.close(path);
    const connection: Connection = { deviceId: path, canReopen: false };
    this.#connections.set(path, connection);
    try {
      await this.#open(connection);
      connection.canReopen = true;
    } catch (error) {
      if (this.#connections.get(path) === connection) this.close(path);
      throw error;
    }
  }

  /** Rejects when the controller can't be reached. */
  async writeImmediately(deviceId: string, bytes: Report): Promise<void> {
    const handle = this.#connections.get(deviceId)?.handle;
    if (!handle)
      throw new Error(`writeImmediately fail, cannot find deviceId: ${deviceId}, ${formatByteToStr(bytes)}`);
    await handle.write(bytes);
  }

  close(deviceId: string): void {
    const connection = this.#connections.get(deviceId);
    if (!connection) return;
    this.#connections.delete(deviceId);
    if (!connection.handle) return;
    connection.handle.close();
    log.debug('close profileHandler finished', deviceId);
  }

  async #open(connection: Connection): Promise<void> {
    const { deviceId } = connection;
    const handle = await openHid(deviceId, deviceEventEmitter.deviceChannel('recvdata', deviceId), (error) =>
      this.#closeFailed(connection, handle, error),
    );
    if (this.#connections.get(deviceId) !== connection) {
      handle.close();
      throw new Error(`${deviceId} went while it was being opened`);
    }
    connection.handle?.close();
    connection.handle = handle;
    await handle.write(commands.getHeartBeatCommand());
  }

  /** Closes a handle that has failed, unless another one has replaced it already. */
  #closeFailed(connection: Connection, handle: HidHandle | undefined, error: unknown): void {
    const { deviceId } = connection;
    if (connection.handle !== handle) return;
    this.#failures.tell(deviceId, 'the controller does not answer', deviceId, error);
    connection.handle = undefined;
    handle?.close();
  }

  /**
   * Controllers are in test mode only while the window has the focus: games need them as usual. A change is sent at
   * once, since the heartbeat stops without the focus.
   */
  #updateTestMode(): void {
    const isTestMode = appStore.getters.IsTestMode && focusHeartbeat.isFocused();
    if (isTestMode === this.#isTestMode) return;
    this.#isTestMode = isTestMode;
    this.#sendHeartbeats();
  }

  /** Tells all controllers that the program is running, and reopens those whose connection has failed. */
  #sendHeartbeats(): void {
    const report = commands.getHeartBeatCommand(this.#isTestMode ? 1 : 0);
    for (const connection of this.#connections.values()) {
      const { handle, deviceId } = connection;
      if (handle)
        handle.write(report).then(
          () => this.#failures.end(deviceId),
          (error) => this.#closeFailed(connection, handle, error),
        );
      else if (connection.canReopen)
        this.#open(connection).then(
          () => deviceEventEmitter.emitDevice('regained', deviceId),
          (error) => this.#closeFailed(connection, connection.handle, error),
        );
    }
  }
}

export const hidTransport = new HidTransport();
