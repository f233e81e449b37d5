import { parseArgs } from 'node:util';
import { buildAll } from '../build/parts.ts';
import { ensureChromium } from '../programs/chromium.ts';
import { runInForeground } from '../programs/run.ts';
import { inProject } from '../project.ts';

/** Makes random changes on every simulated model. The exit code is 1 if a change got lost. `--seed` repeats a run. */
export default async function endurance(args: string[]): Promise<number> {
  const { values } = parseArgs({
    args,
    options: {
      seed: { type: 'string', default: String(Date.now() % 100_000) },
      changes: { type: 'string', default: '10000' },
      // A regular expression for the names of the tests to run.
      only: { type: 'string', default: '.' },
    },
  });
  // The tests read these variables.
  Object.assign(process.env, { SEED: values.seed, CHANGES: values.changes });
  await Promise.all([buildAll(), ensureChromium()]);
  const vitestArgs = ['run', '--reporter', 'verbose', 'tests/random-run', 'tests/haste', '-t', values.only];
  return runInForeground(process.execPath, [inProject('node_modules/vitest/vitest.mjs'), ...vitestArgs]);
}
