import { runCommand, type ProcessResult } from './run.ts';

/** How long to wait for other installations to end, in s: a machine that has just started may install updates. */
const LOCK_TIMEOUT = 300;

/** Installs Debian packages, and asks no questions meanwhile. Needs root. `shownName` is for the console. */
export async function installPackages(
  shownName: string,
  packages: readonly string[],
  ...options: string[]
): Promise<ProcessResult> {
  console.log(`Installing ${shownName} (apt-get install ${packages.join(' ')}) …`);
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  // The result is ignored: if the lists of packages can't be updated, the old ones may do.
  await runCommand('apt-get', ['update'], { env });
  const lockOptions = ['-o', `DPkg::Lock::Timeout=${LOCK_TIMEOUT}`];
  return runCommand('apt-get', ['install', '-y', ...lockOptions, ...options, ...packages], { env });
}
