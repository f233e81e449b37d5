import { growingPause } from '#common/times.ts';
import { log } from '../support/log.ts';
import { Turns } from '../support/turns.ts';

/**
 * The pauses between tries, in milliseconds. They have to be short: when the program ends, it waits for a controller
 * only as long as that keeps answering.
 */
const FIRST_PAUSE = 50;
const LONGEST_PAUSE = 1000;
/**
 * After this many tries without any reply, a command counts as received. By then, `Presence` has noticed if the
 * controller is out of reach.
 */
const MAX_UNANSWERED_TRIES = 4;

/** A command that is being sent to a controller, possibly several times. */
export class PendingCommand {
  /** False once a newer command of the same kind has replaced this one, or the driver has ended. */
  isCurrent = true;
  /** How often the command has been sent. */
  tries = 0;
  #resolveReplaced!: () => void;
  readonly replaced = new Promise<void>((resolve) => (this.#resolveReplaced = resolve));

  replace(): void {
    this.isCurrent = false;
    this.#resolveReplaced();
  }
}

/** True if the controller has accepted the command, false if it has not. Undefined if it doesn't tell. */
export type CommandResult = boolean | undefined;

/**
 * Sends one controller all commands that aren't edits, such as vibration. Each command is retried until the controller
 * accepts it, a newer command of the same kind replaces it, or the driver ends. Commands of one kind never overtake
 * each other.
 *
 * Some controllers obey without a reply. They get a command several times, as it may have been lost. If repeating it
 * would restart what it has started, it's repeated only after a refusal. While a controller is silent, perhaps asleep,
 * no command counts as received.
 */
export class Commands {
  readonly #newestByKind = new Map<string, PendingCommand>();
  readonly #turnsByKind = new Map<string, Turns>();
  readonly #unfinished = new Set<Promise<unknown>>();
  #isEnded = false;

  constructor(private readonly isSilent = (): boolean => false) {}

  /**
   * Resolves to true once the controller has accepted the command, and to false if the command was replaced before.
   * `trySending` is called for each try, and can stop early when the command is no longer current. Set
   * `restartsIfRepeated` for a command that starts something, and would start it again if it arrived twice.
   */
  send(
    kind: string,
    trySending: (command: PendingCommand) => Promise<CommandResult>,
    restartsIfRepeated = false,
  ): Promise<boolean> {
    this.#newestByKind.get(kind)?.replace();
    const command = new PendingCommand();
    if (this.#isEnded) command.replace();
    this.#newestByKind.set(kind, command);

    const turns = this.#turnsByKind.get(kind) ?? new Turns();
    this.#turnsByKind.set(kind, turns);
    const maxUnanswered = restartsIfRepeated ? 1 : MAX_UNANSWERED_TRIES;
    const accepted = turns.take(() => this.#sendWithRetries(kind, command, trySending, maxUnanswered));
    this.#unfinished.add(accepted);
    void accepted.finally(() => this.#unfinished.delete(accepted));
    return accepted;
  }

  /** Resolves when no command is pending any more. */
  async settled(): Promise<void> {
    while (this.#unfinished.size) await Promise.all(this.#unfinished);
  }

  /** Stops all retries. Commands that are sent later fail. */
  end(): void {
    this.#isEnded = true;
    for (const command of this.#newestByKind.values()) command.replace();
  }

  async #sendWithRetries(
    kind: string,
    command: PendingCommand,
    trySending: (command: PendingCommand) => Promise<CommandResult>,
    maxUnanswered: number,
  ): Promise<boolean> {
    let unansweredTries = 0;
    const pause = growingPause(FIRST_PAUSE, LONGEST_PAUSE);
    while (command.isCurrent) {
      command.tries += 1;
      const canReceive = !this.isSilent();
      try {
        const result = await trySending(command);
        const isUnanswered = result === undefined && canReceive;
        if (result || (isUnanswered && ++unansweredTries >= maxUnanswered)) return true;
      } catch (error) {
        if (command.isCurrent && command.tries === 1) log.warn('command not sent yet', kind, error);
      }
      await Promise.race([pause(), command.replaced]);
    }
    return false;
  }
}
