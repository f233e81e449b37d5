import { bringUpToDate } from '../build/freshness.ts';
import { windowsLibraries } from '../build/windows-libraries.ts';
import { windowsPackages } from '../build/windows-packages.ts';
import { endWine, ensureWine } from '../programs/wine.ts';
import { runSteps } from '../test/run-steps.ts';
import { wholeProgram } from '../test/steps.ts';
import { onWindowsPC } from '../test/windows-pc.ts';

/** A fresh clone, and the whole program again, in Windows processes; with parts of file names, only the tests there. */
export default async function windows(filters: string[]): Promise<number> {
  if (process.platform === 'win32') {
    console.log('Not needed here: `npm test` runs the program as a Windows process.');
    return 0;
  }
  process.env.VELKORA_ON_WINDOWS = '1';
  await ensureWine();
  await Promise.all([bringUpToDate(windowsPackages), bringUpToDate(windowsLibraries)]);
  try {
    // Each program needs more than one processor there.
    return await runSteps(filters.length ? [] : [onWindowsPC], [wholeProgram(filters, '--maxWorkers=50%')]);
  } finally {
    await endWine();
  }
}
