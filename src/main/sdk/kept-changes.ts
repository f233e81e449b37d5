import type { Commands } from '../drivers/commands.ts';

/** After the last change, in milliseconds. */
const SETTLING = 500;

/** Models by the paths where one has changed and not kept that yet. It can come back by another way. */
const unkept = new Map<string, string>();

/** Has one controller keep what was changed beyond its next start. */
export class KeptChanges {
  #timer: NodeJS.Timeout | undefined;
  #keeping: Promise<void> | undefined;

  constructor(
    private readonly path: string,
    private readonly model: string,
    private readonly commands: Commands,
    /** True once the controller has taken that. */
    private readonly keep: () => Promise<boolean>,
  ) {}

  /** It may have been pulled out before it kept them. */
  resume(): void {
    if ([...unkept.values()].includes(this.model)) this.keepLater();
  }

  keepLater(): void {
    clearTimeout(this.#timer);
    unkept.set(this.path, this.model);
    this.#timer = setTimeout(() => void this.end(), SETTLING);
  }

  /** Resolves when it has kept them all. */
  async end(): Promise<void> {
    if (this.#timer) this.#keeping = this.#keepNow();
    await this.#keeping;
  }

  async #keepNow(): Promise<void> {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const isKept = await this.commands.tell('keep', this.keep);
    if (isKept && !this.#timer) unkept.delete(this.path);
  }
}
