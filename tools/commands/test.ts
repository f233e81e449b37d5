import { runSteps } from '../test/run-steps.ts';
import { checks, unitTests, wholeProgram } from '../test/steps.ts';

/** Runs all checks and tests, or only the tests in files whose names contain one of the filters. */
export default function test(filters: string[]): Promise<number> {
  const checksAndUnitTests = filters.length ? [unitTests(filters)] : [unitTests(filters), ...checks];
  // The whole program is tested alone: beside other work, it would be slower than players ever see it.
  return runSteps(checksAndUnitTests, [wholeProgram(filters)]);
}
