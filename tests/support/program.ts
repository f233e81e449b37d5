import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFailed, onTestFinished } from 'vitest';
import { removeFolder } from '../../bench/remove-folder.ts';
import { sleep } from '../../src/common/times.ts';
import { launchBench, type BenchProgram } from '../../tools/programs/bench-program.ts';
import { controllersOf } from '../../tools/programs/controllers.ts';
import { openBrowser } from './browser.ts';
import { maxWait } from './max-wait.ts';

/** How long a page may take to close, in ms. */
const CLOSE_TIMEOUT = 5000;

/** Registers a function that runs at the end of the test, or of all tests in the file. */
type AtEnd = (end: () => void | Promise<void>) => void;

/** A temporary folder for the data that the program keeps between its runs. */
export class DataFolder {
  readonly path = mkdtempSync(join(tmpdir(), 'velkora-test-'));

  constructor(atEnd: AtEnd = onTestFinished) {
    atEnd(() => removeFolder(this.path));
  }

  read(file: string): unknown {
    return JSON.parse(readFileSync(join(this.path, file), 'utf8'));
  }

  write(file: string, text: string): void {
    writeFileSync(join(this.path, file), text);
  }
}

/** A running program with its window open. */
export interface Program extends BenchProgram {
  window: Page;
}

/** The errors that each page has had so far. */
const errorsOf = new WeakMap<Page, string[]>();

/** Fails the test if the page has had an error since the last call. */
export const expectNoErrors = (window: Page): void => expect(errorsOf.get(window)?.splice(0)).toEqual([]);

/** Starts a program that ends with the test. */
export async function startProgram(data: DataFolder, args: string[] = []): Promise<Program> {
  const program = await launch(data, args, onTestFinished);
  onTestFinished(() => expectNoErrors(program.window));
  return program;
}

/** Starts a program and opens its window. Both end when `atEnd` says so. */
async function launch(data: DataFolder, args: string[], atEnd: AtEnd): Promise<Program> {
  // Vitest shows what the program prints only if the test fails.
  const program = await launchBench({ userData: data.path, args, onLine: console.log });
  atEnd(async () => void (await program.kill()));
  return { ...program, window: await openWindow(program.page, atEnd) };
}

/** Opens the program's page in the browser, and collects its errors. */
async function openWindow(address: string, atEnd: AtEnd): Promise<Page> {
  const browser = await openBrowser();
  const page = await browser.newPage({ viewport: { width: 1000, height: 700 } });
  page.setDefaultTimeout(maxWait);
  const errors: string[] = [];
  errorsOf.set(page, errors);
  page.on('pageerror', (error) => errors.push(error.stack ?? error.message));
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
  // If the program was killed, a busy browser may never report that the page is closed. It then closes with the
  // browser.
  atEnd(() => Promise.race([page.close(), sleep(CLOSE_TIMEOUT)]));
  await page.goto(address);
  await page.getByRole('main').waitFor();
  // After its first paint, the page becomes invisible: painting would take a third of the tests' time. All else still
  // works.
  await page.waitForFunction(() => performance.getEntriesByName('first-contentful-paint').length);
  await page.addStyleTag({ content: 'body { opacity: 0 }' });
  return page;
}

/** Functions to run at the end of the file. */
const cleanups: Parameters<AtEnd>[0][] = [];
const atFileEnd: AtEnd = (end) => void cleanups.push(end);
/** The running program that the tests of a file share. */
let sharedProgram: Program | undefined;

export async function endSharedProgram(): Promise<void> {
  sharedProgram = undefined;
  for (const end of cleanups.splice(0).reverse()) await end();
}

/**
 * Returns the program that the tests of a file share, for tests that don't need to start their own. It shows the list
 * of controllers, and new controllers of these models are plugged in. Only the program's own settings are still as the
 * last test has left them. If a test fails, the next one gets a new program.
 */
export async function shareProgram(...models: string[]): Promise<Program> {
  onTestFailed(endSharedProgram);
  if (sharedProgram) await resetProgram(sharedProgram);
  const program = (sharedProgram ??= await launch(new DataFolder(atFileEnd), [], atFileEnd));
  onTestFinished(() => expectNoErrors(program.window));
  for (const model of models) await controllersOf(program).plugIn(model);
  return program;
}

/** Removes all controllers, and closes what the last test has left open. */
async function resetProgram({ window, control }: Program): Promise<void> {
  // A controller of the same model that connects soon opens on the page that is open now. That has to be the first page.
  await window.evaluate(() => {
    location.hash = location.hash.replace(/(profileInfo\/.*|buttonTest)$/, 'profileInfo');
  });
  await control('/controllers', undefined, 'DELETE');
  await window.waitForURL(/#\/$/);
  await window.getByText('Select controller').waitFor();
  const isSomethingOpen = await window.evaluate(() => {
    (document.activeElement as HTMLElement | null)?.blur();
    return document.querySelector('[role=dialog], body > :not(#app)') !== null;
  });
  if (!isSomethingOpen) return;
  await window.reload();
  await window.getByRole('main').waitFor();
}
