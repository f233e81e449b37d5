import { formatByteToStr } from '#common/bytes.ts';
import { focusHeartbeat } from '../../devices/focus-heartbeat.ts';
import { openHid, type HidDevice, type HidHandle } from '../../devices/hid-port.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { FailureLog } from '../../support/failure-log.ts';
import { log } from '../../support/log.ts';
import { rawHidCommandBuilder as reports, type Report } from './commands.ts';

/** The connection to a controller by its configuration interface. */
interface Connection {
  readonly deviceId: string;
  /** The open interface. Undefined before it's opened, and after a failure. */
  handle?: HidHandle;
  /** True once the interface has been opened. From then on, `#sendHeartbeats` opens it again after a failure. */
  canReopen: boolean;
}

/** Keeps the connections to controllers open, and the controllers awake by heartbeats. */
class HidTransport {
  /** The connections by device id, which is the path of the configuration interface. */
  readonly #connections = new Map<string, Connection>();
  readonly #failures = new FailureLog();
  /** Whether the latest heartbeats have put the controllers into test mode, which the button test needs. */
  #isTestMode = false;

  /** Makes heartbeats and changes of the test mode reach the controllers. Call once. */
  start(): void {
    deviceEventEmitter.on('profileHeartbeat', () => this.#sendHeartbeats());
    focusHeartbeat.onFocusStatusChanged(() => this.#updateTestMode());
    appStore.subscribe(({ mutation }) => mutation === 'SET_TEST_MODE' && this.#updateTestMode());
  }

  /** Connects a controller. If it's connected already, that connection is closed first. Rejects if this fails. */
  async addDevice({ path }: HidDevice): Promise<void> {
    this.close(path);
    const connection: Connection = { deviceId: path, canReopen: false };
    this.#connections.set(path, connection);
    try {
      const handle = await this.#open(connection);
      await handle.write(reports.getHeartBeatCommand());
      connection.canReopen = true;
    } catch (error) {
      // Another call of `addDevice` may have replaced this connection meanwhile.
      const isCurrent = this.#connections.get(path) === connection;
      if (isCurrent) this.close(path);
      throw error;
    }
  }

  async writeImmediately(deviceId: string, bytes: Report): Promise<void> {
    const handle = this.#connections.get(deviceId)?.handle;
    if (!handle)
      throw new Error(`writeImmediately fail, cannot find deviceId: ${deviceId}, ${formatByteToStr(bytes)}`);
    await handle.write(bytes);
  }

  /** Closes the connection to a controller. Only `addDevice` can connect it again. */
  close(deviceId: string): void {
    const connection = this.#connections.get(deviceId);
    if (!connection) return;
    this.#connections.delete(deviceId);
    // After a failure, the connection has no handle until the next heartbeat.
    if (!connection.handle) return;
    connection.handle.close();
    log.debug('close profileHandler finished', deviceId);
  }

  /** Opens the interface of a connection, and resolves to the new handle. The caller has to send a heartbeat. */
  async #open(connection: Connection): Promise<HidHandle> {
    const { deviceId } = connection;
    const onReport = deviceEventEmitter.deviceChannel('recvdata', deviceId);
    const onFailure = (error: unknown): void => this.#closeFailed(connection, handle, error);
    // `onFailure` needs the handle, but is only called after `openHid` has returned it.
    const handle = await openHid(deviceId, onReport, onFailure);
    const wasClosedMeanwhile = this.#connections.get(deviceId) !== connection;
    if (wasClosedMeanwhile) {
      handle.close();
      throw new Error(`${deviceId} was closed while it was being opened`);
    }
    // If opening takes long, the next heartbeat opens the interface a second time. The later handle then replaces the
    // earlier one.
    connection.handle?.close();
    connection.handle = handle;
    return handle;
  }

  /**
   * Logs a failure, and closes the handle that has failed, so that the next heartbeat opens the interface again. There
   * is no such handle if opening has failed. Does nothing if the connection has another handle by now.
   */
  #closeFailed(connection: Connection, failedHandle: HidHandle | undefined, error: unknown): void {
    const { deviceId } = connection;
    const wasReplaced = connection.handle !== failedHandle;
    if (wasReplaced) return;
    this.#failures.logOnce(deviceId, 'the controller does not answer', deviceId, error);
    connection.handle = undefined;
    failedHandle?.close();
  }

  /**
   * Starts or ends the test mode of all controllers. It's only on while the program has the focus, as games need the
   * controllers otherwise. A change is sent at once, as the regular heartbeats stop without the focus.
   */
  #updateTestMode(): void {
    const isTestMode = appStore.getters.IsTestMode && focusHeartbeat.isFocused();
    if (isTestMode === this.#isTestMode) return;
    this.#isTestMode = isTestMode;
    this.#sendHeartbeats();
  }

  /** Tells all controllers that the program is running, and opens failed connections again. */
  #sendHeartbeats(): void {
    for (const connection of this.#connections.values()) {
      if (connection.handle) void this.#sendHeartbeat(connection, connection.handle);
      else if (connection.canReopen) void this.#reopen(connection);
    }
  }

  async #sendHeartbeat(connection: Connection, handle: HidHandle): Promise<void> {
    try {
      await handle.write(reports.getHeartBeatCommand(this.#isTestMode ? 1 : 0));
      // The next failure of this controller is logged again.
      this.#failures.noteSuccess(connection.deviceId);
    } catch (error) {
      this.#closeFailed(connection, handle, error);
    }
  }

  /** Opens a failed connection again. Tells the driver if that works, as the controller may have changed meanwhile. */
  async #reopen(connection: Connection): Promise<void> {
    let handle: HidHandle | undefined;
    try {
      handle = await this.#open(connection);
      await handle.write(reports.getHeartBeatCommand());
    } catch (error) {
      this.#closeFailed(connection, handle, error);
      return;
    }
    deviceEventEmitter.emitDevice('regained', connection.deviceId);
  }
}

export const hidTransport = new HidTransport();
