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
import { runWorker } from './update-worker.ts';

const { folder } = vi.hoisted(() => ({ folder: { path: '' } }));
vi.mock('../../support/dfu-path.ts', () => ({ getDfuPath: (name: string) => join(folder.path, name) }));

log.transports.console.level = false;
folder.path = mkdtempSync(join(tmpdir(), 'scripts-'));
afterEach(() => vi.useRealTimers());
afterAll(() => rmSync(folder.path, { recursive: true }));

const events: unknown[] = [];
const act = vi.fn();
mainEventBus.on('UDiskUpgradeProgressChange', ({ progress }) => events.push(progress));
mainEventBus.on('UDiskUpgradeFinished', ({ ret }) => events.push(ret));

/** Runs a script that posts this and then goes on as it says. */
function run(messages: object[], then: string, order?: object, signal?: AbortSignal): Promise<void> {
  events.length = 0;
  const posts = messages.map((message) => `parentPort.postMessage(${JSON.stringify(message)});`);
  const code = `const { parentPort } = require('node:worker_threads');\n${posts.join('\n')}\n${then}`;
  writeFileSync(join(folder.path, 'script.cjs'), code);
  updateLedger.ask('A', false);
  return firmwareUpdates.start('A', {}, (tell, silence) =>
    runWorker({ script: 'script.cjs', library: 'library', act, order }, tell, signal ?? silence),
  );
}

const half = { ret: 1, progress: 50 };
const whole = { ret: 1, progress: 100 };

it.each([
  ['its end counts, and nothing after it', [half, whole, { ret: -5, progress: 0 }], '', [50, 0]],
  ['a failure is told', [half, { ret: -5, progress: 50 }], '', [50, -5]],
  ['a wish can tell the failure', [{ action: 'UDiskUpgradeError', payload: { ret: -7 } }], '', [-7]],
  ['a wish can tell the success', [half, { action: 'UpgradeSuccess' }], '', [50, 0]],
  ['it breaks off', [], 'process.exit(0)', [-99]],
  ['it has an error', [], "throw new Error('library')", [-99]],
])('when %s', async (_, messages, then, expected) => {
  await run(messages, then);
  expect(events).toEqual(expected);
});

it('passes on what else a script tells', async () => {
  await run([{ action: 'GamepadState', payload: { gamepadState: [128] } }, whole], '');
  expect(act.mock.calls).toEqual([['GamepadState', { gamepadState: [128] }]]);
});

/** Another controller is to come as a drive. */
function sendOff(updates = updateLedger): void {
  const note = { UdiskProductName: 'V6', UDiskVersionId: '', Type: '', ManualPackagePath: '' };
  const record = { deviceId: 'B', device: {}, state: {} } as DeviceRecord;
  updates.letLeave(updates.ask('B', false)!, record, note, false);
}

it('is under way from the moment that the controller is sent off', async () => {
  await run([whole], '');
  expect(firmwareUpdates.isRunning).toBe(false);
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  const first = run([whole], '');
  await expect.poll(() => firmwareUpdates.isRunning).toBe(true);
  sendOff();
  await first;
  expect(firmwareUpdates.isRunning, 'another one is on its way').toBe(true);
  // The computer's clock was an hour fast.
  vi.setSystemTime(Date.now() - 3_600_000);
  vi.advanceTimersByTime(10_000);
  expect(firmwareUpdates.isRunning).toBe(false);
});

it('gives the next order to the same thread until that is done, as its library may still call it', async () => {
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

it('takes nothing that a thread says after an update for the next one’s', async () => {
  for (const [answer, result] of [
    [whole, 0],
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

it('gives up a script that says nothing any more, and the next one gets its turn', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const hanging = run([half], 'setInterval(() => {}, 1000);');
  await expect.poll(() => events).toEqual([50]);
  expect(firmwareUpdates.isRunning).toBe(true);
  vi.advanceTimersByTime(59_000);
  expect(events).toEqual([50]);
  vi.advanceTimersByTime(1000);
  await hanging;
  expect(events).toEqual([50, -99]);
  expect(firmwareUpdates.isRunning).toBe(false);
  await run([whole], '');
  expect(events).toEqual([0]);
});

/** A thread is within its library from the first of these files to the second. */
const [begun, returned, brought] = ['begun', 'returned', 'brought'].map((name) => join(folder.path, name));
/** Blocks the thread, as a library does, until this script of another process has ended. */
const blockWith = (script: string): string =>
  `require('node:child_process').execFileSync(process.execPath, ['-e', ${JSON.stringify(script)}]);`;
const hang = blockWith(`
  const { existsSync, writeFileSync } = require('node:fs');
  writeFileSync(${JSON.stringify(begun)}, '');
  const wait = () => existsSync(${JSON.stringify(returned)}) || performance.now() > 10_000 || setTimeout(wait, 100);
  wait();`);

async function runHanging(script: string, order?: object): Promise<void> {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'setTimeout'] });
  for (const file of [begun!, returned!]) rmSync(file, { force: true });
  const hanging = run([half], script, order);
  await expect.poll(() => existsSync(begun!) && events).toEqual([50]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(events).toEqual([50, -99]);
  await vi.advanceTimersByTimeAsync(5000);
  await hanging;
  vi.useRealTimers();
}

it('goes on without a library that hangs, and gives it no other firmware until it has returned', async () => {
  await runHanging(hang);
  await run([whole], '');
  expect(events).toEqual([-99]);
  writeFileSync(returned!, '');
  await expect.poll(() => run([whole], '').then(() => events)).toEqual([0]);
});

it('has a thread that hangs carry out no order when it returns', async () => {
  const bring = `require('node:fs').writeFileSync(${JSON.stringify(brought)}, '')`;
  await runHanging(`parentPort.on('message', () => ${bring}); ${hang}`, {});
  writeFileSync(returned!, '');
  await sleep(500);
  expect(existsSync(brought!)).toBe(false);
});

it('waits for a library that hangs only until its controller has gone', async () => {
  const gone = new AbortController();
  const begin = performance.now();
  const hanging = run([half], blockWith('setTimeout(() => {}, 3000)'), undefined, gone.signal);
  await expect.poll(() => events).toEqual([50]);
  gone.abort();
  await hanging;
  expect(events).toEqual([50, -99]);
  expect(performance.now() - begin).toBeLessThan(2500);
});

it('lets the program end once no controller is on its way, and then keeps it no more', async () => {
  vi.useFakeTimers();
  vi.resetModules();
  const { firmwareUpdates: updates } = await import('./firmware-updates.ts');
  const { updateLedger: devices } = await import('./update-ledger.ts');
  const ended = vi.fn();
  sendOff(devices);
  void updates.finish().then(ended);
  await vi.advanceTimersByTimeAsync(9000);
  expect(ended).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  expect(ended).toHaveBeenCalled();
  devices.beginDrive({ productName: 'V6', versionId: '' });
  expect(updates.isRunning).toBe(false);
});
