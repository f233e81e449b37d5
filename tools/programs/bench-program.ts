import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { benchFolder } from '../project.ts';
import { endWithStarter } from './run.ts';

/** A running program on the bench. */
export interface BenchProgram {
  /** The address of the window's page. */
  page: string;
  /** Sends a request to the bench's control port: GET without a body, POST with one, or `method`. */
  control<Answer>(path: string, body?: object, method?: 'DELETE'): Promise<Answer>;
  /** Resolves to the exit code when the process has ended. */
  ended: Promise<number | null>;
  /** Ends the program by closing its window. */
  stop(): Promise<number | null>;
  /** Kills the process, so the program can't save anything more. */
  kill(): Promise<number | null>;
  /** Kills the program, but keeps its simulated controllers for the next program with the same `userData`. */
  killButKeepControllers(): Promise<number | null>;
}

interface Launch {
  /** The folder with the program's data. */
  userData: string;
  args?: string[];
  /** Arguments for Node itself. */
  nodeArgs?: string[];
  /** Called with every line that the program prints. */
  onLine?(line: string): void;
}

/** Returns the function that sends requests to the control port at this address. */
const controlPortAt =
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

/** True in `npm run windows`: programs then run as Windows processes in Wine. */
export const isInWine = process.env.VELKORA_ON_WINDOWS !== undefined;

const startNode = (args: string[]) =>
  spawn(process.execPath, [...endWithStarter, ...args], { stdio: ['ignore', 'pipe', 'pipe'] });

/** Starts the built program on the bench. Resolves to undefined if the program ends by itself before it is ready. */
export async function launchBench(launch: Launch): Promise<BenchProgram | undefined> {
  const { userData, args = [], nodeArgs = [], onLine = () => {} } = launch;
  const command = [...nodeArgs, join(benchFolder, 'main.js'), '--headless', '--user-data', userData, ...args];
  const child = isInWine
    ? await (await import('./wine.ts')).startOnWindows([...command, '--native'])
    : startNode(command);
  // Wine keeps the output open after the program has ended, so there `close` comes too late.
  const ended = once(child, isInWine ? 'exit' : 'close').then(([code]) => code as number | null);
  createInterface(child.stderr).on('line', onLine);
  const ready = new Promise<{ page: string; control: string }>((resolve) =>
    createInterface(child.stdout).on('line', (line) => {
      if (line.startsWith('{"page"')) resolve(JSON.parse(line));
      else onLine(line);
    }),
  );
  const addresses = await Promise.race([ready, ended.then(() => undefined)]);
  if (!addresses) return undefined;
  const control = controlPortAt(addresses.control);
  return {
    page: addresses.page,
    control,
    ended,
    // Not by a signal, as Windows has none. The program may end before it answers this request.
    stop() {
      control('/desktop/window', { state: 'closed' }).catch(() => undefined);
      return ended;
    },
    kill() {
      child.kill('SIGKILL');
      return ended;
    },
    killButKeepControllers() {
      control('/program', undefined, 'DELETE').catch(() => undefined);
      return ended;
    },
  };
}
