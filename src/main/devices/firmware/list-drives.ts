import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { log } from '../../support/log.ts';

const run = promisify(execFile);

/** Windows' number for the type of removable drives. */
const REMOVABLE = 2;
/**
 * Commands that list removable drives. The second is for PCs on which the first is forbidden. Newer versions of Windows
 * lack the second.
 */
const commands: readonly [program: string, ...args: string[]][] = [
  [
    'powershell',
    '-command',
    `Get-WmiObject Win32_LogicalDisk | Where-Object { $_.DriveType -eq ${REMOVABLE} } | Select-Object -ExpandProperty DeviceID`,
  ],
  ['wmic', 'logicaldisk', 'where', `DriveType=${REMOVABLE}`, 'get', 'Name'],
];
/** The letters that removable drives usually have. For PCs on which no command works. */
const FALLBACK = [...'DEFGHIJ'];
const COMMAND_TIMEOUT = 15_000;

/** Returns the letters of all removable drives. */
export async function listDrives(): Promise<string[]> {
  for (const [program, ...args] of commands)
    try {
      const { stdout } = await run(program, args, { windowsHide: true, timeout: COMMAND_TIMEOUT });
      // Each drive has a line of its own, such as "E:".
      const drives = stdout.matchAll(/^\s*([A-Z]):\s*$/gim);
      return [...drives].map(([, letter]) => letter!.toUpperCase());
    } catch (error) {
      log.warn('drives not listed', program, error);
    }
  return FALLBACK;
}
