import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { benchFolder } from '../project.ts';
import { endWithStarter } from './run.ts';

export interface BenchProgram {
  /** The address of the window's page. */
  page: string;
  /** Asks the bench's control port for something, or to do something when there is a body. */
  control<Answer>(path: string, body?: object, method?: 'DELETE'): Promise<Answer>;
  /** Settles with the exit code when the process has ended. */
  ended: Promise<number | null>;
  /** Ends it as closing the window does. */
  stop(): Promise<number | null>;
  /** Ends it without a chance to save. */
  kill(): Promise<number | null>;
  /** The same, but its controllers go on: the next one with its data has them. */
  killAlone(): Promise<number | null>;
}

interface Launch {
  userData: string;
  args?: string[];
  /** For Node itself. */
  nodeArgs?: string[];
  /** Gets every line that the program prints. */
  onLine?(line: string): void;
}

const controlAt =
  (address: string): BenchProgram['control'] =>
  async <Answer>(path: string, body?: object, method?: 'DELETE') => {
    const response = await fetch(address + path, {
      method: method ?? (body ? 'POST' : 'GET'),
      body: body && JSON.stringify(body),
    });
    const answer: unknown = await response.json();
    if (!response.ok) throw new Error(`${path}: ${JSON.stringify(answer)}`);
    return answer as Answer;
  };

/** `npm run windows` sets it, so that the program runs as on its players' PCs. */
export const isOnWindows = process.env.VELKORA_ON_WINDOWS !== undefined;

const startHere = (args: string[]) =>
  spawn(process.execPath, [...endWithStarter, ...args], { stdio: ['ignore', 'pipe', 'pipe'] });

/** Starts the built program on the bench. Undefined when it ended by itself before it was ready. */
export async function launchBench(launch: Launch): Promise<BenchProgram | undefined> {
  const { userData, args = [], nodeArgs = [], onLine = () => {} } = launch;
  const command = [...nodeArgs, join(benchFolder, 'main.js'), '--headless', '--user-data', userData, ...args];
  const child = isOnWindows
    ? await (await import('./wine.ts')).startOnWindows([...command, '--native'])
    : startHere(command);
  // Wine goes on after the program, with its output open.
  const ended = once(child, isOnWindows ? 'exit' : 'close').then(([code]) => code as number | null);
  createInterface(child.stderr).on('line', onLine);
  const ready = new Promise<{ page: string; control: string }>((resolve) =>
    createInterface(child.stdout).on('line', (line) => {
      if (line.startsWith('{"page"')) resolve(JSON.parse(line));
      else onLine(line);
    }),
  );
  const addresses = await Promise.race([ready, ended.then(() => undefined)]);
  if (!addresses) return undefined;
  const control = controlAt(addresses.control);
  return {
    page: addresses.page,
    control,
    ended,
    // By no signal, as Windows has none. The program may end before it answers.
    stop() {
      control('/desktop/window', { state: 'closed' }).catch(() => undefined);
      return ended;
    },
    kill() {
      child.kill('SIGKILL');
      return ended;
    },
    killAlone() {
      control('/program', undefined, 'DELETE').catch(() => undefined);
      return ended;
    },
  };
}
