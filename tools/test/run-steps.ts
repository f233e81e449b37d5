interface TestCounts {
  passed: number;
  failed: number;
  skipped: number;
}

export interface Outcome {
  ok: boolean;
  output?: string;
  tests?: TestCounts;
  /** Problems that the developer should look into, although the step was successful. */
  remarks?: string[];
}

/** A check or a group of tests, whose result is printed in a line of its own. */
export interface Step {
  name: string;
  run(): Promise<Outcome>;
}

const indent = (text: string): string => text.replace(/^/gm, '    ');

/** Runs a step, and prints its result. A step that throws counts as failed. */
async function runStep({ name, run }: Step): Promise<Outcome> {
  const begin = performance.now();
  const outcome = await run().catch((error: Error): Outcome => ({ ok: false, output: error.message }));
  const seconds = ((performance.now() - begin) / 1000).toFixed(1);
  const { ok, output = '', tests, remarks = [] } = outcome;
  const passedTests = tests ? `, ${tests.passed} passed` : '';
  console.log(`${ok ? '✓' : '✗'} ${name} (${seconds} s${passedTests})`);
  for (const remark of remarks) console.log(indent(remark));
  if (!ok) console.log(indent(output.trimEnd()));
  return outcome;
}

/** Runs all stages one after the other, and the steps of each in parallel. The exit code is 1 if a step has failed. */
export async function runSteps(...stages: Step[][]): Promise<number> {
  const outcomes: Outcome[] = [];
  for (const steps of stages) {
    const outcomesOfStage = await Promise.all(steps.map(runStep));
    outcomes.push(...outcomesOfStage);
  }
  const failedSteps = outcomes.filter(({ ok }) => !ok).length;
  if (failedSteps) console.log(`\n${failedSteps} of the steps above failed.`);
  const testCounts = outcomes.flatMap(({ tests }) => tests ?? []);
  if (testCounts.length) console.log(`\n${summaryLine(testCounts)}`);
  return failedSteps ? 1 : 0;
}

function summaryLine(counts: TestCounts[]): string {
  const sumOf = (result: keyof TestCounts): number => counts.reduce((sum, count) => sum + count[result], 0);
  const [passed, failed, skipped] = [sumOf('passed'), sumOf('failed'), sumOf('skipped')];
  return `Tests: ${passed} passed, ${failed} failed${skipped ? `, ${skipped} skipped` : ''}`;
}
