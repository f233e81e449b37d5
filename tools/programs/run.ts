import { spawn, type SpawnOptions } from 'node:child_process';
import { inProject, root } from '../project.ts';

/** For Node and Electron: the program ends when whoever asked for it has gone, however that came about. */
export const endWithStarter = ['-r', inProject('tools/programs/end-with-starter.cjs')];

export interface Ended {
  code: number;
  output: string;
}

/** Runs a program to its end and keeps what it prints. */
export function capture(command: string, args: string[], options: SpawnOptions = {}): Promise<Ended> {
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
const sameWishMs = 500;

/**
 * Runs Node or Electron in this process's place, and returns the exit code. One Ctrl+C can arrive several times,
 * from the terminal and from npm, and a program may take the second one as an order to drop everything. So it gets
 * a group of its own, where only this process reaches it. Windows tells every process of a console by itself.
 */
export function handOver(program: string, args: string[]): Promise<number> {
  return new Promise((resolve, reject) => {
    const isPassedOn = process.platform !== 'win32';
    const child = spawn(program, [...endWithStarter, ...args], {
      cwd: root,
      stdio: 'inherit',
      detached: isPassedOn,
    });
    let lastWish = -Infinity;
    const passOn = (): void => {
      if (isPassedOn && performance.now() - lastWish > sameWishMs) child.kill('SIGTERM');
      lastWish = performance.now();
    };
    for (const signal of signals) process.on(signal, passOn);
    child.on('error', reject);
    child.on('close', (code) => resolve(code ?? 1));
  });
}
