import { formatByteToStr } from '#common/bytes.ts';
import { sleep } from '#common/times.ts';
import type { Answer, Wish } from '../../drivers/commands.ts';
import { noteAnswer } from '../../support/before-quit.ts';
import { log } from '../../support/log.ts';
import type { Report } from './commands.ts';
import { answerTo, isBusy, kindOf } from './replies.ts';

/** How long an answer is waited for, at least and at most. All times are in milliseconds. */
const PATIENCE = 200;
const MOST_PATIENCE = 2000;
/** After an answer, the controller is left alone for so long. */
const PAUSE = 4;
/** An answer that has not come by then never will. */
const LOST_AFTER = 3000;
/** How often something is asked for in vain before it is given up, and how long the controller then has a rest. */
export const MOST_TRIES = 11;
const REST = 1000;
/** So often it is looked whether a controller does what it was told. */
const LOOK = 20;

type Reply = Uint8Array;

/** A command that may still be answered, while others have the line. */
interface Told {
  readonly kind: string;
  isTaken?: boolean;
  /** Nothing else was sent that could be answered alike. */
  isAlone: boolean;
}

/**
 * The way to one controller. Only one report is ever waited for, and commands go between. Most answers don't say which
 * report they belong to, so whoever sends one again has to know whether they could be mistaken.
 */
export class ReportLine {
  isClosed = false;
  readonly #waiting: (() => Promise<void>)[] = [];
  #isTaken = false;
  #awaited?: { kind: string; answer(reply?: Reply): void };
  /** When reports without an answer were sent, by the kind of answer that may still come. */
  readonly #unanswered = new Map<string, number>();
  readonly #told = new Set<Told>();
  #patience = PATIENCE;
  #freeAt = 0;
  #isSilent = false;

  constructor(private readonly write: (report: Report) => Promise<unknown>) {}

