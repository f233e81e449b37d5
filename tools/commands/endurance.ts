import { parseArgs } from 'node:util';
import { buildAll } from '../build/parts.ts';
import { ensureChromium } from '../programs/chromium.ts';
import { handOver } from '../programs/run.ts';
import { inProject } from '../project.ts';

/** Uses every model of the simulated controllers wildly, without a page and with one, and looks for what got lost. */
export default async function endurance(args: string[]): Promise<number> {
  const { values } = parseArgs({
    args,
    options: {
      seed: { type: 'string', default: String(Date.now() % 100_000) },
      changes: { type: 'string', default: '10000' },
      only: { type: 'string', default: '.' },
    },
  });
  Object.assign(process.env, { SEED: values.seed, CHANGES: values.changes });
  await Promise.all([buildAll(), ensureChromium()]);
  const test = ['run', '--reporter', 'verbose', 'tests/random-run', 'tests/haste', '-t', values.only];
  return handOver(process.execPath, [inProject('node_modules/vitest/vitest.mjs'), ...test]);
}
