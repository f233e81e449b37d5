import { EventEmitter } from 'node:events';
import type { PageLink } from './page-link.ts';
import type { ToPage } from './page/messages.ts';

/** The one document that is open. What the system shows to the user goes there too. */
class LivePage extends EventEmitter<{ connected: [] }> {
  #link: PageLink | undefined;

  /** It takes the place of the one before, be it a reload or another browser. */
  connect(link: PageLink): void {
    void this.leave('The program is open in another window.');
    this.#link = link;
    void link.ended.then(() => {
      if (this.#link === link) this.#link = undefined;
    });
    this.emit('connected');
  }

  post<Name extends keyof ToPage>(name: Name, ...details: ToPage[Name]): void {
    if (this.#link) this.#link.post(name, ...details);
    // What cannot be sent is a fault even when nobody listens.
    else structuredClone(details);
  }

  async leave(reason: string): Promise<void> {
    await this.#link?.leave(reason);
  }

  cut(): void {
    this.#link?.cut();
  }
}

export const livePage = new LivePage();
