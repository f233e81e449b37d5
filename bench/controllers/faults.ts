/** How many of the next ones go wrong, and how. */
interface CommandFaults {
  /** They are refused with "busy". */
  refuse?: number;
  /** They are obeyed, but their answers get lost. */
  lose?: number;
  /** They get lost themselves. */
  ignore?: number;
}

/** Bad manners that a controller can be given. What is left out, it does well. */
export interface FaultRequest {
  /** So many of the next replies get lost, or, below 1, this share of all. */
  dropReplies?: number;
  /** Replies come so much later. */
  delayMs?: number;
  failOpen?: boolean;
  /** Each reply comes twice. */
  duplicateReplies?: boolean;
  /** So many of the next commands are refused with "busy". */
  busyReplies?: number;
  /** So many are obeyed before. */
  busyAfter?: number;
  /** For single commands, by their codes or by the names of the native functions. */
  commands?: Record<string, CommandFaults>;
  /** The native library tells so much later that the controller has left. */
  leavingDelayMs?: number;
  /** A firmware update through the native library ends with this status. */
  updateStatus?: number;
}

/** What becomes of a command. */
type Fate = keyof CommandFaults | undefined;

export class Faults {
  readonly delayMs: number;
  readonly failOpen: boolean;
  readonly leavingDelayMs: number;
  readonly updateStatus: number | undefined;
  readonly #commands: Readonly<Record<string, CommandFaults>>;
  readonly #copies: number;
  readonly #lostShare: number;
  #toLose: number;
  #toObey: number;
  #toRefuse: number;

  constructor(request: FaultRequest = {}) {
    const { dropReplies = 0, delayMs = 0, failOpen = false, duplicateReplies, busyReplies = 0 } = request;
    this.delayMs = delayMs;
    this.failOpen = failOpen;
    this.leavingDelayMs = request.leavingDelayMs ?? 0;
    this.updateStatus = request.updateStatus;
    this.#commands = structuredClone(request.commands ?? {});
    this.#copies = duplicateReplies ? 2 : 1;
    this.#lostShare = dropReplies < 1 ? dropReplies : 0;
    this.#toLose = dropReplies - this.#lostShare;
    this.#toObey = request.busyAfter ?? 0;
    this.#toRefuse = busyReplies;
  }

  /** Of the next command with this code or name. Undefined when nothing is wrong with it. */
  fateOf(command: number | string): Fate {
    const faults = this.#commands[command] ?? {};
    const fate = (['refuse', 'lose', 'ignore'] as const).find((one) => (faults[one] ?? 0) > 0);
    if (fate) faults[fate]! -= 1;
    return fate ?? (this.#isBusy() ? 'refuse' : undefined);
  }

  /** How many times the next reply is sent. */
  copies(): number {
    this.#toLose += this.#lostShare;
    if (this.#toLose < 1) return this.#copies;
    this.#toLose -= 1;
    return 0;
  }

  #isBusy(): boolean {
    if (this.#toObey > 0) {
      this.#toObey -= 1;
      return false;
    }
    return this.#toRefuse > 0 && this.#toRefuse-- > 0;
  }
}
