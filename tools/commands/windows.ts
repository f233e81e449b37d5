import { buildIfStale } from '../build/freshness.ts';
import { windowsLibraries } from '../build/windows-libraries.ts';
import { windowsPackages } from '../build/windows-packages.ts';
import { endWine, ensureWine } from '../programs/wine.ts';
import { runSteps } from '../test/run-steps.ts';
import { wholeProgram } from '../test/steps.ts';
import { onWindowsPC } from '../test/windows-pc.ts';

/**
 * Tests a fresh clone of the project and the whole program again, in Windows processes. With parts of file names as
 * arguments, it runs only the tests of the program in those files.
 */
export default async function windows(filters: string[]): Promise<number> {
  if (process.platform === 'win32') {
    console.log('Not needed here: `npm test` runs the program as a Windows process.');
    return 0;
  }
  process.env.VELKORA_ON_WINDOWS = '1';
  await ensureWine();
  await Promise.all([buildIfStale(windowsPackages), buildIfStale(windowsLibraries)]);
  try {
    // In Wine, each program needs more than one processor.
    return await runSteps(filters.length ? [] : [onWindowsPC], [wholeProgram(filters, '--maxWorkers=50%')]);
  } finally {
    await endWine();
  }
}
