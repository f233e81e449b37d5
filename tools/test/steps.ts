import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildAll } from '../build/parts.ts';
import { ensureChromium } from '../programs/chromium.ts';
import { endWithParentFlags, runCommand } from '../programs/run.ts';
import { inProject } from '../project.ts';
import type { Outcome, Step } from './run-steps.ts';

/** Runs a JavaScript tool. `script` is its path in `node_modules`. */
async function runScript(script: string, args: string[]): Promise<Outcome> {
  // The tools can't see whether their output ends up in a terminal, since it's captured first.
  const colours = process.stdout.isTTY ? { FORCE_COLOR: '1' } : { NO_COLOR: '1' };
  const nodeArgs = [...endWithParentFlags, inProject('node_modules', script), ...args];
  const env = { ...process.env, ...colours };
  const { code, output } = await runCommand(process.execPath, nodeArgs, { env });
  return { ok: code === 0, output };
}

const cacheFolder = 'dist/cache';

const typeCheck = (part: string, script: string, config: string): Step => ({
  name: `types: ${part}`,
  run() {
    const cache = ['--incremental', '--tsBuildInfoFile', `${cacheFolder}/${config}`];
    return runScript(script, ['-p', config, ...cache]);
  },
});

const fileCheck = (name: string, script: string, ...options: string[]): Step => ({
  name,
  run() {
    const cache = ['--cache', '--cache-location', `${cacheFolder}/${name}`];
    return runScript(script, ['.', ...options, ...cache]);
  },
});

export const checks: Step[] = [
  typeCheck('page', 'vue-tsc/bin/vue-tsc.js', 'tsconfig.page.json'),
  typeCheck('program', 'typescript/bin/tsc', 'tsconfig.json'),
  typeCheck('tools and tests', 'typescript/bin/tsc', 'tsconfig.tools.json'),
  fileCheck('lint', 'eslint/bin/eslint.js', '--max-warnings=0'),
  fileCheck('format', 'prettier/bin/prettier.cjs', '--check', '--log-level=warn'),
];

/** The part of Vitest's JSON report that is used here. */
interface VitestReport {
  numPassedTests: number;
  numFailedTests: number;
  numPendingTests: number;
  testResults: { assertionResults: { status: string; fullName: string; failureMessages: string[] }[] }[];
}

/** Describes tests that only passed when repeated, so that the developer learns of random failures. */
function describeRetries({ testResults }: VitestReport): string[] {
  const allTests = testResults.flatMap(({ assertionResults }) => assertionResults);
  // Vitest keeps the failures of a test that passed later.
  const repeatedTests = allTests.filter(
    ({ status, failureMessages }) => status === 'passed' && failureMessages.length,
  );
  return repeatedTests.map(({ fullName, failureMessages }) => {
    const [firstFailure = ''] = failureMessages;
    const place = /[\w-]+\.test\.ts:\d+/.exec(firstFailure)?.[0];
    const reason = firstFailure.split('\n', 1)[0];
    return `at the second try: ${fullName} (${place}, ${reason})`;
  });
}

/** Runs the tests of a project in `vitest.config.ts`: all, or those in files whose names contain one of the filters. */
async function runTests(project: string, filters: string[], options: string[] = []): Promise<Outcome> {
  const folder = mkdtempSync(join(tmpdir(), 'velkora-tests-'));
  const reportFile = join(folder, 'report.json');
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${reportFile}`];
  // The filters may match no file of this project. A failed test is repeated once, as the machine may have been busy.
  const usualOptions = ['--project', project, '--passWithNoTests', '--retry=1'];
  const args = ['run', ...usualOptions, ...reporters, ...options, ...filters];
  const outcome = await runScript('vitest/vitest.mjs', args);
  try {
    const report = JSON.parse(readFileSync(reportFile, 'utf8')) as VitestReport;
    const { numPassedTests: passed, numFailedTests: failed, numPendingTests: skipped } = report;
    return { ...outcome, tests: { passed, failed, skipped }, remarks: describeRetries(report) };
  } catch {
    // Without a report, Vitest has ended too early, and its output tells why.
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
