import { runSteps } from '../test/run-steps.ts';
import { checks, unitTests, wholeProgram } from '../test/steps.ts';

/**
 * Runs all checks and tests. With parts of file names as arguments, it runs only the tests in those files. The tests of
 * the whole program run last and alone: beside other work, the program would be slower than players ever see it.
 */
export default (filters: string[]): Promise<number> =>
  runSteps([unitTests(filters), ...(filters.length ? [] : checks)], [wholeProgram(filters)]);
