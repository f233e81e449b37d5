import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildAll } from '../build/parts.ts';
import { ensureChromium } from '../programs/chromium.ts';
import { capture, endWithStarter } from '../programs/run.ts';
import { inProject } from '../project.ts';
import type { Outcome, Step } from './run-steps.ts';

/** Runs a JavaScript tool from `node_modules`. */
async function runScript(script: string, args: string[]): Promise<Outcome> {
  const colours = process.stdout.isTTY ? { FORCE_COLOR: '1' } : { NO_COLOR: '1' };
  const command = [...endWithStarter, inProject('node_modules', script), ...args];
  const { code, output } = await capture(process.execPath, command, { env: { ...process.env, ...colours } });
  return { ok: code === 0, output };
}

/** A step that runs a tool. It fails if the tool does. */
const scriptStep = (name: string, file: string, ...args: string[]): Step => ({
  name,
  run: () => runScript(file, args),
});

/** The folder where each tool remembers which files it has checked. */
const cacheFolder = 'dist/cache';

/** A step that checks the types of one part of the project. */
const typeCheck = (name: string, file: string, config: string): Step =>
  scriptStep(
    `types: ${name}`,
    file,
    '-p',
    config,
    '--incremental',
    '--tsBuildInfoFile',
    `${cacheFolder}/${config}`,
  );

/** A step that checks all files of the project, but only those that have changed since the last time. */
const fileCheck = (name: string, file: string, ...args: string[]): Step =>
  scriptStep(name, file, '.', ...args, '--cache', '--cache-location', `${cacheFolder}/${name}`);

/** Checks of types, lint and format. */
export const checks: Step[] = [
  typeCheck('page', 'vue-tsc/bin/vue-tsc.js', 'tsconfig.page.json'),
  typeCheck('program', 'typescript/bin/tsc', 'tsconfig.json'),
  typeCheck('tools and tests', 'typescript/bin/tsc', 'tsconfig.tools.json'),
  fileCheck('lint', 'eslint/bin/eslint.js', '--max-warnings=0'),
  fileCheck('format', 'prettier/bin/prettier.cjs', '--check', '--log-level=warn'),
];

/** The part of Vitest's JSON report that is used here. */
interface Report {
  numPassedTests: number;
  numFailedTests: number;
  numPendingTests: number;
  testResults: { assertionResults: { status: string; fullName: string; failureMessages: string[] }[] }[];
}

/** Lists tests that failed at first and passed when repeated, so that the developer learns of such random failures. */
const passedOnRetry = ({ testResults }: Report): string[] =>
  testResults
    .flatMap(({ assertionResults }) => assertionResults)
    .filter(({ status, failureMessages }) => status === 'passed' && failureMessages.length)
    .map(({ fullName, failureMessages: [failure = ''] }) => {
      const place = /[\w-]+\.test\.ts:\d+/.exec(failure)?.[0];
      return `at the second try: ${fullName} (${place}, ${failure.split('\n', 1)[0]})`;
    });

/** Runs the tests of a Vitest project. With parts of file names as filters, it runs only the tests in those files. */
async function runTests(project: string, filters: string[], options: string[] = []): Promise<Outcome> {
  const folder = mkdtempSync(join(tmpdir(), 'velkora-tests-'));
  const report = join(folder, 'report.json');
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  // A failed test is repeated once: on a busy machine, something can take longer than the test waits.
  const common = ['run', '--project', project, '--passWithNoTests', '--retry=1'];
  const args = [...common, ...reporters, ...options, ...filters];
  const outcome = await runScript('vitest/vitest.mjs', args);
  try {
    const results = JSON.parse(readFileSync(report, 'utf8')) as Report;
    const { numPassedTests: passed, numFailedTests: failed, numPendingTests: skipped } = results;
    return { ...outcome, tests: { passed, failed, skipped }, remarks: passedOnRetry(results) };
  } catch {
    // Vitest ended before it wrote its report.
    return outcome;
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** The tests of the whole program in a browser. */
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
