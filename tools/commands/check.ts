import { runSteps } from '../test/run-steps.ts';
import { checks } from '../test/steps.ts';

/** Checks types, lint and format, without running tests. */
export default (): Promise<number> => runSteps(checks);
