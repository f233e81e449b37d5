import { createBackoff } from '#common/times.ts';
import { log } from '../support/log.ts';
import { TaskQueue } from '../support/task-queue.ts';

/**
 * The pauses between two tries, in milliseconds. They must be short: before the program ends, it only waits while the
 * controllers still reply.
 */
const FIRST_PAUSE = 50;
const LONGEST_PAUSE = 1000;
/** After so many tries, a command counts as received. If the controller were away, `Presence` would have noticed. */
const MAX_UNANSWERED_TRIES = 4;

export class PendingCommand {
  /** False once a newer command of the same kind has replaced this one, or the driver has ended. */
  isCurrent = true;
  /** How often sending was tried, including the current try. */
  tries = 0;
  #resolveCancelled!: () => void;
  readonly cancelled = new Promise<void>((resolve) => (this.#resolveCancelled = resolve));

  cancel(): void {
    this.isCurrent = false;
    this.#resolveCancelled();
  }
}

/** Whether the controller has accepted the command. Undefined if the command was sent, but no reply has come. */
export type CommandResult = boolean | undefined;

/**
 * Sends one controller all commands that aren't edits, such as vibration, until it accepts them. Some controllers obey
 * without a reply. They get a command several times, as it may have been lost.
 */
export class Commands {
  readonly #newestByKind = new Map<string, PendingCommand>();
  readonly #queuesByKind = new Map<string, TaskQueue>();
  readonly #pendingResults = new Set<Promise<boolean>>();
  #isEnded = false;

  constructor(private readonly isSilent = (): boolean => false) {}

  /**
   * Sends a command until the controller has accepted it. Resolves to false if a newer command of the same kind or the
   * end of the driver cancels it. With `mustNotArriveTwice`, a command without a reply isn't sent again, as it may have
   * arrived.
   */
  send(
    kind: string,
    trySending: (command: PendingCommand) => Promise<CommandResult>,
    { mustNotArriveTwice = false }: { mustNotArriveTwice?: boolean | undefined } = {},
  ): Promise<boolean> {
    const command = this.#replaceNewest(kind);
    const maxUnansweredTries = mustNotArriveTwice ? 1 : MAX_UNANSWERED_TRIES;
    // The replaced command may still be waiting for a reply, so the new one has to wait in the queue.
    const result = this.#queueFor(kind).run(() =>
      this.#sendWithRetries(kind, command, trySending, maxUnansweredTries),
    );
    this.#pendingResults.add(result);
    void result.finally(() => this.#pendingResults.delete(result));
    return result;
  }

  /** Cancels the newest command of a kind, and returns the one that takes its place. */
  #replaceNewest(kind: string): PendingCommand {
    this.#newestByKind.get(kind)?.cancel();
    const command = new PendingCommand();
    if (this.#isEnded) command.cancel();
    this.#newestByKind.set(kind, command);
    return command;
  }

  #queueFor(kind: string): TaskQueue {
    const queue = this.#queuesByKind.get(kind) ?? new TaskQueue();
    this.#queuesByKind.set(kind, queue);
    return queue;
  }

  async settled(): Promise<void> {
    while (this.#pendingResults.size) await Promise.all(this.#pendingResults);
  }

  /** Stops all retries. Commands that are sent later fail. */
  end(): void {
    this.#isEnded = true;
    for (const command of this.#newestByKind.values()) command.cancel();
  }

  /**
   * Resolves to true once the controller has accepted the command, and to false if the command is cancelled. Some
   * controllers never reply, so after `maxUnansweredTries`, the command counts as accepted.
   */
  async #sendWithRetries(
    kind: string,
    command: PendingCommand,
    trySending: (command: PendingCommand) => Promise<CommandResult>,
    maxUnansweredTries: number,
  ): Promise<boolean> {
    let unansweredTries = 0;
    const pause = createBackoff(FIRST_PAUSE, LONGEST_PAUSE);
    while (command.isCurrent) {
      command.tries += 1;
      const wasSilent = this.isSilent();
      try {
        const isAccepted = await trySending(command);
        if (isAccepted) return true;
        const hasNoReply = isAccepted === undefined;
        // A silent controller can't have received the command, so such a try doesn't count.
        if (hasNoReply && !wasSilent) unansweredTries += 1;
        if (unansweredTries >= maxUnansweredTries) return true;
      } catch (error) {
        if (command.isCurrent && command.tries === 1) log.warn('command not sent yet', kind, error);
      }
      await Promise.race([pause(), command.cancelled]);
    }
    return false;
  }
}
