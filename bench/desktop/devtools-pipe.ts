import { spawn, type ChildProcess } from 'node:child_process';
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';

type Result = Record<string, unknown>;

interface Message {
  id?: number;
  method?: string;
  params?: Result;
  result?: Result;
  error?: { message: string };
}

/**
 * A browser that is driven over two pipes, so that no port stands open. It ends when they do.
 * Emits the protocol's events under their names, and "exit".
 */
export class DevToolsPipe extends EventEmitter {
  readonly #browser: ChildProcess;
  readonly #calls = new Map<number, { resolve(result: Result): void; reject(error: Error): void }>();
  #lastId = 0;
  #rest = '';
  #hasEnded = false;

  constructor(program: string, flags: string[]) {
    super();
    this.#browser = spawn(program, ['--remote-debugging-pipe', ...flags], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    });
    const [, , , input, output] = this.#browser.stdio as unknown as [null, null, null, Writable, Readable];
    input.on('error', () => undefined);
    output.setEncoding('utf8').on('data', (text: string) => this.#read(text));
    this.#browser.on('error', () => this.#end()).on('exit', () => this.#end());
    process.on('exit', () => this.kill());
  }

  call<Answer = Result>(method: string, params: Result = {}, sessionId?: string): Promise<Answer> {
    if (this.#hasEnded) return Promise.reject(new Error('The browser has ended'));
    const id = ++this.#lastId;
    const input = this.#browser.stdio[3] as Writable;
    input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return new Promise((resolve, reject) => {
      this.#calls.set(id, { resolve: (result) => resolve(result as Answer), reject });
    });
  }

  kill(): void {
    this.#browser.kill('SIGKILL');
  }

  #read(text: string): void {
    const messages = (this.#rest + text).split('\0');
    this.#rest = messages.pop() ?? '';
    for (const message of messages) this.#receive(JSON.parse(message) as Message);
  }

  #receive({ id, method, params = {}, result = {}, error }: Message): void {
    if (method) this.emit(method, params);
    const call = this.#calls.get(id ?? 0);
    this.#calls.delete(id ?? 0);
    if (error) call?.reject(new Error(error.message));
    else call?.resolve(result);
  }

  #end(): void {
    this.#hasEnded = true;
    for (const { reject } of this.#calls.values()) reject(new Error('The browser has ended'));
    this.#calls.clear();
    this.emit('exit');
  }
}
