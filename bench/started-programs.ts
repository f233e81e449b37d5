import childProcess from 'node:child_process';
import { EventEmitter } from 'node:events';
import { writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { system } from './desktop/system.ts';

const { spawn } = childProcess;

/** The system's command that lists removable drives. */
async function listDrives(program: string): Promise<{ stdout: string }> {
  if (program !== 'powershell') throw new Error(`${program} has no stand-in`);
  return { stdout: process.env.VELKORA_BENCH_DRIVES ?? '' };
}

/** What the program has downloaded is its installer, which does nothing but keep what it is told. */
function start(program: string, args: string[], options: object): unknown {
  if (!program.startsWith(system.userData)) return spawn(program, args, options);
  writeFileSync(join(system.userData, 'installer.txt'), [program, ...args].join('\n'));
  return Object.assign(new EventEmitter(), { pid: process.pid, unref: () => undefined });
}

/** Stands in for programs of Windows that the program starts, also where there are none. */
export function standInForPrograms(): void {
  const execFile = Object.assign(() => undefined, { [promisify.custom]: listDrives });
  Object.assign(childProcess, { execFile, spawn: start });
  syncBuiltinESMExports();
}
