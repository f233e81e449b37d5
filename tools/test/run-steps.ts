interface Count {
  passed: number;
  failed: number;
  skipped: number;
}

export interface Outcome {
  ok: boolean;
  output?: string;
  tests?: Count;
  /** What didn't fail the step, but should be looked into. */
  remarks?: string[];
}

/** One line of the report. */
export interface Step {
  name: string;
  run(): Promise<Outcome>;
}

async function run({ name, run: start }: Step): Promise<Outcome> {
  const begin = performance.now();
  const outcome = await start().catch((error: Error): Outcome => ({ ok: false, output: error.message }));
  const seconds = ((performance.now() - begin) / 1000).toFixed(1);
  const tests = outcome.tests ? `, ${outcome.tests.passed} passed` : '';
  console.log(`${outcome.ok ? '✓' : '✗'} ${name} (${seconds} s${tests})`);
  for (const remark of outcome.remarks ?? []) console.log(`    ${remark}`);
  if (!outcome.ok) console.log(outcome.output?.trimEnd().replace(/^/gm, '    '));
  return outcome;
}

/** Runs the steps of a stage side by side, prints each one whole when it ends, and returns the exit code. */
export async function runSteps(...stages: Step[][]): Promise<number> {
  const outcomes: Outcome[] = [];
  for (const steps of stages) outcomes.push(...(await Promise.all(steps.map(run))));
  const failed = outcomes.filter(({ ok }) => !ok).length;
  if (failed) console.log(`\n${failed} of the steps above failed.`);
  const counts = outcomes.flatMap(({ tests }) => tests ?? []);
  if (counts.length) console.log(`\n${closingLine(counts)}`);
  return failed ? 1 : 0;
}

/** In the form that test runners and people know. */
function closingLine(counts: Count[]): string {
  const sum = (key: keyof Count): number => counts.reduce((total, count) => total + count[key], 0);
  const skipped = sum('skipped');
  return `Tests: ${sum('passed')} passed, ${sum('failed')} failed${skipped ? `, ${skipped} skipped` : ''}`;
}