  /** Runs when everything before it has ended, and has the line to itself. What is urgent goes first. */
  turn<Result>(operation: () => Promise<Result>, isUrgent = false): Promise<Result> {
    return new Promise((resolve, reject) => {
      const run = (): Promise<void> => operation().then(resolve, reject);
      if (isUrgent) this.#waiting.unshift(run);
      else this.#waiting.push(run);
      if (!this.#isTaken) void this.#runAll();
    });
  }

  /** For a turn: sends it once, if it is still wished then. Without an answer when none comes in time. */
  async ask(report: Report, isWished = (): boolean => true): Promise<Reply | undefined> {
    await this.#rest();
    if (this.isClosed || !isWished()) return undefined;
    const kind = answerTo(report);
    const sentAt = performance.now();
    const reply = await this.#send(report, kind);
    this.#awaited = undefined;
    this.#freeAt = performance.now() + PAUSE;
    if (reply) this.#learnPatience(sentAt);
    else {
      this.#unanswered.set(kind, sentAt);
      this.#complain('[No answer]', formatByteToStr(report));
    }
    return reply;
  }

  /**
   * Sends what a controller may obey without a word, so others have the line meanwhile, unless nothing else may be
   * refused in its place. Whether it was taken tells the answer, or the controller shows it from then on.
   */
  async tell(report: Report, wish: Wish, isShown: () => Answer, hasLineToItself = false): Promise<Answer> {
    const kind = answerTo(report);
    const told: Told = { kind, isAlone: false };
    let wasShown: Answer;
    const decision = async (): Promise<void> => {
      const end = performance.now() + this.#patience;
      while (wish.isHeld && told.isTaken === undefined && performance.now() < end) {
        await Promise.race([sleep(LOOK), wish.replaced]);
        if (!wasShown && isShown()) told.isTaken = true;
      }
    };
    try {
      await this.turn(async () => {
        // What was told before may still be refused, too.
        while (hasLineToItself && this.#told.size) await sleep(LOOK);
        if (this.isClosed || !wish.isHeld) return;
        wasShown = isShown();
        told.isAlone = this.isClear(report);
        this.#share(kind);
        this.#told.add(told);
        this.#unanswered.set(kind, performance.now());
        await this.write(report);
        if (hasLineToItself) await decision();
      }, true);
      if (!hasLineToItself) await decision();
    } finally {
      this.#told.delete(told);
    }
    return wish.isHeld && (told.isTaken ?? isShown());
  }

  /** For a turn, and for what may arrive twice. Without an answer when the controller is given up. */
  async askOften(report: Report): Promise<Reply | undefined> {
    let reply: Reply | undefined;
    for (let tries = 0; !reply && tries < MOST_TRIES; tries++) reply = await this.ask(report);
    return reply;
  }

  /** Takes turns until one has a result. None has once the line is closed. */
  async untilAnswered<Result>(
    operation: () => Promise<Result | undefined>,
    isUrgent: boolean,
  ): Promise<Result | undefined> {
    for (; !this.isClosed; await sleep(REST)) {
      const result = await this.turn(operation, isUrgent);
      if (result !== undefined) return result;
    }
    return undefined;
  }

  /** Whether an answer to this report can't be a late one to another. */
  isClear(report: Report): boolean {
    const sentAt = this.#unanswered.get(answerTo(report)) ?? -Infinity;
    return performance.now() - sentAt > LOST_AFTER;
  }

  receive(reply: Reply): void {
    if (isBusy(reply)) return this.#hearRefusal();
    const kind = kindOf(reply);
    const sentAt = this.#unanswered.get(kind);
    if (this.#awaited?.kind === kind) return this.#awaited.answer(reply);
    if (sentAt === undefined) return;
    this.#learnPatience(sentAt);
    const told = [...this.#told].find((one) => one.kind === kind && one.isAlone);
    if (!told) return;
    told.isTaken ??= true;
    this.#unanswered.delete(kind);
    this.#freeAt = performance.now() + PAUSE;
  }

  /** Nothing was taken, so that is no answer for who waits. It may be for any of the commands. */
  #hearRefusal(): void {
    noteAnswer();
    const [only, ...others] = this.#told;
    if (only?.isAlone && !others.length && !this.#awaited) this.#unanswered.delete(only.kind);
    for (const told of this.#told) told.isTaken ??= false;
  }

  /** Nothing is sent any more. */
  close(): void {
    this.isClosed = true;
    this.#awaited?.answer();
  }

  async #runAll(): Promise<void> {
    this.#isTaken = true;
    while (this.#waiting.length) {
      // Something urgent may come meanwhile.
      await this.#rest();
      await this.#waiting.shift()!();
    }
    this.#isTaken = false;
  }

  async #rest(): Promise<void> {
    const pause = this.#freeAt - performance.now();
    if (pause > 0) await sleep(pause);
  }

  /** From now on, such an answer can belong to something else. */
  #share(kind: string): void {
    for (const told of this.#told) if (told.kind === kind) told.isAlone = false;
  }

  #send(report: Report, kind: string): Promise<Reply | undefined> {
    this.#share(kind);
    return new Promise((resolve) => {
      const answer = (reply?: Reply): void => {
        clearTimeout(timer);
        resolve(reply);
      };
      const timer = setTimeout(answer, this.#patience);
      this.#awaited = { kind, answer };
      this.write(report).catch((error) => this.#complain('writeData Error', error));
    });
  }

  /** Once, until the controller answers again. */
  #complain(...complaint: unknown[]): void {
    if (!this.#isSilent) log.warn(...complaint);
    this.#isSilent = true;
  }

  /** An answer has come to what was sent then. */
  #learnPatience(sentAt: number): void {
    noteAnswer();
    this.#isSilent = false;
    const time = performance.now() - sentAt;
    this.#patience = Math.min(Math.max(2 * time, PATIENCE), MOST_PATIENCE);
  }
}
