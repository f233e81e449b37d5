import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Browser, type Page } from 'playwright-core';
import { afterAll, expect, onTestFinished } from 'vitest';
import { sleep } from '../../src/common/times.ts';
import { launchBench, type BenchProgram } from '../../tools/programs/bench-program.ts';
import { ensureChromium } from '../../tools/programs/chromium.ts';
import { patience } from './patience.ts';

const LONGEST_CLOSE = 5000;

let browser: Browser | undefined;
afterAll(() => browser?.close());

/** What the program keeps between its runs. */
export class DataFolder {
  readonly path = mkdtempSync(join(tmpdir(), 'velkora-test-'));

  constructor() {
    onTestFinished(() => rmSync(this.path, { recursive: true, maxRetries: 5 }));
  }

  read(file: string): unknown {
    return JSON.parse(readFileSync(join(this.path, file), 'utf8'));
  }

  write(file: string, text: string): void {
    writeFileSync(join(this.path, file), text);
  }
}

/** A running program with its window open. It ends with its test, which fails when the page had an error. */
export interface Program extends BenchProgram {
  window: Page;
}

export async function startProgram(data: DataFolder, args: string[] = []): Promise<Program> {
  // Shown when the test fails.
  const program = await launchBench({ userData: data.path, args, onLine: console.log });
  if (!program) throw new Error('The program ended by itself');
  onTestFinished(async () => void (await program.kill()));
  return { ...program, window: await openWindow(program.page) };
}

async function openWindow(address: string): Promise<Page> {
  browser ??= await chromium.launch({ executablePath: await ensureChromium() });
  const page = await browser.newPage({ viewport: { width: 1000, height: 700 } });
  page.setDefaultTimeout(patience);
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(error.stack ?? error.message));
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
  onTestFinished(async () => {
    // A busy browser can lose the end of a page whose program was killed. It ends with the browser, then.
    await Promise.race([page.close(), sleep(LONGEST_CLOSE)]);
    expect(errors).toEqual([]);
  });
  await page.goto(address);
  await page.getByRole('main').waitFor();
  return page;
}
