import { spawn, type ChildProcess, type SpawnOptions } from 'node:child_process';
import { inProject, root } from '../project.ts';

/** With these flags, Node and Electron end by themselves when their parent process has ended. */
export const endWithParentFlags = ['-r', inProject('tools/programs/end-with-parent.cjs')];

/** Returns a function that returns all that a process has printed so far, errors included. */
export function collectOutput({ stdout, stderr }: ChildProcess): () => string {
  let output = '';
  for (const stream of [stdout, stderr])
    // The encoding joins letters whose bytes arrive separately.
    stream?.setEncoding('utf8').on('data', (text: string) => (output += text));
  return () => output;
}

export interface ProcessResult {
  code: number;
  output: string;
}

/** Runs a command to its end. Doesn't throw: if the command fails or can't be started, `code` isn't 0. */
export function runCommand(
  command: string,
  args: string[],
  options: SpawnOptions = {},
): Promise<ProcessResult> {
  return new Promise((resolve) => {
    const child = spawn(command, args, { cwd: root, ...options, stdio: ['ignore', 'pipe', 'pipe'] });
    const readOutput = collectOutput(child);
    child.on('error', (error) => resolve({ code: 1, output: error.message }));
    // There is no code if a signal has ended the process.
    child.on('close', (code) => resolve({ code: code ?? 1, output: readOutput() }));
  });
}

const endSignals = ['SIGINT', 'SIGTERM', 'SIGHUP'] as const;
/** Signals that follow each other within this time, in ms, come from the same Ctrl+C. */
const SIGNAL_REPEAT_TIME = 500;

/**
 * Runs Node or Electron in the terminal of this process, and returns the exit code.
 *
 * The first signal makes the program save and end, and a second one ends it at once. But a single Ctrl+C can send
 * several. So the program gets a process group of its own, which Ctrl+C doesn't reach, and this process passes on one
 * signal for each Ctrl+C. On Windows, the system signals all processes itself.
 */
export function runInForeground(program: string, args: string[]): Promise<number> {
  return new Promise((resolve, reject) => {
    const isWindows = process.platform === 'win32';
    const hasOwnProcessGroup = !isWindows;
    const child = spawn(program, [...endWithParentFlags, ...args], {
      cwd: root,
      stdio: 'inherit',
      detached: hasOwnProcessGroup,
    });
    let lastSignalAt = -Infinity;
    const passSignalOn = (): void => {
      const isRepeated = performance.now() - lastSignalAt <= SIGNAL_REPEAT_TIME;
      lastSignalAt = performance.now();
      if (hasOwnProcessGroup && !isRepeated) child.kill('SIGTERM');
    };
    // Windows needs these listeners, too: without them, a signal would end this process before the program has ended.
    for (const signal of endSignals) process.on(signal, passSignalOn);
    child.on('error', reject);
    child.on('close', (code) => resolve(code ?? 1));
  });
}
