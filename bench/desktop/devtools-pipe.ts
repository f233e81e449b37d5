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

/** A browser that is controlled through two pipes, so that no port has to be open. It ends when the pipes close. */
export class DevToolsPipe extends EventEmitter {
  readonly #browser: ChildProcess;
  readonly #pendingCalls = new Map<number, { resolve(result: Result): void; reject(error: Error): void }>();
  #lastId = 0;
  /** The beginning of a message whose end has not arrived yet. */
  #incomplete = '';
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

  call<CallResult = Result>(method: string, params: Result = {}, sessionId?: string): Promise<CallResult> {
    if (this.#hasEnded) return Promise.reject(new Error('The browser has ended'));
    const id = ++this.#lastId;
    const input = this.#browser.stdio[3] as Writable;
    input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return new Promise((resolve, reject) => {
      this.#pendingCalls.set(id, { resolve: (result) => resolve(result as CallResult), reject });
    });
  }

  kill(): void {
    this.#browser.kill('SIGKILL');
  }

  #read(text: string): void {
    const messages = (this.#incomplete + text).split('\0');
    this.#incomplete = messages.pop() ?? '';
    for (const message of messages) this.#receive(JSON.parse(message) as Message);
  }

  #receive({ id, method, params = {}, result = {}, error }: Message): void {
    if (method) this.emit(method, params);
    const pendingCall = this.#pendingCalls.get(id ?? 0);
    this.#pendingCalls.delete(id ?? 0);
    if (error) pendingCall?.reject(new Error(error.message));
    else pendingCall?.resolve(result);
  }

  #end(): void {
    this.#hasEnded = true;
    for (const { reject } of this.#pendingCalls.values()) reject(new Error('The browser has ended'));
    this.#pendingCalls.clear();
    this.emit('exit');
  }
}
