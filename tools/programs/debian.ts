import { capture, type ProcessResult } from './run.ts';

/** How long to wait for other installations, in seconds. A machine that has just started may install updates. */
const LOCK_TIMEOUT = 300;

/** Installs Debian packages without asking. Needs root rights. */
export async function installPackages(
  program: string,
  packages: readonly string[],
  ...options: string[]
): Promise<ProcessResult> {
  console.log(`Installing ${program} (apt-get install ${packages.join(' ')}) …`);
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  await capture('apt-get', ['update'], { env });
  const lockOptions = ['-o', `DPkg::Lock::Timeout=${LOCK_TIMEOUT}`];
  return capture('apt-get', ['install', '-y', ...lockOptions, ...options, ...packages], { env });
}
