import { sleep } from '#common/times.ts';
import type { DeviceIds } from '../devices/catalogue/mode-lookup.ts';
import { listHidDevices, openHid, type HidDevice, type HidHandle } from '../devices/hid-port.ts';
import { Turns } from '../support/turns.ts';
import { FailureLog } from '../support/failure-log.ts';

/** Where a controller of the native library has the interface for its live input. */
export interface VendorPlace {
  usagePage: number;
  interface: number;
}

interface Listener {
  /** The controller sends its input only while it is asked to. True once it has taken that. */
  askForInput(isWanted: boolean): Promise<boolean>;
  onReport(report: Uint8Array): void;
}

/** An interface can have parts for other uses. */
const USAGE = 1;
/** So long a controller may take to begin or to end its input, in milliseconds. */
const REACTION = 50;
/** One that doesn't take that looks again later, so that the others can look for theirs. */
const PATIENCE = 1000;
const BEFORE_NEXT_TRY = 1000;

/** Those of all controllers that are there, and the paths that they hold. */
const known = new Set<VendorInterface>();
const taken = new Set<string>();
/** Only one looks for its path at a time, and no other controller without one is asked to speak meanwhile. */
const searches = new Turns();

async function untilTaken(command: Promise<boolean>): Promise<void> {
  if (!(await Promise.race([command, sleep(PATIENCE)]))) throw new Error('The controller is busy');
}

/** Of several alike, the one that speaks when its controller is asked to, and only then. */
async function findSpeaking(
  devices: readonly HidDevice[],
  { askForInput }: Listener,
): Promise<string | undefined> {
  const speaking = new Set<string>();
  const opened = await Promise.allSettled(
    devices.map(({ path }) =>
      openHid(
        path,
        () => speaking.add(path),
        () => undefined,
      ),
    ),
  );
  try {
    await untilTaken(askForInput(false));
    await sleep(REACTION);
    speaking.clear();
    await sleep(REACTION);
    const others = new Set(speaking);
    await untilTaken(askForInput(true));
    await sleep(REACTION);
    const own = [...speaking].filter((path) => !others.has(path));
    return own.length === 1 ? own[0] : undefined;
  } finally {
    for (const result of opened) if (result.status === 'fulfilled') result.value.close();
  }
}

/** What a controller of the native library says and hears beside that. */
export class VendorInterface {
  #handle: HidHandle | undefined;
  #path = '';
  #isEnded = false;
  #timer: NodeJS.Timeout | undefined;
  readonly #failures = new FailureLog();

  constructor(
    private readonly device: DeviceIds,
    private readonly place: VendorPlace,
  ) {
    known.add(this);
  }

  get isOpen(): boolean {
    return this.#handle !== undefined;
  }

  /** Without it, the controller can still be set up, so this never fails. It is tried again until it works. */
  async open(listener: Listener): Promise<void> {
    clearTimeout(this.#timer);
    const again = (): void => {
      if (this.#isEnded) return;
      this.#release();
      this.#timer = setTimeout(() => void this.open(listener), BEFORE_NEXT_TRY);
    };
    try {
      // It ends whenever a controller is unplugged, which is no fault.
      await searches.take(() => this.#find(listener, again));
    } catch (error) {
      if (!this.#isEnded)
        this.#failures.tell('interface', 'no interface beside the library', this.device, error);
      again();
    }
  }

  /** True once it is sent. */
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
    known.delete(this);
    clearTimeout(this.#timer);
    this.#release();
  }

  async #find(listener: Listener, onEnd: () => void): Promise<void> {
    // A try that began earlier may have found it.
    if (this.isOpen || this.#isEnded) return;
    const { vendorId, productId } = this.device;
    const present = await listHidDevices([vendorId]);
    const free = present.filter(
      (device) =>
        device.productId === productId &&
        device.usage === USAGE &&
        device.usagePage === this.place.usagePage &&
        device.interface === this.place.interface &&
        !taken.has(device.path),
    );
    if (!free.length) throw new Error('There is none');
    const isOnly = free.length === 1 && !this.#hasRivals();
    const path = isOnly ? free[0]!.path : await findSpeaking(free, listener);
    if (!path) throw new Error('None speaks when it is to');
    const handle = await openHid(path, (report) => listener.onReport(report), onEnd);
    if (this.#isEnded) return handle.close();
    this.#handle = handle;
    this.#path = path;
    taken.add(path);
    this.#failures.end('interface');
    void listener.askForInput(true);
  }

  /** Others with the same ids that are without theirs. What is free can be of one of them. */
  #hasRivals(): boolean {
    const { vendorId, productId } = this.device;
    return [...known].some(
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
    taken.delete(this.#path);
  }
}
