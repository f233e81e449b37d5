import { capture, type Ended } from './run.ts';

/** In seconds. A machine that has just started can be busy with updates of its own. */
const WAIT_FOR_OTHERS = 300;

/** By Debian's own installer, where it can be used without asking. */
export async function installPackages(
  program: string,
  packages: readonly string[],
  ...options: string[]
): Promise<Ended> {
  console.log(`Installing ${program} (apt-get install ${packages.join(' ')}) …`);
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  await capture('apt-get', ['update'], { env });
  const wait = ['-o', `DPkg::Lock::Timeout=${WAIT_FOR_OTHERS}`];
  return capture('apt-get', ['install', '-y', ...wait, ...options, ...packages], { env });
}
