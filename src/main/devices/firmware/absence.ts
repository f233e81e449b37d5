import { listDrives } from './list-drives.ts';

/** A controller restarts in the middle of its update; it is back by then. */
const LONGEST_ABSENCE = 10_000;

/** Notices when the controller that is updated is gone for good. */
export class Absence {
  readonly #gone = new AbortController();
  #timer: NodeJS.Timeout | undefined;

  constructor(private readonly drive: string) {}

  get isOn(): boolean {
    return this.#timer !== undefined;
  }

  /** Aborted when it doesn't come back. */
  get signal(): AbortSignal {
    return this.#gone.signal;
  }

  begin(): void {
    this.#timer ??= setTimeout(() => void this.#check(), LONGEST_ABSENCE);
  }

  end(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  /** It may have been another one that left. */
  async #check(): Promise<void> {
    if (!(await listDrives()).includes(this.drive)) this.#gone.abort();
  }
}
