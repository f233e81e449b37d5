import { formatByteToStr } from '#common/bytes.ts';
import { sleep } from '#common/times.ts';
import type { CommandResult, PendingCommand } from '../../drivers/commands.ts';
import { noteReply } from '../../support/before-quit.ts';
import { log } from '../../support/log.ts';
import type { Report } from './commands.ts';
import { isBusy, kindOfReply, replyKindFor } from './replies.ts';

/** How long to wait for a reply, at least and at most. All times are in milliseconds. */
const MIN_TIMEOUT = 200;
const MAX_TIMEOUT = 2000;
/** The pause between a reply and the next report. */
const PAUSE_AFTER_REPLY = 4;
/** A reply that takes longer than this is lost. */
const LOST_AFTER = 3000;
/** How often a request is sent without a reply before it fails. */
export const MAX_TRIES = 11;
/** The pause after a failed operation before it runs again. */
const RETRY_PAUSE = 1000;
/** How often to check whether a command has taken effect. */
const POLL_INTERVAL = 20;

type Reply = Uint8Array;

/** A command whose reply may still come, while other reports are sent already. */
interface SentCommand {
  readonly replyKind: string;
  /** Whether the controller has accepted or refused it. Undefined until that is known. */
  isAccepted?: boolean;
  /** The next reply of this kind can only belong to this command: no other report was sent that gets such a reply. */
  canTrustReply: boolean;
}

/**
 * Sends reports to one controller, one after the other, and matches its replies to them. A request waits for its reply
 * and blocks the queue meanwhile; most commands don't.
 *
 * Most replies don't say which report they belong to. Before a report is repeated, `canTrustReply` tells whether a late
 * reply to an earlier one could be mistaken for its own.
 */
export class ReportQueue {
  isClosed = false;
  readonly #operations: (() => Promise<void>)[] = [];
  #isRunning = false;
  #awaitedReply?: { kind: string; resolve(reply?: Reply): void };
  /** When a report was last sent without getting its reply, by the kind of that reply. */
  readonly #unansweredSince = new Map<string, number>();
  readonly #sentCommands = new Set<SentCommand>();
  #timeout = MIN_TIMEOUT;
  #nextReportAt = 0;
  #isSilent = false;

  constructor(private readonly write: (report: Report) => Promise<unknown>) {}

