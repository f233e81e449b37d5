import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { log } from '../../support/log.ts';

const run = promisify(execFile);

const REMOVABLE = 2;
/** Newer systems lack the second, locked ones refuse the first. */
const commands: readonly [program: string, ...args: string[]][] = [
  [
    'powershell',
    '-command',
    `Get-WmiObject Win32_LogicalDisk | Where-Object { $_.DriveType -eq ${REMOVABLE} } | Select-Object -ExpandProperty DeviceID`,
  ],
  ['wmic', 'logicaldisk', 'where', `DriveType=${REMOVABLE}`, 'get', 'Name'],
];
const FALLBACK = [...'DEFGHIJ'];
const TIME_OUT = 15_000;

/** The letters of all removable drives. */
export async function listDrives(): Promise<string[]> {
  for (const [program, ...args] of commands)
    try {
      const { stdout } = await run(program, args, { windowsHide: true, timeout: TIME_OUT });
      return [...stdout.matchAll(/^\s*([A-Z]):\s*$/gim)].map(([, letter]) => letter!.toUpperCase());
    } catch (error) {
      log.warn('drives not listed', program, error);
    }
  return FALLBACK;
}
