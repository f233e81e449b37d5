import { runSteps } from '../test/run-steps.ts';
import { checks } from '../test/steps.ts';

export default (): Promise<number> => runSteps(checks);
