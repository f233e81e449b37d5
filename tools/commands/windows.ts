import { buildIfStale } from '../build/freshness.ts';
import { windowsLibraries } from '../build/windows-libraries.ts';
import { windowsPackages } from '../build/windows-packages.ts';
import { endWine, ensureWine } from '../programs/wine.ts';
import { runSteps } from '../test/run-steps.ts';
import { wholeProgram } from '../test/steps.ts';
import { testOfFreshClone } from '../test/windows-pc.ts';

/**
 * Runs tests in Windows processes: those of the tools, in a fresh clone, and those of the whole program. With filters,
 * only tests of the whole program run.
 */
export default async function windows(filters: string[]): Promise<number> {
  if (process.platform === 'win32') {
    console.log('Not needed here: `npm test` runs the program as a Windows process.');
    return 0;
  }
  // Makes the tests, which run in processes of their own, start the program in Wine.
  process.env.VELKORA_ON_WINDOWS = '1';
  await ensureWine();
  await Promise.all([buildIfStale(windowsPackages), buildIfStale(windowsLibraries)]);
  const cloneSteps = filters.length ? [] : [testOfFreshClone];
  // Runs fewer tests at once than usual: in Wine, each program needs more than one processor.
  const programSteps = [wholeProgram(filters, '--maxWorkers=50%')];
  try {
    return await runSteps(cloneSteps, programSteps);
  } finally {
    await endWine();
  }
}
