import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { benchFolder } from '../project.ts';
import { endWithParentFlags } from './run.ts';

export interface BenchProgram {
  /** The address at which a browser shows the window's page. */
  page: string;
  /** Sends a request to the bench's control port: GET without a body, POST with one, or `method`. */
  control<Answer>(path: string, body?: object, method?: 'DELETE'): Promise<Answer>;
  /** The exit code, once the process has ended. Null if a signal has ended it. */
  ended: Promise<number | null>;
  /** Closes the window, so that the program saves its work and ends. */
  stop(): Promise<number | null>;
  kill(): Promise<number | null>;
  /** Kills the program, but keeps its simulated controllers for the next program with the same `userData`. */
  killButKeepControllers(): Promise<number | null>;
}

interface LaunchOptions {
  /** The folder where the program keeps its data, such as `state.json`. */
  userData: string;
  args?: string[];
  nodeArgs?: string[];
  /** Called with every line that the program prints, except for that with its addresses. */
  onLine?(line: string): void;
}

/** Returns a function that sends requests to the bench's control port at this address, and returns the answers. */
const controlAt =
  (address: string): BenchProgram['control'] =>
  async <Answer>(path: string, body?: object, method: string = body ? 'POST' : 'GET') => {
    const response = await fetch(address + path, { method, body: body && JSON.stringify(body) });
    const answer: unknown = await response.json();
    if (!response.ok) throw new Error(`${path}: ${JSON.stringify(answer)}`);
    return answer as Answer;
  };

/** True in `npm run windows`: this process then starts programs as Windows processes in Wine. */
export const startsInWine = process.env.VELKORA_ON_WINDOWS !== undefined;

async function startNode(args: string[]) {
  if (startsInWine) {
    // This module is only imported when it's needed, as it examines the machine as soon as it's loaded.
    const { startInWine } = await import('./wine.ts');
    // With `--native`, the bench doesn't replace the program's packages for hardware: Wine can load these.
    return startInWine([...args, '--native']);
  }
  return spawn(process.execPath, [...endWithParentFlags, ...args], { stdio: ['ignore', 'pipe', 'pipe'] });
}

interface Addresses {
  page: string;
  control: string;
}

/** Starts the built program on the bench. Throws if the same `userData` is already in use: the program then ends. */
export async function launchBench(options: LaunchOptions): Promise<BenchProgram> {
  const { userData, args = [], nodeArgs = [], onLine = () => {} } = options;
  const benchArgs = ['--headless', '--user-data', userData, ...args];
  const child = await startNode([...nodeArgs, join(benchFolder, 'main.js'), ...benchArgs]);
  // Wine keeps the output open after the program has ended, so `close` would come too late there.
  const ended = once(child, startsInWine ? 'exit' : 'close').then(([code]) => code as number | null);
  createInterface(child.stderr).on('line', onLine);
  const ready = new Promise<Addresses>((resolve) =>
    createInterface(child.stdout).on('line', (line) => {
      if (line.startsWith('{"page"')) resolve(JSON.parse(line));
      else onLine(line);
    }),
  );
  const addresses = await Promise.race([ready, ended.then(() => undefined)]);
  if (!addresses) throw new Error('The program ended by itself');

  const control = controlAt(addresses.control);
  const endBy = (...request: Parameters<typeof control>): Promise<number | null> => {
    // The program may end before it answers, so a failed request doesn't matter.
    control(...request).catch(() => undefined);
    return ended;
  };
  return {
    page: addresses.page,
    control,
    ended,
    // Sends a request instead of a signal, as Windows has no signals.
    stop: () => endBy('/desktop/window', { state: 'closed' }),
    kill() {
      child.kill('SIGKILL');
      return ended;
    },
    killButKeepControllers: () => endBy('/program', undefined, 'DELETE'),
  };
}
