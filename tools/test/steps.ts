import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildAll } from '../build/parts.ts';
import { ensureChromium } from '../programs/chromium.ts';
import { capture, endWithStarter } from '../programs/run.ts';
import { inProject } from '../project.ts';
import type { Outcome, Step } from './run-steps.ts';

async function runScript(script: string, args: string[]): Promise<Outcome> {
  const colours = process.stdout.isTTY ? { FORCE_COLOR: '1' } : { NO_COLOR: '1' };
  const command = [...endWithStarter, inProject('node_modules', script), ...args];
  const { code, output } = await capture(process.execPath, command, { env: { ...process.env, ...colours } });
  return { ok: code === 0, output };
}

const script = (name: string, file: string, ...args: string[]): Step => ({
  name,
  run: () => runScript(file, args),
});

/** Each tool remembers there what it has checked. */
const cache = 'dist/cache';

const types = (name: string, file: string, config: string): Step =>
  script(`types: ${name}`, file, '-p', config, '--incremental', '--tsBuildInfoFile', `${cache}/${config}`);

const files = (name: string, file: string, ...args: string[]): Step =>
  script(name, file, '.', ...args, '--cache', '--cache-location', `${cache}/${name}`);

export const checks: Step[] = [
  types('page', 'vue-tsc/bin/vue-tsc.js', 'tsconfig.page.json'),
  types('program', 'typescript/bin/tsc', 'tsconfig.json'),
  types('tools and tests', 'typescript/bin/tsc', 'tsconfig.tools.json'),
  files('lint', 'eslint/bin/eslint.js', '--max-warnings=0'),
  files('format', 'prettier/bin/prettier.cjs', '--check', '--log-level=warn'),
];

interface Report {
  numPassedTests: number;
  numFailedTests: number;
  numPendingTests: number;
  testResults: { assertionResults: { status: string; fullName: string; failureMessages: string[] }[] }[];
}

/** A fault that shows now and then must not hide behind its second try. */
const secondTries = ({ testResults }: Report): string[] =>
  testResults
    .flatMap(({ assertionResults }) => assertionResults)
    .filter(({ status, failureMessages }) => status === 'passed' && failureMessages.length)
    .map(({ fullName, failureMessages: [why = ''] }) => {
      const place = /[\w-]+\.test\.ts:\d+/.exec(why)?.[0];
      return `at the second try: ${fullName} (${place}, ${why.split('\n', 1)[0]})`;
    });

/** The tests of one project; with parts of file names as filters, only those in such files. */
async function runTests(project: string, filters: string[], options: string[] = []): Promise<Outcome> {
  const folder = mkdtempSync(join(tmpdir(), 'velkora-tests-'));
  const report = join(folder, 'report.json');
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  // A machine that is busy with something else can take longer than a test waits.
  const common = ['run', '--project', project, '--passWithNoTests', '--retry=1'];
  const args = [...common, ...reporters, ...options, ...filters];
  const outcome = await runScript('vitest/vitest.mjs', args);
  try {
    const count = JSON.parse(readFileSync(report, 'utf8')) as Report;
    const { numPassedTests: passed, numFailedTests: failed, numPendingTests: skipped } = count;
    return { ...outcome, tests: { passed, failed, skipped }, remarks: secondTries(count) };
  } catch {
    // It ended before it could count.
    return outcome;
  } finally {
    rmSync(folder, { recursive: true });
  }
}

export const wholeProgram = (filters: string[], ...options: string[]): Step => ({
  name: 'whole program',
  async run() {
    await Promise.all([buildAll(), ensureChromium()]);
    return runTests('program', filters, options);
  },
});

export const unitTests = (filters: string[]): Step => ({
  name: 'unit tests',
  run: () => runTests('unit', filters),
});
