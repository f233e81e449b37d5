import { bringUpToDate } from '../build/freshness.ts';
import { windowsLibraries } from '../build/windows-libraries.ts';
import { windowsPackages } from '../build/windows-packages.ts';
import { endWine, ensureWine } from '../programs/wine.ts';
import { runSteps } from '../test/run-steps.ts';
import { wholeProgram } from '../test/steps.ts';

/** The whole program again, in a Windows process; or, with parts of file names, only the tests in those files. */
export default async function windows(filters: string[]): Promise<number> {
  process.env.VELKORA_ON_WINDOWS = '1';
  await ensureWine();
  await Promise.all([bringUpToDate(windowsPackages), bringUpToDate(windowsLibraries)]);
  try {
    // Each program needs more than one processor there.
    return await runSteps([wholeProgram(filters, '--maxWorkers=50%')]);
  } finally {
    await endWine();
  }
}
