import { formatByteToStr } from '#common/bytes.ts';
import { sleep } from '#common/times.ts';
import type { CommandResult, PendingCommand } from '../../drivers/commands.ts';
import { noteControllerReply } from '../../support/before-quit.ts';
import { log } from '../../support/log.ts';
import type { Report } from './commands.ts';
import { isBusy, kindOfReply, replyKindFor } from './replies.ts';

/** The shortest and the longest timeout for a reply. All times in this file are in milliseconds. */
const MIN_TIMEOUT = 200;
const MAX_TIMEOUT = 2000;
const PAUSE_AFTER_REPLY = 4;
/** A late reply is no longer expected after this time. */
const LOST_AFTER = 3000;
/** After so many tries in a row without success, reading or writing fails. */
export const MAX_TRIES = 11;
const RETRY_PAUSE = 1000;
/** The pause between two checks whether a command has taken effect. */
const POLL_INTERVAL = 20;

type Reply = Uint8Array;

/** A command whose result isn't known yet. Other reports can be sent meanwhile. */
interface CommandInFlight {
  readonly replyKind: string;
  /** Undefined until the controller has accepted or refused the command. */
  isAccepted?: boolean;
  /** True if the next reply of this kind can only be the one to this command. */
  isReplyIdentifiable: boolean;
}

interface CommandOptions {
  /**
   * Returns whether the controller's input shows that the command has taken effect. Undefined if the input can't tell.
   */
  isInEffect?: () => CommandResult;
  /**
   * True if all other reports have to wait for the result. Any refusal then belongs to this command, as a refusal
   * doesn't say what it refuses.
   */
  isExclusive?: boolean | undefined;
}

/**
 * Sends reports to a controller, and finds out which reply belongs to which report. Most replies don't say so, and a
 * late one looks like the reply to the next report. `canIdentifyReply` tells whether a late one may still come.
 */
export class ReportQueue {
  isClosed = false;
  readonly #operations: (() => Promise<void>)[] = [];
  #isRunning = false;
  /** The reply for which `#sendAndWait` is waiting. `resolve` ends the wait, with or without a reply. */
  #awaitedReply?: { kind: string; resolve(reply?: Reply): void };
  /**
   * The kinds of replies that may still come, although `sendForReply` isn't waiting for them. Each has the time when a
   * report that gets such a reply was last sent.
   */
  readonly #missingReplies = new Map<string, number>();
  readonly #commandsInFlight = new Set<CommandInFlight>();
  /** How long to wait for a reply. `#noteReplyTime` adapts this to the controller. */
  #timeout = MIN_TIMEOUT;
  /** Before this time, the controller isn't ready for another report. */
  #nextReportAt = 0;
  #hasWarned = false;

  constructor(private readonly write: (report: Report) => Promise<unknown>) {}

