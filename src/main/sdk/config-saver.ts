import type { Commands } from '../drivers/commands.ts';

/** After the last change, in milliseconds. */
const SAVE_DELAY = 500;

/**
 * The models of controllers with changes that are not saved yet, by path. A reconnected controller can have another
 * path, so it's recognized by its model.
 */
const unsaved = new Map<string, string>();

/** Makes one controller save its changed settings, which it would otherwise forget when it restarts. */
export class ConfigSaver {
  #timer: NodeJS.Timeout | undefined;
  #saving: Promise<void> | undefined;

  constructor(
    private readonly path: string,
    private readonly model: string,
    private readonly commands: Commands,
    /** Resolves to true once the controller has accepted the command. */
    private readonly save: () => Promise<boolean>,
  ) {}

  /** Call after a connection: the controller may have been unplugged before it saved its changes. */
  saveUnsaved(): void {
    if ([...unsaved.values()].includes(this.model)) this.scheduleSave();
  }

  scheduleSave(): void {
    clearTimeout(this.#timer);
    unsaved.set(this.path, this.model);
    this.#timer = setTimeout(() => void this.saveNow(), SAVE_DELAY);
  }

  /** Carries out a scheduled save at once. Resolves when no save is pending any more. */
  async saveNow(): Promise<void> {
    if (this.#timer) this.#saving = this.#sendSave();
    await this.#saving;
  }

  async #sendSave(): Promise<void> {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const isSaved = await this.commands.send('keep', this.save);
    if (isSaved && !this.#timer) unsaved.delete(this.path);
  }
}
