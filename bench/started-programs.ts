import childProcess from 'node:child_process';
import { EventEmitter } from 'node:events';
import { writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { system } from './desktop/system.ts';

const { spawn } = childProcess;

/** Replaces `execFile`. The program asks PowerShell for its drives, which `firmware/drives.ts` keeps in a variable. */
async function listDrives(program: string): Promise<{ stdout: string }> {
  if (program !== 'powershell') throw new Error(`${program} has no stand-in`);
  return { stdout: process.env.VELKORA_BENCH_DRIVES ?? '' };
}

/** Replaces `spawn`. The downloaded installer, which is in the user data folder, is only noted in a file. */
function startProgram(program: string, args: string[], options: object): unknown {
  if (!program.startsWith(system.userData)) return spawn(program, args, options);
  writeFileSync(join(system.userData, 'installer.txt'), [program, ...args].join('\n'));
  // The `pid` tells the updater that the installer has started.
  return Object.assign(new EventEmitter(), { pid: process.pid, unref: () => undefined });
}

/** Replaces the functions with which the program starts other programs. Call this before the program is imported. */
export function simulateStartedPrograms(): void {
  // The program only uses the version of `execFile` that `promisify` returns.
  const execFile = Object.assign(() => undefined, { [promisify.custom]: listDrives });
  Object.assign(childProcess, { execFile, spawn: startProgram });
  // Makes named imports of `execFile` and `spawn` get the replacements, too.
  syncBuiltinESMExports();
}
