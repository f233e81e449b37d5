import { runSteps } from '../test/run-steps.ts';
import { checks, tests } from '../test/steps.ts';

/** Everything; or, with parts of file names as arguments, only the tests in those files. */
export default (filters: string[]): Promise<number> =>
  runSteps([...tests(filters), ...(filters.length ? [] : checks)]);
