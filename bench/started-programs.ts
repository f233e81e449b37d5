import childProcess from 'node:child_process';
import { EventEmitter } from 'node:events';
import { writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { system } from './desktop/system.ts';

const { spawn } = childProcess;

/** Replaces the PowerShell command that lists removable drives. */
async function listDrives(program: string): Promise<{ stdout: string }> {
  if (program !== 'powershell') throw new Error(`${program} has no stand-in`);
  return { stdout: process.env.VELKORA_BENCH_DRIVES ?? '' };
}

/**
 * Starts a program. A file from the user data folder is a downloaded installer: it isn't run, and only its command line
 * is written to `installer.txt`.
 */
function startProgram(program: string, args: string[], options: object): unknown {
  if (!program.startsWith(system.userData)) return spawn(program, args, options);
  writeFileSync(join(system.userData, 'installer.txt'), [program, ...args].join('\n'));
  return Object.assign(new EventEmitter(), { pid: process.pid, unref: () => undefined });
}

/** Replaces the Windows programs that the program starts, on all systems. */
export function replaceStartedPrograms(): void {
  const execFile = Object.assign(() => undefined, { [promisify.custom]: listDrives });
  Object.assign(childProcess, { execFile, spawn: startProgram });
  syncBuiltinESMExports();
}
