import { once } from 'node:events';
import { cpSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { collectOutput } from '../programs/run.ts';
import { arch, runOrThrow, startInWine } from '../programs/wine.ts';
import { inProject, root } from '../project.ts';
import type { Step } from './run-steps.ts';

/** The folder of the clone. Its path has letters and spaces that can cause trouble on Windows. */
const cloneFolder = inProject('dist/wine/Мой проект/velkora connect');
const missingInClone = ['.git', 'dist', 'node_modules', 'release'];
const MINUTES = 60 * 1000;

/** Checks that developers can use the project on Windows: the tests of the tools also build the program. */
export const testOfFreshClone: Step = {
  name: 'a clone on a Windows PC',
  async run() {
    if (arch !== 'x64') return { ok: true, remarks: ['Not tried here: the bundler needs 64 bits.'] };
    rmSync(cloneFolder, { recursive: true, force: true });
    const clonedNames = readdirSync(root).filter((name) => !missingInClone.includes(name));
    for (const name of clonedNames) cpSync(join(root, name), join(cloneFolder, name), { recursive: true });
    const installOptions = ['--os=win32', `--cpu=${arch}`, '--ignore-scripts', '--prefer-offline'];
    await runOrThrow('npm', ['ci', '--prefix', cloneFolder, ...installOptions]);
    // Does the same as `npm test -- tools`, but without npm, which is missing in Wine.
    const testProcess = await startInWine([join(cloneFolder, 'tools/run.mjs'), 'test', 'tools']);
    const readOutput = collectOutput(testProcess);
    // The event `close` would come too late, as Wine keeps the output open after the process has ended.
    const exit = once(testProcess, 'exit', { signal: AbortSignal.timeout(10 * MINUTES) });
    const [exitCode] = await exit.catch(() => {
      testProcess.kill();
      return ['none after 10 minutes'];
    });
    return { ok: exitCode === 0, output: `${readOutput()}Exit code: ${exitCode}` };
  },
};
