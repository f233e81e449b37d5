import { sleep } from '#common/times.ts';
import type { DeviceIds } from '../devices/catalogue/mode-lookup.ts';
import { listHidDevices, openHid, type HidDevice, type HidHandle } from '../devices/hid-port.ts';
import { FailureLog } from '../support/failure-log.ts';
import { TaskQueue } from '../support/task-queue.ts';

export interface InterfaceLocation {
  usagePage: number;
  interface: number;
}

interface Listener {
  /** Switches the input reports on or off. Resolves to true once the controller has accepted that. */
  setInputReports(isOn: boolean): Promise<boolean>;
  onReport(report: Uint8Array): void;
}

/** The HID usage of the collection that sends the input reports. An interface can have other collections, too. */
const USAGE = 1;
// All times are in milliseconds.
/** How long a controller takes to start or stop its input reports. */
const REACTION_TIME = 50;
/** How long the search for an interface waits for a busy controller before it lets other searches go on. */
const COMMAND_TIMEOUT = 1000;
const RETRY_PAUSE = 1000;

/** The interfaces of all connected controllers, whether open or not. */
const vendorInterfaces = new Set<VendorInterface>();
/** The paths of all open interfaces. Searches for other controllers leave them out. */
const pathsInUse = new Set<string>();
/**
 * Runs one search at a time. A search recognizes the interface by reports that start, so no other controller may start
 * its reports meanwhile.
 */
const searchQueue = new TaskQueue();

/** Waits until the controller has accepted a command. Rejects if it refuses, or takes too long. */
async function untilAccepted(command: Promise<boolean>): Promise<void> {
  // `isAccepted` is undefined after the timeout.
  const isAccepted = await Promise.race([command, sleep(COMMAND_TIMEOUT)]);
  if (!isAccepted) throw new Error('The controller is busy');
}

/**
 * Finds out which of several equal interfaces is the controller's: the one that sends reports while they are switched
 * on, but not while they are off. Resolves to its path, or to undefined if that isn't clear. Only call this in a task
 * of `searchQueue`.
 */
async function findPathByReports(
  interfaces: readonly HidDevice[],
  { setInputReports }: Listener,
): Promise<string | undefined> {
  /** The interfaces that have sent a report since this set was last cleared. */
  const reportingPaths = new Set<string>();
  const openAndWatch = ({ path }: HidDevice): Promise<HidHandle> => {
    const onReport = (): unknown => reportingPaths.add(path);
    const ignoreError = (): void => undefined;
    return openHid(path, onReport, ignoreError);
  };
  const openings = await Promise.allSettled(interfaces.map(openAndWatch));
  try {
    await untilAccepted(setInputReports(false));
    await sleep(REACTION_TIME);
    // Only later reports count, as the controller may have sent some until now.
    reportingPaths.clear();
    await sleep(REACTION_TIME);
    // Interfaces that still send reports now belong to other controllers.
    const otherPaths = new Set(reportingPaths);
    await untilAccepted(setInputReports(true));
    await sleep(REACTION_TIME);
    const ownPaths = [...reportingPaths].filter((path) => !otherPaths.has(path));
    return ownPaths.length === 1 ? ownPaths[0] : undefined;
  } finally {
    for (const opening of openings) if (opening.status === 'fulfilled') opening.value.close();
  }
}

/** The HID interface through which a controller of the native library sends its input, and receives a few commands. */
export class VendorInterface {
  #handle: HidHandle | undefined;
  #path = '';
  #isEnded = false;
  /** Starts the next attempt to open the interface. */
  #timer: NodeJS.Timeout | undefined;
  readonly #failures = new FailureLog();

  constructor(
    private readonly device: DeviceIds,
    private readonly location: InterfaceLocation,
  ) {
    vendorInterfaces.add(this);
  }

  get isOpen(): boolean {
    return this.#handle !== undefined;
  }

  /**
   * Opens the interface, and reopens it whenever it fails. Resolves after the first attempt, as the controller can be
   * set up without it.
   */
  async open(listener: Listener): Promise<void> {
    clearTimeout(this.#timer);
    // Opens the interface again after a pause. If an open interface has failed, that isn't logged, as unplugging the
    // controller causes it, too.
    const reopenLater = (): void => {
      if (this.#isEnded) return;
      this.#release();
      this.#timer = setTimeout(() => void this.open(listener), RETRY_PAUSE);
    };
    try {
      await searchQueue.run(() => this.#findAndOpen(listener, reopenLater));
    } catch (error) {
      if (this.#isEnded) return;
      this.#failures.logOnce('interface', 'no interface beside the library', this.device, error);
      reopenLater();
    }
  }

  /** Resolves to false if the interface isn't open or sending fails. */
  async write(report: readonly number[]): Promise<boolean> {
    if (!this.#handle) return false;
    try {
      await this.#handle.write(report);
      this.#failures.noteSuccess('write');
      return true;
    } catch (error) {
      this.#failures.logOnce('write', 'not sent', this.device, error);
      return false;
    }
  }

  end(): void {
    this.#isEnded = true;
    vendorInterfaces.delete(this);
    clearTimeout(this.#timer);
    this.#release();
  }

  /** Finds the controller's interface and opens it. `onError` is called when the open interface fails later. */
  async #findAndOpen(listener: Listener, onError: () => void): Promise<void> {
    // An earlier search may have opened the interface while this search was waiting for its turn.
    if (this.isOpen || this.#isEnded) return;
    const candidates = await this.#findCandidates();
    if (!candidates.length) throw new Error('no vendor interface found');
    const isUnambiguous = candidates.length === 1 && !this.#isAnotherSearching();
    const path = isUnambiguous ? candidates[0]!.path : await findPathByReports(candidates, listener);
    if (!path) throw new Error('no interface reacts when the input reports are switched on');
    const handle = await openHid(path, (report) => listener.onReport(report), onError);
    // `end` can have been called while the interface was being opened.
    if (this.#isEnded) return handle.close();
    this.#handle = handle;
    this.#path = path;
    pathsInUse.add(path);
    this.#failures.noteSuccess('interface');
    void listener.setInputReports(true);
  }

  /** Finds the unused interfaces that can be the controller's, or that of another controller with the same ids. */
  async #findCandidates(): Promise<HidDevice[]> {
    const { vendorId, productId } = this.device;
    const hidDevices = await listHidDevices([vendorId]);
    return hidDevices.filter(
      (device) =>
        device.productId === productId &&
        device.usage === USAGE &&
        device.usagePage === this.location.usagePage &&
        device.interface === this.location.interface &&
        !pathsInUse.has(device.path),
    );
  }

  /** True if another controller with the same USB ids has no interface yet. A free one can then belong to either. */
  #isAnotherSearching(): boolean {
    const { vendorId, productId } = this.device;
    const isSearching = (other: VendorInterface): boolean =>
      other !== this &&
      !other.isOpen &&
      other.device.vendorId === vendorId &&
      other.device.productId === productId;
    return [...vendorInterfaces].some(isSearching);
  }

  /** Closes the interface, which can be opened again afterwards. */
  #release(): void {
    this.#handle?.close();
    this.#handle = undefined;
    pathsInUse.delete(this.#path);
  }
}
