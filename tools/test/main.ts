import { closingLine, runSteps } from './run-steps.ts';
import { checks, preparations, programTests, unitTests, type Outcome, type Step } from './steps.ts';

/** Everything; or, with parts of file names as arguments, only the tests in those files. */
export default async function test(filters: string[]): Promise<number> {
  const first: Step[] = [...preparations, unitTests(filters), ...(filters.length ? [] : checks)];
  const outcomes: Outcome[] = await runSteps(first);
  const isPrepared = outcomes.slice(0, preparations.length).every(({ ok }) => ok);
  // Alone, because they watch times.
  if (isPrepared) outcomes.push(...(await runSteps([programTests(filters)])));
  else console.log('- whole program: not tried');

  const failed = outcomes.filter(({ ok }) => !ok).length;
  if (failed) console.log(`\n${failed} of the steps above failed.`);
  console.log(`\n${closingLine(outcomes.flatMap(({ tests }) => tests ?? []))}`);
  return failed ? 1 : 0;
}
