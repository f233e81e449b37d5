import { buildAll } from '../build/parts.ts';
import { handOver } from '../programs/run.ts';
import { inProject } from '../project.ts';

/** Runs the program on simulated controllers, where Electron or Windows is missing. */
export default async function bench(args: string[]): Promise<number> {
  await buildAll();
  return handOver(process.execPath, [inProject('dist/bench/main.js'), ...args]);
}
