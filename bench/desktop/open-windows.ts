import { EventEmitter } from 'node:events';
import type { BrowserWindow } from './browser-window.ts';

/** Tells the application when its last window is gone, or when one refuses to close. */
class OpenWindows extends EventEmitter<{ 'all-closed': []; 'close-refused': [] }> {
  readonly #windows = new Set<BrowserWindow>();

  get all(): BrowserWindow[] {
    return [...this.#windows];
  }

  add(window: BrowserWindow): void {
    this.#windows.add(window);
  }

  remove(window: BrowserWindow): void {
    if (this.#windows.delete(window) && this.#windows.size === 0) this.emit('all-closed');
  }
}

export const openWindows = new OpenWindows();
