import type { Commands } from '../drivers/commands.ts';

/** How long the controller's settings must stay the same before they are saved, in milliseconds. */
const SAVE_DELAY = 500;

/** Controllers with unsaved changes. Their model identifies them after a reconnection, as the path can change. */
const unsavedModelsByPath = new Map<string, string>();

/** Makes one controller save its changed settings, which it would otherwise forget when it restarts. */
export class ConfigSaver {
  #timer: NodeJS.Timeout | undefined;
  #saving: Promise<void> | undefined;

  constructor(
    private readonly path: string,
    private readonly model: string,
    private readonly commands: Commands,
    /** Sends the command to save. Resolves to true if the controller has accepted it. */
    private readonly save: () => Promise<boolean>,
  ) {}

  /** Call when the controller is connected. Schedules a save if it may have been unplugged with unsaved changes. */
  saveUnsaved(): void {
    if ([...unsavedModelsByPath.values()].includes(this.model)) this.scheduleSave();
  }

  /** Call after each change. The controller saves its settings once no further change has followed for a moment. */
  scheduleSave(): void {
    clearTimeout(this.#timer);
    unsavedModelsByPath.set(this.path, this.model);
    this.#timer = setTimeout(() => void this.saveNow(), SAVE_DELAY);
  }

  /** Carries out a scheduled save at once. Resolves when no save is pending any more. */
  async saveNow(): Promise<void> {
    if (this.#timer) this.#saving = this.#sendSave();
    await this.#saving;
  }

  /** Sends the command to save. If that fails, or the settings change again meanwhile, they still count as unsaved. */
  async #sendSave(): Promise<void> {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const isSaved = await this.commands.send('save', this.save);
    const hasChangedAgain = this.#timer !== undefined;
    if (isSaved && !hasChangedAgain) unsavedModelsByPath.delete(this.path);
  }
}