  /**
   * Runs an operation, which may send several reports, after those that were enqueued before. Nothing else is sent
   * meanwhile. Urgent operations go to the front.
   */
  enqueue<Result>(operation: () => Promise<Result>, isUrgent = false): Promise<Result> {
    return new Promise((resolve, reject) => {
      const run = (): Promise<void> => operation().then(resolve, reject);
      if (isUrgent) this.#operations.unshift(run);
      else this.#operations.push(run);
      if (!this.#isRunning) void this.#runAll();
    });
  }

  /**
   * Sends a report once and waits for its reply. Resolves to undefined if none comes in time, or if `isStillWanted`
   * denies it right before sending. Call only within an enqueued operation.
   */
  async request(report: Report, isStillWanted = (): boolean => true): Promise<Reply | undefined> {
    await this.#pause();
    if (this.isClosed || !isStillWanted()) return undefined;
    const replyKind = replyKindFor(report);
    const sentAt = performance.now();
    const reply = await this.#sendAndWait(report, replyKind);
    this.#awaitedReply = undefined;
    this.#nextReportAt = performance.now() + PAUSE_AFTER_REPLY;
    if (reply) this.#adaptTimeout(sentAt);
    else {
      this.#unansweredSince.set(replyKind, sentAt);
      this.#warnOnce('[No answer]', formatByteToStr(report));
    }
    return reply;
  }

  /**
   * Sends a command that the controller may obey without a reply. Resolves to true if the command was accepted, to
   * false if it was refused or a newer one has replaced it, and to undefined if that stays unknown. Besides the reply,
   * `isInEffect` decides: it returns whether the controller's input shows the effect of the command.
   *
   * Other reports can be sent before the result is known. An exclusive command blocks the queue instead, so that a
   * refusal can't belong to another command.
   */
  async sendCommand(
    report: Report,
    pending: PendingCommand,
    isInEffect: () => CommandResult,
    isExclusive = false,
  ): Promise<CommandResult> {
    const replyKind = replyKindFor(report);
    const command: SentCommand = { replyKind, canTrustReply: false };
    let wasInEffect: CommandResult;
    const waitForResult = async (): Promise<void> => {
      const end = performance.now() + this.#timeout;
      while (pending.isCurrent && command.isAccepted === undefined && performance.now() < end) {
        await Promise.race([sleep(POLL_INTERVAL), pending.replaced]);
        if (!wasInEffect && isInEffect()) command.isAccepted = true;
      }
    };
    try {
      await this.enqueue(async () => {
        // Earlier commands may still be refused, too.
        while (isExclusive && this.#sentCommands.size) await sleep(POLL_INTERVAL);
        if (this.isClosed || !pending.isCurrent) return;
        wasInEffect = isInEffect();
        command.canTrustReply = this.canTrustReply(report);
        this.#distrustReplies(replyKind);
        this.#sentCommands.add(command);
        this.#unansweredSince.set(replyKind, performance.now());
        await this.write(report);
        if (isExclusive) await waitForResult();
      }, true);
      if (!isExclusive) await waitForResult();
    } finally {
      this.#sentCommands.delete(command);
    }
    return pending.isCurrent && (command.isAccepted ?? isInEffect());
  }

  /**
   * Repeats a request until it gets a reply, or resolves to undefined after `MAX_TRIES`. Only for reports that can
   * safely arrive twice. Call only within an enqueued operation.
   */
  async requestWithRetries(report: Report): Promise<Reply | undefined> {
    let reply: Reply | undefined;
    for (let tries = 0; !reply && tries < MAX_TRIES; tries++) reply = await this.request(report);
    return reply;
  }

  /** Enqueues an operation again and again until it has a result. Resolves to undefined once the queue is closed. */
  async retryUntilResult<Result>(
    operation: () => Promise<Result | undefined>,
    isUrgent: boolean,
  ): Promise<Result | undefined> {
    for (; !this.isClosed; await sleep(RETRY_PAUSE)) {
      const result = await this.enqueue(operation, isUrgent);
      if (result !== undefined) return result;
    }
    return undefined;
  }

  /** Whether the next reply to this report can't be a late one to an earlier report. Ask before sending. */
  canTrustReply(report: Report): boolean {
    const sentAt = this.#unansweredSince.get(replyKindFor(report)) ?? -Infinity;
    return performance.now() - sentAt > LOST_AFTER;
  }

  receive(reply: Reply): void {
    if (isBusy(reply)) return this.#receiveRefusal();
    const kind = kindOfReply(reply);
    const sentAt = this.#unansweredSince.get(kind);
    if (this.#awaitedReply?.kind === kind) return this.#awaitedReply.resolve(reply);
    if (sentAt === undefined) return;
    this.#adaptTimeout(sentAt);
    const command = [...this.#sentCommands].find(
      ({ replyKind, canTrustReply }) => replyKind === kind && canTrustReply,
    );
    if (!command) return;
    command.isAccepted ??= true;
    this.#unansweredSince.delete(kind);
    this.#nextReportAt = performance.now() + PAUSE_AFTER_REPLY;
  }

  /**
   * The controller was too busy for a report and doesn't say for which. So all sent commands count as refused, while a
   * request goes on waiting for its reply.
   */
  #receiveRefusal(): void {
    noteReply();
    const [command, ...otherCommands] = this.#sentCommands;
    const isOnlyReport = !otherCommands.length && !this.#awaitedReply;
    if (command?.canTrustReply && isOnlyReport) this.#unansweredSince.delete(command.replyKind);
    for (const sentCommand of this.#sentCommands) sentCommand.isAccepted ??= false;
  }

  /** Nothing is sent from now on. */
  close(): void {
    this.isClosed = true;
    this.#awaitedReply?.resolve();
  }

  async #runAll(): Promise<void> {
    this.#isRunning = true;
    while (this.#operations.length) {
      // First the pause, then the choice: an urgent operation may be enqueued meanwhile.
      await this.#pause();
      await this.#operations.shift()!();
    }
    this.#isRunning = false;
  }

  async #pause(): Promise<void> {
    const pause = this.#nextReportAt - performance.now();
    if (pause > 0) await sleep(pause);
  }

  /** Another report is about to be sent that gets this kind of reply, so such a reply no longer proves anything. */
  #distrustReplies(kind: string): void {
    for (const command of this.#sentCommands) if (command.replyKind === kind) command.canTrustReply = false;
  }

  #sendAndWait(report: Report, replyKind: string): Promise<Reply | undefined> {
    this.#distrustReplies(replyKind);
    return new Promise((resolve) => {
      const finish = (reply?: Reply): void => {
        clearTimeout(timer);
        resolve(reply);
      };
      const timer = setTimeout(finish, this.#timeout);
      this.#awaitedReply = { kind: replyKind, resolve: finish };
      this.write(report).catch((error) => this.#warnOnce('writeData Error', error));
    });
  }

  /** Logs only the first failure, until the controller replies again. */
  #warnOnce(...message: unknown[]): void {
    if (!this.#isSilent) log.warn(...message);
    this.#isSilent = true;
  }

  /** Call when a reply has come: the next timeout is twice as long as it took. */
  #adaptTimeout(sentAt: number): void {
    noteReply();
    this.#isSilent = false;
    const replyTime = performance.now() - sentAt;
    this.#timeout = Math.min(Math.max(2 * replyTime, MIN_TIMEOUT), MAX_TIMEOUT);
  }
}
