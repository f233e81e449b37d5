import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { mainEventBus } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { firmwareUpdates } from './firmware-updates.ts';
import { updateLedger } from './update-ledger.ts';
import { runUpdateScript } from './update-worker.ts';

const { folder } = vi.hoisted(() => ({ folder: { path: '' } }));
vi.mock('../../support/dfu-path.ts', () => ({ getDfuPath: (name: string) => join(folder.path, name) }));

log.transports.console.level = false;
folder.path = mkdtempSync(join(tmpdir(), 'scripts-'));
afterEach(() => vi.useRealTimers());
afterAll(() => rmSync(folder.path, { recursive: true }));

const events: unknown[] = [];
const onAction = vi.fn();
mainEventBus.on('UDiskUpgradeProgressChange', ({ progress }) => events.push(progress));
mainEventBus.on('UDiskUpgradeFinished', ({ ret }) => events.push(ret));

/** Updates a controller with a script that posts these messages, and then runs the rest of its code. */
function run(messages: object[], rest: string, order?: object, signal?: AbortSignal): Promise<void> {
  events.length = 0;
  const posts = messages.map((message) => `parentPort.postMessage(${JSON.stringify(message)});`);
  const code = `const { parentPort } = require('node:worker_threads');\n${posts.join('\n')}\n${rest}`;
  writeFileSync(join(folder.path, 'script.cjs'), code);
  updateLedger.request('A', { isInDialog: false });
  return firmwareUpdates.start('A', {}, (report, silenceSignal) =>
    runUpdateScript(
      { script: 'script.cjs', library: 'library', onAction, order },
      report,
      signal ?? silenceSignal,
    ),
  );
}

const halfDone = { ret: 1, progress: 50 };
const done = { ret: 1, progress: 100 };

it.each([
  ['it goes on after its end', [halfDone, done, { ret: -5, progress: 0 }], '', [50, 0]],
  ['it fails', [halfDone, { ret: -5, progress: 50 }], '', [50, -5]],
  ['an action reports the failure', [{ action: 'UDiskUpgradeError', payload: { ret: -7 } }], '', [-7]],
  ['an action reports the success', [halfDone, { action: 'UpgradeSuccess' }], '', [50, 0]],
  ['it breaks off', [], 'process.exit(0)', [-99]],
  ['it has an error', [], "throw new Error('library')", [-99]],
])('reports one end when %s', async (_, messages, rest, expected) => {
  await run(messages, rest);
  expect(events).toEqual(expected);
});

it('passes on the other actions of a script', async () => {
  await run([{ action: 'GamepadState', payload: { gamepadState: [128] } }, done], '');
  expect(onAction.mock.calls).toEqual([['GamepadState', { gamepadState: [128] }]]);
});

/** Has another controller restart as a drive. */
function restartOther(ledger = updateLedger): void {
  const needs = { UdiskProductName: 'V6', UDiskVersionId: '', Type: '', ManualPackagePath: '' };
  const record = { deviceId: 'B', device: {}, state: {} } as DeviceRecord;
  ledger.claimNextDrive(ledger.request('B', { isInDialog: false })!, record, needs, false);
}

it('counts as running from the moment that a controller is told to restart', async () => {
  await run([done], '');
  expect(firmwareUpdates.isRunning).toBe(false);
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  const first = run([done], '');
  await expect.poll(() => firmwareUpdates.isRunning).toBe(true);
  restartOther();
  await first;
  expect(firmwareUpdates.isRunning, 'the other controller is restarting').toBe(true);
  // Setting the computer's clock back by an hour changes no timeout.
  vi.setSystemTime(Date.now() - 3_600_000);
  vi.advanceTimersByTime(10_000);
  expect(firmwareUpdates.isRunning).toBe(false);
});

it('sends further orders to the same thread until it reports a success, as its library may still call it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const answers = [{ ret: -5, progress: 50 }, { action: 'UpgradeSuccess' }];
  const script = `const answers = ${JSON.stringify(answers)};
    parentPort.on('message', () => parentPort.postMessage(answers.shift()));`;
  for (const result of [-5, 0, -5, 0]) {
    const update = run([], script, {});
    await expect.poll(() => vi.getTimerCount()).toBe(1);
    vi.advanceTimersByTime(1000);
    await expect.poll(() => events).toEqual([result]);
    vi.advanceTimersByTime(5000);
    await update;
  }
});

it('counts no late message of a thread for the next update', async () => {
  for (const [answer, result] of [
    [done, 0],
    [{ ret: -5, progress: 50 }, -5],
  ] as const) {
    const script = `parentPort.on('message', () => {
      parentPort.postMessage(${JSON.stringify(answer)});
      setTimeout(() => parentPort.postMessage({ action: 'UpgradeSuccess' }), 200);
    });`;
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    const update = run([], script, {});
    await expect.poll(() => vi.getTimerCount()).toBe(1);
    vi.advanceTimersByTime(1000);
    await expect.poll(() => events).toEqual([result]);
    vi.advanceTimersByTime(5000);
    await update;
    vi.useRealTimers();
    await sleep(400);
  }
});

