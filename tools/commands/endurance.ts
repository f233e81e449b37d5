import { parseArgs } from 'node:util';
import { handOver } from '../programs/run.ts';
import { inProject } from '../project.ts';

/** Uses every model of the simulated controllers wildly, and looks for changes that got lost. */
export default function endurance(args: string[]): Promise<number> {
  const { values } = parseArgs({
    args,
    options: {
      seed: { type: 'string', default: String(Date.now() % 100_000) },
      changes: { type: 'string', default: '10000' },
    },
  });
  Object.assign(process.env, { SEED: values.seed, CHANGES: values.changes });
  const test = ['run', '--reporter', 'verbose', 'tests/random-run'];
  return handOver(process.execPath, [inProject('node_modules/vitest/vitest.mjs'), ...test]);
}
