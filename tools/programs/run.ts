import { spawn, type SpawnOptions } from 'node:child_process';
import { inProject, root } from '../project.ts';

/**
 * Arguments for Node and Electron: the program then ends when the process that asked for it has ended or was killed.
 */
export const endWithStarter = ['-r', inProject('tools/programs/end-with-starter.cjs')];

/** The exit code of a process, and all that it printed. */
export interface ProcessResult {
  code: number;
  output: string;
}

/** Runs a program to its end, and returns what it printed. */
export function capture(command: string, args: string[], options: SpawnOptions = {}): Promise<ProcessResult> {
  return new Promise((resolve) => {
    const child = spawn(command, args, { cwd: root, ...options, stdio: ['ignore', 'pipe', 'pipe'] });
    let output = '';
    const keep = (text: Buffer): void => void (output += text);
    child.stdout?.on('data', keep);
    child.stderr?.on('data', keep);
    child.on('error', (error) => resolve({ code: 1, output: error.message }));
    child.on('close', (code) => resolve({ code: code ?? 1, output }));
  });
}

const signals = ['SIGINT', 'SIGTERM', 'SIGHUP'] as const;
/** Several signals within this time come from the same Ctrl+C. In milliseconds. */
const SAME_SIGNAL = 500;

/**
 * Runs Node or Electron in the terminal of this process, and returns the exit code. One Ctrl+C can arrive several
 * times, from the terminal and from npm, and the second signal may end a program before it has saved. So the program
 * gets its own process group, and this process passes on one signal for each Ctrl+C. On Windows, the system signals all
 * processes of a console.
 */
export function runInForeground(program: string, args: string[]): Promise<number> {
  return new Promise((resolve, reject) => {
    const passesSignals = process.platform !== 'win32';
    const child = spawn(program, [...endWithStarter, ...args], {
      cwd: root,
      stdio: 'inherit',
      detached: passesSignals,
    });
    let lastSignalAt = -Infinity;
    const passSignalOn = (): void => {
      if (passesSignals && performance.now() - lastSignalAt > SAME_SIGNAL) child.kill('SIGTERM');
      lastSignalAt = performance.now();
    };
    for (const signal of signals) process.on(signal, passSignalOn);
    child.on('error', reject);
    child.on('close', (code) => resolve(code ?? 1));
  });
}