  /** Runs an operation when all earlier ones have ended. An urgent one goes before all that are still waiting. */
  enqueue<Result>(operation: () => Promise<Result>, { isUrgent = false } = {}): Promise<Result> {
    return new Promise((resolve, reject) => {
      const run = (): Promise<void> => operation().then(resolve, reject);
      if (isUrgent) this.#operations.unshift(run);
      else this.#operations.push(run);
      if (!this.#isRunning) void this.#runAll();
    });
  }

  /**
   * Sends a report, and resolves to the reply. Resolves to undefined if none comes in time, or if the report isn't
   * sent, as it's no longer wanted or the queue is closed. Call only within an enqueued operation.
   */
  async sendForReply(report: Report, isStillWanted = (): boolean => true): Promise<Reply | undefined> {
    await this.#untilControllerReady();
    if (this.isClosed || !isStillWanted()) return undefined;
    const replyKind = replyKindFor(report);
    const sentAt = performance.now();
    const reply = await this.#sendAndWait(report, replyKind);
    this.#nextReportAt = performance.now() + PAUSE_AFTER_REPLY;
    if (reply) {
      this.#noteReplyTime(sentAt);
      return reply;
    }
    // The reply may still come, and would then look like the reply to a later report.
    this.#missingReplies.set(replyKind, sentAt);
    this.#warnOnce('[No answer]', formatByteToStr(report));
    return undefined;
  }

  /**
   * Sends a report, and resolves to true if the controller has confirmed it. A reply that may be a late one to an
   * earlier report confirms nothing. Otherwise like `sendForReply`.
   */
  async sendAndConfirm(report: Report, isStillWanted?: () => boolean): Promise<boolean> {
    // This is checked before sending, as the late reply to the earlier report may come during the wait.
    const canIdentifyReply = this.canIdentifyReply(report);
    const reply = await this.sendForReply(report, isStillWanted);
    return canIdentifyReply && reply !== undefined;
  }

  /**
   * Sends a command that the controller may obey without a reply. Resolves to undefined if it stays unknown whether the
   * controller has accepted the command.
   */
  async sendCommand(
    report: Report,
    pending: PendingCommand,
    { isInEffect = () => undefined, isExclusive = false }: CommandOptions = {},
  ): Promise<CommandResult> {
    const command: CommandInFlight = { replyKind: replyKindFor(report), isReplyIdentifiable: false };
    let wasInEffect: CommandResult;
    const waitForResult = async (): Promise<void> => {
      const timeoutAt = performance.now() + this.#timeout;
      while (pending.isCurrent && command.isAccepted === undefined && performance.now() < timeoutAt) {
        await Promise.race([sleep(POLL_INTERVAL), pending.cancelled]);
        // If the input already showed the effect before the command was sent, that proves nothing.
        if (!wasInEffect && isInEffect()) command.isAccepted = true;
      }
    };
    const sendReport = async (): Promise<void> => {
      // A refusal could also belong to earlier commands, so an exclusive one waits for their results.
      while (isExclusive && this.#commandsInFlight.size) await sleep(POLL_INTERVAL);
      if (this.isClosed || !pending.isCurrent) return;
      wasInEffect = isInEffect();
      await this.#launch(command, report);
      // An exclusive command waits within the operation, so that nothing else is sent meanwhile.
      if (isExclusive) await waitForResult();
    };
    try {
      await this.enqueue(sendReport, { isUrgent: true });
      if (!isExclusive) await waitForResult();
    } finally {
      this.#commandsInFlight.delete(command);
    }
    // If no reply has come, the controller's input tells whether the command has taken effect.
    return pending.isCurrent && (command.isAccepted ?? isInEffect());
  }

  /**
   * Sends a report again and again until a reply comes, at most `MAX_TRIES` times. Only for reports that can safely
   * arrive twice. Call only within an enqueued operation.
   */
  async sendForReplyWithRetries(report: Report): Promise<Reply | undefined> {
    for (let tries = 0; tries < MAX_TRIES; tries++) {
      const reply = await this.sendForReply(report);
      if (reply) return reply;
    }
    return undefined;
  }

  /** Runs an operation again and again, until it resolves to something else than undefined, or the queue is closed. */
  async retryUntilResult<Result>(
    operation: () => Promise<Result | undefined>,
    options: { isUrgent: boolean },
  ): Promise<Result | undefined> {
    while (!this.isClosed) {
      const result = await this.enqueue(operation, options);
      if (result !== undefined) return result;
      await sleep(RETRY_PAUSE);
    }
    return undefined;
  }

  /**
   * Returns false if a late reply to an earlier report may still come, as it would look like the reply to this one.
   * Call before sending the report.
   */
  canIdentifyReply(report: Report): boolean {
    const earlierReportSentAt = this.#missingReplies.get(replyKindFor(report));
    if (earlierReportSentAt === undefined) return true;
    return performance.now() - earlierReportSentAt > LOST_AFTER;
  }

  /** Finds out to which report a reply of the controller belongs. Call with each reply. */
  receive(reply: Reply): void {
    const kind = kindOfReply(reply);
    if (isBusy(reply)) this.#receiveRefusal();
    else if (this.#awaitedReply?.kind === kind) this.#awaitedReply.resolve(reply);
    else this.#receiveUnawaitedReply(kind);
  }

  /**
   * Handles a reply for which `sendForReply` isn't waiting. If the reply can only belong to one command, that one was
   * accepted.
   */
  #receiveUnawaitedReply(kind: string): void {
    const sentAt = this.#missingReplies.get(kind);
    const isUnexpected = sentAt === undefined;
    if (isUnexpected) return;
    this.#noteReplyTime(sentAt);
    const acceptedCommand = [...this.#commandsInFlight].find(
      ({ replyKind, isReplyIdentifiable }) => replyKind === kind && isReplyIdentifiable,
    );
    // Several reports lack this kind of reply. So this reply proves nothing, and others may follow.
    if (!acceptedCommand) return;
    // A command that was refused before stays refused.
    acceptedCommand.isAccepted ??= true;
    this.#missingReplies.delete(kind);
    this.#nextReportAt = performance.now() + PAUSE_AFTER_REPLY;
  }

  /**
   * Handles a refusal: the reply of a controller that was too busy for a report. A refusal doesn't say which report it
   * refuses. So all commands in flight count as refused, except those that the controller accepted before. A call of
   * `sendForReply` ignores refusals, and goes on waiting for the reply to its report.
   */
  #receiveRefusal(): void {
    // A refusal, too, shows that the controller is still there.
    noteControllerReply();
    const [firstCommand, ...otherCommands] = this.#commandsInFlight;
    const isOtherReportPending = otherCommands.length > 0 || this.#awaitedReply !== undefined;
    // If a single command is pending, the refusal was the reply to this command, which gets no further reply.
    if (!isOtherReportPending && firstCommand?.isReplyIdentifiable)
      this.#missingReplies.delete(firstCommand.replyKind);
    for (const command of this.#commandsInFlight) command.isAccepted ??= false;
  }

  /** Closes the queue. This ends the wait for a reply, and nothing is sent from now on. */
  close(): void {
    this.isClosed = true;
    this.#awaitedReply?.resolve();
  }

  /** Sends a command without waiting for its result. */
  async #launch(command: CommandInFlight, report: Report): Promise<void> {
    command.isReplyIdentifiable = this.canIdentifyReply(report);
    this.#expectSeveralReplies(command.replyKind);
    this.#commandsInFlight.add(command);
    this.#missingReplies.set(command.replyKind, performance.now());
    await this.write(report);
  }

  async #runAll(): Promise<void> {
    this.#isRunning = true;
    while (this.#operations.length) {
      // The next operation is chosen after the wait, as an urgent one may be enqueued meanwhile.
      await this.#untilControllerReady();
      const runNext = this.#operations.shift()!;
      // `runNext` never rejects, as `enqueue` passes an operation's error on to its caller.
      await runNext();
    }
    this.#isRunning = false;
  }

