/** How many of the next commands with one code or name fail, and how. */
interface CommandFaults {
  /** The controller refuses them with the status "busy". */
  refuse?: number;
  /** The controller carries them out, but its replies get lost. */
  lose?: number;
  /** The commands get lost on their way to the controller. */
  ignore?: number;
}

/** The faults that a controller simulates. By default, it has none. */
export interface FaultRequest {
  /** How many of the next replies get lost. A number below 1 is the share of all replies. */
  dropReplies?: number;
  /** How much later replies arrive. */
  delayMs?: number;
  /** The controller can't be opened. */
  failOpen?: boolean;
  /** Each reply arrives twice. */
  duplicateReplies?: boolean;
  /** How many commands are refused with the status "busy". */
  busyReplies?: number;
  /** How many commands are carried out before the first one is refused. */
  busyAfter?: number;
  /** Faults of single commands, by their codes or by the names of native functions. */
  commands?: Record<string, CommandFaults>;
  /** How much later the native library reports that the controller has disconnected. */
  leavingDelayMs?: number;
  /** Firmware updates through the native library fail with this status. */
  updateStatus?: number;
}

/** What goes wrong with a command. Undefined if nothing does. */
type CommandFault = keyof CommandFaults | undefined;

/** Decides what goes wrong next, and counts down the faults that were requested. */
export class Faults {
  readonly delayMs: number;
  readonly failOpen: boolean;
  readonly leavingDelayMs: number;
  readonly updateStatus: number | undefined;
  readonly #commands: Readonly<Record<string, CommandFaults>>;
  readonly #copiesPerReply: number;
  readonly #lossRate: number;
  #repliesToLose: number;
  #commandsBeforeBusy: number;
  #commandsToRefuse: number;

  constructor(request: FaultRequest = {}) {
    const { dropReplies = 0, delayMs = 0, failOpen = false, duplicateReplies, busyReplies = 0 } = request;
    this.delayMs = delayMs;
    this.failOpen = failOpen;
    this.leavingDelayMs = request.leavingDelayMs ?? 0;
    this.updateStatus = request.updateStatus;
    this.#commands = structuredClone(request.commands ?? {});
    this.#copiesPerReply = duplicateReplies ? 2 : 1;
    this.#lossRate = dropReplies < 1 ? dropReplies : 0;
    this.#repliesToLose = dropReplies - this.#lossRate;
    this.#commandsBeforeBusy = request.busyAfter ?? 0;
    this.#commandsToRefuse = busyReplies;
  }

  /** Returns what goes wrong with the next command that has this code or name. Each call uses up one fault. */
  nextFault(command: number | string): CommandFault {
    const faults = this.#commands[command] ?? {};
    const fault = (['refuse', 'lose', 'ignore'] as const).find((kind) => (faults[kind] ?? 0) > 0);
    if (fault) faults[fault]! -= 1;
    return fault ?? (this.#isBusy() ? 'refuse' : undefined);
  }

  /** Returns how often the next reply is sent: not at all if it gets lost. */
  nextCopies(): number {
    this.#repliesToLose += this.#lossRate;
    if (this.#repliesToLose < 1) return this.#copiesPerReply;
    this.#repliesToLose -= 1;
    return 0;
  }

  #isBusy(): boolean {
    if (this.#commandsBeforeBusy > 0) {
      this.#commandsBeforeBusy -= 1;
      return false;
    }
    return this.#commandsToRefuse > 0 && this.#commandsToRefuse-- > 0;
  }
}
