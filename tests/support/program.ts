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
import { patience } from './patience.ts';

const LONGEST_CLOSE = 5000;

/** Has something done at the end of the test, or of its file. */
type AtEnd = (end: () => void | Promise<void>) => void;

/** What the program keeps between its runs. */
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

const errorsOf = new WeakMap<Page, string[]>();

/** Fails the test when the page had an error. */
export const expectNoErrors = (window: Page): void => expect(errorsOf.get(window)?.splice(0)).toEqual([]);

/** Starts one that ends with its test. */
export async function startProgram(data: DataFolder, args: string[] = []): Promise<Program> {
  const program = await launch(data, args, onTestFinished);
  onTestFinished(() => expectNoErrors(program.window));
  return program;
}

async function launch(data: DataFolder, args: string[], atEnd: AtEnd): Promise<Program> {
  // Shown when the test fails.
  const program = await launchBench({ userData: data.path, args, onLine: console.log });
  if (!program) throw new Error('The program ended by itself');
  atEnd(async () => void (await program.kill()));
  return { ...program, window: await openWindow(program.page, atEnd) };
}

async function openWindow(address: string, atEnd: AtEnd): Promise<Page> {
  const browser = await openBrowser();
  const page = await browser.newPage({ viewport: { width: 1000, height: 700 } });
  page.setDefaultTimeout(patience);
  const errors: string[] = [];
  errorsOf.set(page, errors);
  page.on('pageerror', (error) => errors.push(error.stack ?? error.message));
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
  // A busy browser can lose the end of a page whose program was killed. It ends with the browser, then.
  atEnd(() => Promise.race([page.close(), sleep(LONGEST_CLOSE)]));
  await page.goto(address);
  await page.getByRole('main').waitFor();
  // From its first picture on, all but the drawing goes on as ever: that would take a third of the time.
  await page.waitForFunction(() => performance.getEntriesByName('first-contentful-paint').length);
  await page.addStyleTag({ content: 'body { opacity: 0 }' });
  return page;
}

const endings: Parameters<AtEnd>[0][] = [];
const atFileEnd: AtEnd = (end) => void endings.push(end);
let shared: Program | undefined;

export async function endShared(): Promise<void> {
  shared = undefined;
  for (const end of endings.splice(0).reverse()) await end();
}

/**
 * For a test that needs no start of its own: the program of its file, at its list of controllers, with those of these
 * models, which are new. Only the program's own settings stay as the last test left them. A test that fails takes
 * the program with it.
 */
export async function shareProgram(...models: string[]): Promise<Program> {
  onTestFailed(endShared);
  if (shared) await tidyUp(shared);
  const program = (shared ??= await launch(new DataFolder(atFileEnd), [], atFileEnd));
  onTestFinished(() => expectNoErrors(program.window));
  for (const model of models) await controllersOf(program).plugIn(model);
  return program;
}

async function tidyUp({ window, control }: Program): Promise<void> {
  await control('/controllers', undefined, 'DELETE');
  await window.waitForURL(/#\/$/);
  await window.getByText('Select controller').waitFor();
  const isLeft = await window.evaluate(() => {
    (document.activeElement as HTMLElement | null)?.blur();
    return document.querySelector('[role=dialog], body > :not(#app)') !== null;
  });
  if (!isLeft) return;
  await window.reload();
  await window.getByRole('main').waitFor();
}
