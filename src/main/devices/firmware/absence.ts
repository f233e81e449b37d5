import { Patience } from '../../support/patience.ts';
import { listDrives } from './list-drives.ts';

/** A controller restarts in the middle of its update; it is back by then. */
const LONGEST_ABSENCE = 10_000;

/** Notices when the controller that is updated is gone for good. */
export class Absence {
  readonly #gone = new AbortController();
  #patience: Patience | undefined;

  constructor(private readonly drive: string) {}

  get isOn(): boolean {
    return this.#patience !== undefined;
  }

  /** Aborted when it doesn't come back. */
  get signal(): AbortSignal {
    return this.#gone.signal;
  }

  begin(): void {
    this.#patience ??= new Patience(LONGEST_ABSENCE, () => void this.#check());
  }

  end(): void {
    this.#patience?.end();
    this.#patience = undefined;
  }

  /** It may have been another one that left. */
  async #check(): Promise<void> {
    if (!(await listDrives()).includes(this.drive)) this.#gone.abort();
  }
}
