import { runSteps } from '../test/run-steps.ts';
import { checks } from '../test/steps.ts';

/** Types, lint and format, without tests. */
export default async function check(): Promise<number> {
  const outcomes = await runSteps(checks);
  return outcomes.every(({ ok }) => ok) ? 0 : 1;
}
