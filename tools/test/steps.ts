import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildApp } from '../build/build.ts';
import { ensureChromium } from '../shared/chromium.ts';
import { capture } from '../shared/programs.ts';
import { inProject } from '../shared/project.ts';

export interface Count {
  passed: number;
  failed: number;
  skipped: number;
}

export interface Outcome {
  ok: boolean;
  output?: string;
  tests?: Count;
}

/** One line of the report. It can run beside others. */
export interface Step {
  name: string;
  run(): Promise<Outcome>;
}

const cache = inProject('node_modules/.cache');

async function runScript(script: string, args: string[]): Promise<Outcome> {
  const colours = process.stdout.isTTY ? { FORCE_COLOR: '1' } : { NO_COLOR: '1' };
  const env = { ...process.env, ...colours };
  const { code, output } = await capture(process.execPath, [inProject('node_modules', script), ...args], {
    env,
  });
  return { ok: code === 0, output };
}

const script = (name: string, file: string, ...args: string[]): Step => ({
  name,
  run: () => runScript(file, args),
});

const work = (name: string, doIt: () => Promise<unknown>): Step => ({
  name,
  run: () =>
    doIt().then(
      () => ({ ok: true }),
      (error: Error) => ({ ok: false, output: error.message }),
    ),
});

interface Report {
  numPassedTests: number;
  numFailedTests: number;
  numPendingTests: number;
}

function readReport(file: string): Count | undefined {
  try {
    const report = JSON.parse(readFileSync(file, 'utf8')) as Report;
    return { passed: report.numPassedTests, failed: report.numFailedTests, skipped: report.numPendingTests };
  } catch {
    return undefined;
  }
}

const tests = (name: string, project: string, filters: string[]): Step => ({
  name,
  async run() {
    const folder = mkdtempSync(join(tmpdir(), 'velkora-tests-'));
    const report = join(folder, 'report.json');
    const args = ['run', '--project', project, '--reporter=default', '--reporter=json', '--passWithNoTests'];
    const outcome = await runScript('vitest/vitest.mjs', [
      ...args,
      `--outputFile.json=${report}`,
      ...filters,
    ]);
    const count = readReport(report);
    rmSync(folder, { recursive: true });
    return { ...outcome, tests: count };
  },
});

export const checks: Step[] = [
  script('types: program', 'typescript/bin/tsc', '-p', 'tsconfig.json'),
  script('types: tools and tests', 'typescript/bin/tsc', '-p', 'tsconfig.tools.json'),
  script('types: page', 'vue-tsc/bin/vue-tsc.js', '-p', 'tsconfig.page.json'),
  script(
    'lint',
    'eslint/bin/eslint.js',
    '.',
    '--max-warnings=0',
    '--cache',
    '--cache-location',
    `${cache}/eslint/`,
  ),
  script('format', 'prettier/bin/prettier.cjs', '.', '--check', '--log-level=warn'),
];

export const preparations: Step[] = [work('build', buildApp), work('Chromium', ensureChromium)];

export const unitTests = (filters: string[]): Step => tests('unit tests', 'unit', filters);
export const programTests = (filters: string[]): Step => tests('whole program', 'program', filters);