it('flashes nothing for an update that was given up before its script starts or gets its order', async () => {
  onAction.mockClear();
  const flash = (file: string): string => `parentPort.postMessage({ action: 'Flash', payload: ${file} });
    parentPort.postMessage({ action: 'UpgradeSuccess' });`;
  await run([], flash("'first'"), undefined, AbortSignal.abort());
  expect(events).toEqual([-99]);

  const script = `parentPort.on('message', ({ file }) => { ${flash('file')} });`;
  const givingUp = new AbortController();
  const givenUp = run([halfDone], script, { file: 'second' }, givingUp.signal);
  await expect.poll(() => events).toEqual([50]);
  givingUp.abort();
  await givenUp;
  await run([], script, { file: 'third' });
  expect(events).toEqual([0]);
  expect(onAction.mock.calls).toEqual([['Flash', 'third']]);
});

it('gives up a script that reports no progress, and runs the next one', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const hanging = run([halfDone], 'setInterval(() => {}, 1000);');
  await expect.poll(() => events).toEqual([50]);
  expect(firmwareUpdates.isRunning).toBe(true);
  vi.advanceTimersByTime(59_000);
  expect(events).toEqual([50]);
  vi.advanceTimersByTime(1000);
  await hanging;
  expect(events).toEqual([50, -99]);
  expect(firmwareUpdates.isRunning).toBe(false);
  await run([done], '');
  expect(events).toEqual([0]);
});

/** Files by which threads and tests tell each other that a library has begun to hang, may return, or has flashed. */
const [begun, returned, flashed] = ['begun', 'returned', 'flashed'].map((name) => join(folder.path, name));
/** Code that blocks its thread, as a library does, until another process has run this script. */
const blockWith = (script: string): string =>
  `require('node:child_process').execFileSync(process.execPath, ['-e', ${JSON.stringify(script)}]);`;
const hang = blockWith(`
  const { existsSync, writeFileSync } = require('node:fs');
  writeFileSync(${JSON.stringify(begun)}, '');
  const wait = () => existsSync(${JSON.stringify(returned)}) || performance.now() > 10_000 || setTimeout(wait, 100);
  wait();`);

/** Runs a script whose library hangs, until the update has been given up. */
async function runHanging(script: string, order?: object): Promise<void> {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'setTimeout'] });
  for (const file of [begun!, returned!]) rmSync(file, { force: true });
  const hanging = run([halfDone], script, order);
  await expect.poll(() => existsSync(begun!) && events).toEqual([50]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(events).toEqual([50, -99]);
  await vi.advanceTimersByTimeAsync(5000);
  await hanging;
  vi.useRealTimers();
}

it('goes on without a library that hangs, and gives it no other firmware until it has returned', async () => {
  await runHanging(hang);
  await run([done], '');
  expect(events).toEqual([-99]);
  writeFileSync(returned!, '');
  await expect.poll(() => run([done], '').then(() => events)).toEqual([0]);
});

it('lets a thread that has hung carry out no order afterwards', async () => {
  const flash = `require('node:fs').writeFileSync(${JSON.stringify(flashed)}, '')`;
  await runHanging(`parentPort.on('message', () => ${flash}); ${hang}`, {});
  writeFileSync(returned!, '');
  await sleep(500);
  expect(existsSync(flashed!)).toBe(false);
});

it('stops waiting for a hanging library when its controller has disconnected', async () => {
  const disconnected = new AbortController();
  const startTime = performance.now();
  const hanging = run([halfDone], blockWith('setTimeout(() => {}, 3000)'), undefined, disconnected.signal);
  await expect.poll(() => events).toEqual([50]);
  disconnected.abort();
  await hanging;
  expect(events).toEqual([50, -99]);
  expect(performance.now() - startTime).toBeLessThan(2500);
});

it('lets the program end once no controller is restarting, and starts no update after that', async () => {
  vi.useFakeTimers();
  vi.resetModules();
  const { firmwareUpdates: updates } = await import('./firmware-updates.ts');
  const { updateLedger: ledger } = await import('./update-ledger.ts');
  const ended = vi.fn();
  restartOther(ledger);
  void updates.finish().then(ended);
  await vi.advanceTimersByTimeAsync(9000);
  expect(ended).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  expect(ended).toHaveBeenCalled();
  ledger.startUpdatesOfKind({ productName: 'V6', versionId: '' });
  expect(updates.isRunning).toBe(false);
});
