import { runSteps } from '../test/run-steps.ts';
import { checks } from '../test/steps.ts';

/** Types, lint and format, without tests. */
export default (): Promise<number> => runSteps(checks);
