import { buildApp } from '../build/build.ts';
import { handOver } from '../shared/programs.ts';
import { inProject } from '../shared/project.ts';

export async function startBench(args: string[]): Promise<number> {
  await buildApp('bench');
  return handOver(process.execPath, [inProject('dist/app/bench.js'), ...args]);
}
