import { AwakeTimeout } from '../../support/awake-timeout.ts';
import { listDrives } from './list-drives.ts';

/** In milliseconds. A controller restarts in the middle of its update, and is back within this time. */
const LONGEST_RESTART = 10_000;

/** Notices when the drive that is being flashed has disconnected for good. */
export class Absence {
  readonly #hasLeft = new AbortController();
  #timeout: AwakeTimeout | undefined;

  constructor(private readonly drive: string) {}

  /** True from `begin` to `end`. */
  get isOn(): boolean {
    return this.#timeout !== undefined;
  }

  /** Is aborted when the drive doesn't come back in time. */
  get signal(): AbortSignal {
    return this.#hasLeft.signal;
  }

  /** Call when a device has disconnected that may be this drive. */
  begin(): void {
    this.#timeout ??= new AwakeTimeout(LONGEST_RESTART, () => void this.#check());
  }

  /** Call when the drive is known to be connected, or no longer needed. */
  end(): void {
    this.#timeout?.end();
    this.#timeout = undefined;
  }

  /** The device that has disconnected may have been another one, so the drive can still be there. */
  async #check(): Promise<void> {
    if (!(await listDrives()).includes(this.drive)) this.#hasLeft.abort();
  }
}
