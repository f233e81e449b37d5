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
  /** A firmware update through the native library ends with this status. */
  updateStatus?: number;
}

export class Faults {
  readonly delayMs: number;
  readonly failOpen: boolean;
  readonly updateStatus: number | undefined;
  readonly #copies: number;
  readonly #lostShare: number;
  #toLose: number;
  #toObey: number;
  #toRefuse: number;

  constructor(request: FaultRequest = {}) {
    const { dropReplies = 0, delayMs = 0, failOpen = false, duplicateReplies, busyReplies = 0 } = request;
    this.delayMs = delayMs;
    this.failOpen = failOpen;
    this.updateStatus = request.updateStatus;
    this.#copies = duplicateReplies ? 2 : 1;
    this.#lostShare = dropReplies < 1 ? dropReplies : 0;
    this.#toLose = dropReplies - this.#lostShare;
    this.#toObey = request.busyAfter ?? 0;
    this.#toRefuse = busyReplies;
  }

  /** How many times the next reply is sent. */
  copies(): number {
    this.#toLose += this.#lostShare;
    if (this.#toLose < 1) return this.#copies;
    this.#toLose -= 1;
    return 0;
  }

  isBusy(): boolean {
    if (this.#toObey > 0) {
      this.#toObey -= 1;
      return false;
    }
    return this.#toRefuse > 0 && this.#toRefuse-- > 0;
  }
}