  /** Waits until the controller can receive the next report. After each reply, it needs a short pause. */
  async #untilControllerReady(): Promise<void> {
    const pause = this.#nextReportAt - performance.now();
    if (pause > 0) await sleep(pause);
  }

  /**
   * Call before sending another report that gets this kind of reply. The next such reply can then belong to several
   * reports, so it no longer proves that a command was accepted.
   */
  #expectSeveralReplies(kind: string): void {
    for (const command of this.#commandsInFlight)
      if (command.replyKind === kind) command.isReplyIdentifiable = false;
  }

  /** Sends a report. Resolves to the next reply of this kind, or to undefined if none comes in time. */
  #sendAndWait(report: Report, replyKind: string): Promise<Reply | undefined> {
    this.#expectSeveralReplies(replyKind);
    return new Promise((resolve) => {
      const endWait = (reply?: Reply): void => {
        clearTimeout(timer);
        this.#awaitedReply = undefined;
        resolve(reply);
      };
      const timer = setTimeout(() => endWait(), this.#timeout);
      // `receive` passes the reply to `endWait`.
      this.#awaitedReply = { kind: replyKind, resolve: endWait };
      // If writing fails, no reply comes, and the timer ends the wait.
      this.write(report).catch((error) => this.#warnOnce('writeData Error', error));
    });
  }

  /** Logs a warning, but only the first one until the controller replies again. */
  #warnOnce(...message: unknown[]): void {
    if (!this.#hasWarned) log.warn(...message);
    this.#hasWarned = true;
  }

  /** Adapts the timeout to the time that a reply has taken. The next reply may take twice as long. */
  #noteReplyTime(sentAt: number): void {
    noteControllerReply();
    this.#hasWarned = false;
    const replyTime = performance.now() - sentAt;
    this.#timeout = Math.min(Math.max(2 * replyTime, MIN_TIMEOUT), MAX_TIMEOUT);
  }
}
