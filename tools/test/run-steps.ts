import type { Count, Outcome, Step } from './steps.ts';

async function run({ name, run: start }: Step): Promise<Outcome> {
  const begin = performance.now();
  const outcome = await start();
  const seconds = ((performance.now() - begin) / 1000).toFixed(1);
  const tests = outcome.tests ? `, ${outcome.tests.passed} passed` : '';
  console.log(`${outcome.ok ? '✓' : '✗'} ${name} (${seconds} s${tests})`);
  if (!outcome.ok) console.log(outcome.output?.trimEnd().replace(/^/gm, '    '));
  return outcome;
}

/** Runs the steps side by side and prints each one whole when it ends. */
export const runSteps = (steps: Step[]): Promise<Outcome[]> => Promise.all(steps.map(run));

/** The closing line, in the form that test runners and people know. */
export function closingLine(counts: Count[]): string {
  const sum = (key: keyof Count): number => counts.reduce((total, count) => total + count[key], 0);
  const skipped = sum('skipped');
  return `Tests: ${sum('passed')} passed, ${sum('failed')} failed${skipped ? `, ${skipped} skipped` : ''}`;
}
