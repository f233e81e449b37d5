import { sleep } from '#common/times.ts';
import type { DeviceIds } from '../devices/catalogue/mode-lookup.ts';
import { listHidDevices, openHid, type HidDevice, type HidHandle } from '../devices/hid-port.ts';
import { Turns } from '../support/turns.ts';
import { log } from '../support/log.ts';

/** Where a controller of the native library has the interface for its live input. */
export interface VendorPlace {
  usagePage: number;
  interface: number;
}

interface Listener {
  /** The controller sends its input only while it is asked to. */
  askForInput(isWanted: boolean): Promise<unknown>;
  onReport(report: Uint8Array): void;
}

/** An interface can have parts for other uses. */
const USAGE = 1;
/** So long a controller may take to begin or to end its input, in milliseconds. */
const REACTION = 50;
const BEFORE_NEXT_TRY = 1000;

/** The interfaces that drivers hold. */
const taken = new Set<string>();
/** Only one driver looks for its interface at a time. */
const searches = new Turns();

/** Of several alike, the one that speaks when its controller is asked to, and only then. */
async function findOwn(
  devices: readonly HidDevice[],
  { askForInput }: Listener,
): Promise<string | undefined> {
  if (devices.length < 2) return devices[0]?.path;
  await askForInput(false);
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
  await sleep(REACTION);
  const others = new Set(speaking);
  await askForInput(true);
  await sleep(REACTION);
  for (const result of opened) if (result.status === 'fulfilled') result.value.close();
  return [...speaking].find((path) => !others.has(path));
}

/** What a controller of the native library says and hears beside that. */
export class VendorInterface {
  #handle: HidHandle | undefined;
  #path = '';
  #isEnded = false;
  #timer: NodeJS.Timeout | undefined;

  constructor(
    private readonly device: DeviceIds,
    private readonly place: VendorPlace,
  ) {}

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
      if (!this.#isEnded) log.error('interface beside the native library', this.device, error);
      again();
    }
  }

  /** True once it is sent. */
  async write(report: readonly number[]): Promise<boolean> {
    try {
      await this.#handle?.write(report);
    } catch (error) {
      log.error('not sent', this.device, error);
      return false;
    }
    return this.isOpen;
  }

  end(): void {
    this.#isEnded = true;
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
    const path = await findOwn(free, listener);
    if (!path) throw new Error('There is none');
    const handle = await openHid(path, (report) => listener.onReport(report), onEnd);
    if (this.#isEnded) return handle.close();
    this.#handle = handle;
    this.#path = path;
    taken.add(path);
  }

  #release(): void {
    this.#handle?.close();
    this.#handle = undefined;
    taken.delete(this.#path);
  }
}
