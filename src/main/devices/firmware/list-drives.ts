import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { log } from '../../support/log.ts';

const run = promisify(execFile);

/** Windows' number for this type of drive. */
const REMOVABLE = 2;
/** Tried in this order: locked-down systems refuse the first command, and newer ones lack the second. */
const commands: readonly [program: string, ...args: string[]][] = [
  [
    'powershell',
    '-command',
    `Get-WmiObject Win32_LogicalDisk | Where-Object { $_.DriveType -eq ${REMOVABLE} } | Select-Object -ExpandProperty DeviceID`,
  ],
  ['wmic', 'logicaldisk', 'where', `DriveType=${REMOVABLE}`, 'get', 'Name'],
];
/** Letters that are assumed if no command works. */
const FALLBACK = [...'DEFGHIJ'];
/** In milliseconds. */
const COMMAND_TIMEOUT = 15_000;

/** The letters of all removable drives. */
export async function listDrives(): Promise<string[]> {
  for (const [program, ...args] of commands)
    try {
      const { stdout } = await run(program, args, { windowsHide: true, timeout: COMMAND_TIMEOUT });
      return [...stdout.matchAll(/^\s*([A-Z]):\s*$/gim)].map(([, letter]) => letter!.toUpperCase());
    } catch (error) {
      log.warn('drives not listed', program, error);
    }
  return FALLBACK;
}
