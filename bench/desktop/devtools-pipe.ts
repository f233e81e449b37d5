import { spawn, type ChildProcess } from 'node:child_process';
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';

type PlainObject = Record<string, unknown>;

/** The answer to the call with this `id`, or the event `method`. */
interface Message {
  id?: number;
  result?: PlainObject;
  error?: { message: string };
  method?: string;
  params?: PlainObject;
}

/** Controls a browser through pipes, so that no port is open. Emits the browser's events, and "exit" at its end. */
export class DevToolsPipe extends EventEmitter {
  readonly #browser: ChildProcess;
  /** The calls that the browser hasn't answered yet, by their ids. */
  readonly #pendingCalls = new Map<
    number,
    { resolve(result: PlainObject): void; reject(error: Error): void }
  >();
  #lastId = 0;
  /** The beginning of a message whose end has not arrived yet. */
  #incomplete = '';
  #hasEnded = false;

  constructor(program: string, flags: string[]) {
    super();
    // The browser reads from its fourth stream, and writes to its fifth one.
    this.#browser = spawn(program, ['--remote-debugging-pipe', ...flags], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    });
    const [, , , input, output] = this.#browser.stdio as unknown as [null, null, null, Writable, Readable];
    // Writing fails if the browser has just ended. `#end` handles that.
    input.on('error', () => undefined);
    output.setEncoding('utf8').on('data', (text: string) => this.#read(text));
    this.#browser.on('error', () => this.#end()).on('exit', () => this.#end());
    process.on('exit', () => this.kill());
  }

  /** Calls a method of the browser, or of the page with this session. */
  call<CallResult = PlainObject>(
    method: string,
    params: PlainObject = {},
    sessionId?: string,
  ): Promise<CallResult> {
    if (this.#hasEnded) return Promise.reject(new Error('The browser has ended'));
    this.#lastId += 1;
    const id = this.#lastId;
    const input = this.#browser.stdio[3] as Writable;
    input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return new Promise((resolve, reject) => {
      this.#pendingCalls.set(id, { resolve: (result) => resolve(result as CallResult), reject });
    });
  }

  kill(): void {
    this.#browser.kill('SIGKILL');
  }

  /** Handles all complete messages in a text from the browser. A zero character ends each message. */
  #read(text: string): void {
    const messages = (this.#incomplete + text).split('\0');
    this.#incomplete = messages.pop() ?? '';
    for (const message of messages) this.#receive(JSON.parse(message) as Message);
  }

  /** Emits an event, or settles the promise of the call that a message answers. */
  #receive({ id, method, params = {}, result = {}, error }: Message): void {
    // Events have a method, and answers the id of their call.
    if (method !== undefined) this.emit(method, params);
    if (id === undefined) return;
    const pendingCall = this.#pendingCalls.get(id);
    this.#pendingCalls.delete(id);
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
