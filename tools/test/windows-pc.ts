import { once } from 'node:events';
import { cpSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { arch, runOrThrow, startOnWindows } from '../programs/wine.ts';
import { inProject, root } from '../project.ts';
import type { Step } from './run-steps.ts';

/** The path has letters and a space that can cause trouble on Windows. */
const clone = inProject('dist/wine/Мой проект/velkora connect');
const notCloned = ['.git', 'dist', 'node_modules', 'release'];
const TIMEOUT = 10 * 60 * 1000;

/**
 * Copies the project as a fresh clone, and runs the tests of the tools there in a Windows process. That builds it, too.
 */
export const onWindowsPC: Step = {
  name: 'a clone on a Windows PC',
  async run() {
    if (arch !== 'x64') return { ok: true, remarks: ['Not tried here: the bundler needs 64 bits.'] };
    rmSync(clone, { recursive: true, force: true });
    for (const name of readdirSync(root))
      if (!notCloned.includes(name)) cpSync(join(root, name), join(clone, name), { recursive: true });
    const platformOptions = ['--os=win32', `--cpu=${arch}`, '--ignore-scripts', '--prefer-offline'];
    await runOrThrow('npm', ['ci', '--prefix', clone, ...platformOptions]);
    const child = await startOnWindows([join(clone, 'tools/run.mjs'), 'test', 'tools']);
    let output = '';
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (output += text));
    const [code] = await once(child, 'exit', { signal: AbortSignal.timeout(TIMEOUT) });
    return { ok: code === 0, output: `${output}It ended with ${code}.` };
  },
};
