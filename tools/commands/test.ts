import { runSteps } from '../test/run-steps.ts';
import { checks, unitTests, wholeProgram } from '../test/steps.ts';

/**
 * Everything; or, with parts of file names as arguments, only the tests in those files. The whole program comes last:
 * beside all else it would be slower than a player ever sees it.
 */
export default (filters: string[]): Promise<number> =>
  runSteps([unitTests(filters), ...(filters.length ? [] : checks)], [wholeProgram(filters)]);
