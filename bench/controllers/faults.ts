/** How many of the next commands with the same code or name fail, and how. */
interface CommandFaults {
  /** The controller refuses the command with the status "busy". */
  refuse?: number;
  /** The controller carries out the command, but the reply gets lost. */
  lose?: number;
  /** The command gets lost before it reaches the controller. */
  ignore?: number;
}

/** The faults that a controller simulates. By default, nothing fails. */
export interface FaultRequest {
  /** How much later replies arrive. */
  delayMs?: number;
  /** How much later the native library reports that the controller has disconnected. */
  leavingDelayMs?: number;
  /** How many of the next replies get lost. A number below 1 is the share of all replies that get lost. */
  dropReplies?: number;
  failOpen?: boolean;
  duplicateReplies?: boolean;
  /** How many commands of any kind are refused with the status "busy", after `busyAfter` others. */
  busyReplies?: number;
  busyAfter?: number;
  /** The faults of single commands, by the commands' codes, or by the names of native functions. */
  commands?: Record<string, CommandFaults>;
  /** Firmware updates through the native library fail with this status. */
  updateStatus?: number;
}

type CommandFault = keyof CommandFaults | undefined;

/** Decides what goes wrong next on a controller, and counts the faults that are left. */
export class Faults {
  readonly delayMs: number;
  readonly failOpen: boolean;
  readonly leavingDelayMs: number;
  readonly updateStatus: number | undefined;
  readonly #faultsByCommand: Readonly<Record<string, CommandFaults>>;
  readonly #copiesPerReply: number;
  readonly #lossRate: number;
  /** Each reply adds `#lossRate`. Whenever the sum reaches 1, a reply gets lost. */
  #repliesToLose: number;
  #commandsBeforeBusy: number;
  #commandsToRefuse: number;

  constructor({
    delayMs = 0,
    leavingDelayMs = 0,
    failOpen = false,
    updateStatus,
    commands = {},
    dropReplies = 0,
    duplicateReplies = false,
    busyReplies = 0,
    busyAfter = 0,
  }: FaultRequest = {}) {
    this.delayMs = delayMs;
    this.leavingDelayMs = leavingDelayMs;
    this.failOpen = failOpen;
    this.updateStatus = updateStatus;
    // Copies the caller's object, as the faults in it are counted down.
    this.#faultsByCommand = structuredClone(commands);
    // Below 1, `dropReplies` is the share of replies that get lost. From 1 on, it's how many of the next ones do.
    const isShare = dropReplies < 1;
    this.#lossRate = isShare ? dropReplies : 0;
    this.#repliesToLose = isShare ? 0 : dropReplies;
    this.#copiesPerReply = duplicateReplies ? 2 : 1;
    this.#commandsBeforeBusy = busyAfter;
    this.#commandsToRefuse = busyReplies;
  }

  /** Returns what goes wrong with a command, and uses up this fault. `command` is its code or name. */
  takeFault(command: number | string): CommandFault {
    const faultCounts = this.#faultsByCommand[command] ?? {};
    const fault = (['refuse', 'lose', 'ignore'] as const).find((name) => faultCounts[name]);
    if (fault) {
      faultCounts[fault]! -= 1;
      return fault;
    }
    return this.#takeBusyReply() ? 'refuse' : undefined;
  }

  /** Returns how often the next reply arrives: 0 if it gets lost, otherwise 1 or 2. Call this once for each reply. */
  nextCopyCount(): number {
    this.#repliesToLose += this.#lossRate;
    if (this.#repliesToLose < 1) return this.#copiesPerReply;
    this.#repliesToLose -= 1;
    return 0;
  }

  /** Counts a command of any kind, and returns whether the controller is too busy for it. */
  #takeBusyReply(): boolean {
    if (this.#commandsBeforeBusy > 0) {
      this.#commandsBeforeBusy -= 1;
      return false;
    }
    if (this.#commandsToRefuse === 0) return false;
    this.#commandsToRefuse -= 1;
    return true;
  }
}
