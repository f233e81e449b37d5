import { AwakeTimeout } from '../../support/awake-timeout.ts';
import { listDrives } from './list-drives.ts';

/** How long a controller can take to restart in the middle of its update, in milliseconds. */
const LONGEST_RESTART = 10_000;

/** Finds out whether the drive that is being flashed has disconnected for good, and not only to restart. */
export class DriveWatch {
  readonly #disconnection = new AbortController();
  /** The time that the drive has to reconnect. Undefined while it's connected. */
  #timeout: AwakeTimeout | undefined;

  constructor(private readonly driveLetter: string) {}

  /** True if the drive may have disconnected, and nothing has shown since then that it's connected. */
  get mayBeGone(): boolean {
    return this.#timeout !== undefined;
  }

  /** Is aborted when the drive doesn't reconnect in time. */
  get signal(): AbortSignal {
    return this.#disconnection.signal;
  }

  /** Gives the drive time to reconnect. Call when a device has disconnected that may be this drive. */
  awaitReturn(): void {
    this.#timeout ??= new AwakeTimeout(LONGEST_RESTART, () => void this.#abortIfMissing());
  }

  /** Stops waiting for the drive. Call when it's known to be connected, or no longer matters. */
  stopAwaitingReturn(): void {
    this.#timeout?.end();
    this.#timeout = undefined;
  }

  async #abortIfMissing(): Promise<void> {
    // Another drive may have disconnected, so this one's letter tells whether it's missing.
    const connectedLetters = await listDrives();
    if (!connectedLetters.includes(this.driveLetter)) this.#disconnection.abort();
  }
}
