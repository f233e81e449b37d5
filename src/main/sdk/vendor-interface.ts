import { sleep } from '#common/times.ts';
import type { DeviceIds } from '../devices/catalogue/mode-lookup.ts';
import { listHidDevices, openHid, type HidDevice, type HidHandle } from '../devices/hid-port.ts';
import { FailureLog } from '../support/failure-log.ts';
import { Turns } from '../support/turns.ts';

/** Which of a controller's HID interfaces is the vendor interface. */
export interface InterfaceLocation {
  usagePage: number;
  interface: number;
}

interface Listener {
  /** Switches the controller's input reports on or off. Resolves to true once the controller has accepted that. */
  setInputReports(isOn: boolean): Promise<boolean>;
  onReport(report: Uint8Array): void;
}

/** The HID usage of the part with the input. An interface can have parts for other uses, too. */
const USAGE = 1;
// In milliseconds:
/** A controller starts or stops its input reports within this time. */
const REACTION_TIME = 50;
/** If the controller doesn't accept a command in time, its search is put off, so that others can search meanwhile. */
const COMMAND_TIMEOUT = 1000;
const RETRY_PAUSE = 1000;

/** Those of all connected controllers, whether open or not. */
const vendorInterfaces = new Set<VendorInterface>();
const pathsInUse = new Set<string>();
/** One search at a time: it recognizes an interface by the reports that only its own controller starts to send. */
const searches = new Turns();

async function untilAccepted(command: Promise<boolean>): Promise<void> {
  if (!(await Promise.race([command, sleep(COMMAND_TIMEOUT)]))) throw new Error('The controller is busy');
}

/**
 * Finds out which of several equal interfaces belongs to a controller: the one that sends reports only while the
 * controller's reports are on. Returns its path, or undefined if that isn't clear.
 */
async function findByReports(
  devices: readonly HidDevice[],
  { setInputReports }: Listener,
): Promise<string | undefined> {
  const reporting = new Set<string>();
  const opened = await Promise.allSettled(
    devices.map(({ path }) =>
      openHid(
        path,
        () => reporting.add(path),
        () => undefined,
      ),
    ),
  );
  try {
    await untilAccepted(setInputReports(false));
    await sleep(REACTION_TIME);
    reporting.clear();
    await sleep(REACTION_TIME);
    const others = new Set(reporting);
    await untilAccepted(setInputReports(true));
    await sleep(REACTION_TIME);
    const ownPaths = [...reporting].filter((path) => !others.has(path));
    return ownPaths.length === 1 ? ownPaths[0] : undefined;
  } finally {
    for (const result of opened) if (result.status === 'fulfilled') result.value.close();
  }
}

/** The HID interface through which a controller of the native library sends its input, and takes a few commands. */
export class VendorInterface {
  #handle: HidHandle | undefined;
  #path = '';
  #isEnded = false;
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
   * Resolves after the first attempt, and retries until one succeeds. Never rejects, as the controller can be set up
   * without this interface.
   */
  async open(listener: Listener): Promise<void> {
    clearTimeout(this.#timer);
    const reopenLater = (): void => {
      if (this.#isEnded) return;
      this.#release();
      this.#timer = setTimeout(() => void this.open(listener), RETRY_PAUSE);
    };
    try {
      // The interface also closes when the controller is unplugged. That is no failure, so it's not logged.
      await searches.take(() => this.#findAndOpen(listener, reopenLater));
    } catch (error) {
      if (!this.#isEnded)
        this.#failures.tell('interface', 'no interface beside the library', this.device, error);
      reopenLater();
    }
  }

  /** Resolves to true once the report is sent. */
  async write(report: readonly number[]): Promise<boolean> {
    try {
      await this.#handle?.write(report);
      this.#failures.end('write');
    } catch (error) {
      this.#failures.tell('write', 'not sent', this.device, error);
      return false;
    }
    return this.isOpen;
  }

  end(): void {
    this.#isEnded = true;
    vendorInterfaces.delete(this);
    clearTimeout(this.#timer);
    this.#release();
  }

  async #findAndOpen(listener: Listener, onClose: () => void): Promise<void> {
    // An earlier search may have opened it while this one was waiting.
    if (this.isOpen || this.#isEnded) return;
    const { vendorId, productId } = this.device;
    const present = await listHidDevices([vendorId]);
    const candidates = present.filter(
      (device) =>
        device.productId === productId &&
        device.usage === USAGE &&
        device.usagePage === this.location.usagePage &&
        device.interface === this.location.interface &&
        !pathsInUse.has(device.path),
    );
    if (!candidates.length) throw new Error('There is none');
    const isUnambiguous = candidates.length === 1 && !this.#hasRivals();
    const path = isUnambiguous ? candidates[0]!.path : await findByReports(candidates, listener);
    if (!path) throw new Error('None speaks when it is to');
    const handle = await openHid(path, (report) => listener.onReport(report), onClose);
    if (this.#isEnded) return handle.close();
    this.#handle = handle;
    this.#path = path;
    pathsInUse.add(path);
    this.#failures.end('interface');
    void listener.setInputReports(true);
  }

  /** Whether other controllers with the same ids still lack their interface: a free one could be theirs. */
  #hasRivals(): boolean {
    const { vendorId, productId } = this.device;
    return [...vendorInterfaces].some(
      (other) =>
        other !== this &&
        !other.isOpen &&
        other.device.vendorId === vendorId &&
        other.device.productId === productId,
    );
  }

  #release(): void {
    this.#handle?.close();
    this.#handle = undefined;
    pathsInUse.delete(this.#path);
  }
}
