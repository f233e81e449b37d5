import { buildAll } from '../build/parts.ts';
import { runInForeground } from '../programs/run.ts';
import { inProject } from '../project.ts';

/** Runs the program on the bench: with simulated controllers, and without Electron or Windows. */
export default async function bench(args: string[]): Promise<number> {
  await buildAll();
  return runInForeground(process.execPath, [inProject('dist/bench/main.js'), ...args]);
}
