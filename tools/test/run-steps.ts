/** How many tests passed, failed and were skipped. */
interface Count {
  passed: number;
  failed: number;
  skipped: number;
}

export interface Outcome {
  ok: boolean;
  output?: string;
  tests?: Count;
  /** Problems that didn't fail the step, but that the developer should look into. */
  remarks?: string[];
}

/** A check or a group of tests, with its own line in the report. */
export interface Step {
  name: string;
  run(): Promise<Outcome>;
}

/** Runs a step, and prints its result. */
async function runStep({ name, run }: Step): Promise<Outcome> {
  const begin = performance.now();
  const outcome = await run().catch((error: Error): Outcome => ({ ok: false, output: error.message }));
  const seconds = ((performance.now() - begin) / 1000).toFixed(1);
  const tests = outcome.tests ? `, ${outcome.tests.passed} passed` : '';
  console.log(`${outcome.ok ? '✓' : '✗'} ${name} (${seconds} s${tests})`);
  for (const remark of outcome.remarks ?? []) console.log(`    ${remark}`);
  if (!outcome.ok) console.log(outcome.output?.trimEnd().replace(/^/gm, '    '));
  return outcome;
}

/**
 * Runs the stages one after the other, and the steps of each stage in parallel. Prints the result of a step when it
 * ends. Returns the exit code.
 */
export async function runSteps(...stages: Step[][]): Promise<number> {
  const outcomes: Outcome[] = [];
  for (const steps of stages) outcomes.push(...(await Promise.all(steps.map(runStep))));
  const failed = outcomes.filter(({ ok }) => !ok).length;
  if (failed) console.log(`\n${failed} of the steps above failed.`);
  const counts = outcomes.flatMap(({ tests }) => tests ?? []);
  if (counts.length) console.log(`\n${summaryLine(counts)}`);
  return failed ? 1 : 0;
}

/** The number of tests in all steps, worded as test runners do it. */
function summaryLine(counts: Count[]): string {
  const sum = (key: keyof Count): number => counts.reduce((total, count) => total + count[key], 0);
  const skipped = sum('skipped');
  return `Tests: ${sum('passed')} passed, ${sum('failed')} failed${skipped ? `, ${skipped} skipped` : ''}`;
}
