import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import type { Job } from '#main/devices/firmware/update-worker.ts';
import type { Tell } from '#main/devices/firmware/firmware-updates.ts';

const system = vi.hoisted(() => ({
  isSlow: false,
  runWorker: undefined as unknown as (job: Job, tell: Tell) => Promise<void>,
}));
vi.mock('#main/devices/firmware/list-drives.ts', () => ({
  listDrives: async () => (!system.isSlow && process.env.VELKORA_BENCH_DRIVES?.match(/[A-Z]/g)) || [],
}));
vi.mock('#main/devices/firmware/update-worker.ts', () => ({
  runWorker: (job: Job, tell: Tell) => system.runWorker(job, tell),
}));
// Each package holds its own name, and none is damaged.
vi.mock('node:fs/promises', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  readFile: async (file: string) => Buffer.from(basename(file) === 'digests.json' ? '{}' : basename(file)),
}));

const pass = (time: number): Promise<unknown> => vi.advanceTimersByTimeAsync(time);

async function until(isSo: () => boolean, longest = 60_000): Promise<void> {
  for (let passed = 0; !isSo() && passed < longest; passed += 25) await pass(25);
  expect(isSo()).toBe(true);
}

/** A start of the program, with whatever is plugged in before. */
async function start(stateFile: string, plugIn: (bench: Bench) => void) {
  vi.clearAllTimers();
  vi.resetModules();
  process.env.VELKORA_BENCH_DRIVES = '';
  system.isSlow = false;
  const bench = await loadBench();
  const { startPersistence } = await import('#main/store/persist-state.ts');
  const { appStore } = await import('#main/store/app-store.ts');
  const { deviceEventEmitter } = await import('#main/events/event-channels.ts');
  const { followDevices } = await import('#main/devices/present-devices.ts');
  const { controllerServices } = await import('#main/controller-services.ts');
  const { prepareNativeCalls } = await import('#main/support/native-library.ts');
  await prepareNativeCalls();
  const prompts: unknown[] = [];
  startPersistence(stateFile);
  followDevices();
  deviceEventEmitter.on('promptMsg', (prompt) => prompts.push(prompt));
  plugIn(bench);
  for (const { start: begin } of controllerServices) void begin();
  const isLoaded = (path: string): boolean =>
    appStore.getters.getDevices.some(({ deviceId }) => deviceId === path);
  const update = async (path: string): Promise<void> => {
    await until(() => isLoaded(path));
    deviceEventEmitter.emitAny('reqQuickUpdateWithPrompt', path, undefined);
  };
  return { ...bench, prompts, update };
}

type Bench = Awaited<ReturnType<typeof loadBench>>;
const loadBench = async () => ({
  ...(await import('./drives.ts')),
  ...(await import('../controllers/index.ts')),
  ...(await import('../controllers/bench.fixture.ts')),
});

/** By the controllers' ids. One that was a drive when the program started has none. */
const taken = new Map<string | undefined, string>();
/** Where an update stands still, in per cent. */
let standstill: number | undefined;
let progress = -1;

function bringFirmware({ driveAt, restartFromDrive }: Bench): void {
  system.runWorker = async ({ data }, tell) => {
    const { udisk, ufwPath } = data as Record<'udisk' | 'ufwPath', string>;
    const drive = driveAt(udisk)!;
    for (progress = 0; progress <= 100; progress += 50) {
      if (progress === standstill) return new Promise(() => undefined);
      tell({ ret: 1, progress });
      await sleep(100);
    }
    taken.set(drive.controller, basename(ufwPath));
    restartFromDrive(drive);
  };
}

let stateFile: string;
beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'broken-off-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  stateFile = join(folder, 'state.json');
  taken.clear();
  standstill = undefined;
  progress = -1;
  vi.useFakeTimers();
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue(europe);
});
afterEach(() => void vi.restoreAllMocks().useRealTimers());

/** Two editions of one model. Nobody who has forgotten which one a drive is would bring it the first one's. */
const one = {
  request: { model: 'Z8M2', firmware: '5700', reportRate: 100 },
  file: 'Z8Mlite2_V82_2026-04-23.ufw',
};
const other = { request: { ...one.request, firmware: '5701' }, file: 'Z8Mlite2_V182_2026-04-24.ufw' };
const europe = { timeZone: 'Europe/Berlin' } as Intl.ResolvedDateTimeFormatOptions;

/** When the program ends, and what the controller is at its next start. */
const moments = [
  ['before it is asked to leave', 'controller'],
  ['when it has just left', 'drive soon'],
  ['when it is back, and no drive yet', 'drive'],
  ['while it takes its firmware', 'drive'],
  ['before its end is noted', 'controller'],
] as const;

it.each(moments)(
  'brings a controller its own firmware, and the other edition, too, when the program ends %s',
  async (moment, next) => {
    let path = '';
    const first = await start(stateFile, ({ plugIn }) => ({ path } = plugIn(one.request)));
    bringFirmware(first);
    system.isSlow = moment.includes('no drive yet');
    standstill = moment.startsWith('while') ? 50 : undefined;
    await first.update(path);
    await until(() => !first.controllers().length);
    if (system.isSlow) await until(() => first.drives().length > 0);
    if (standstill) await until(() => progress === standstill);
    if (moment.endsWith('noted')) await until(() => taken.size > 0);

    taken.clear();
    standstill = undefined;
    const ids: string[] = [];
    const paths: string[] = [];
    const second = await start(stateFile, ({ plugIn, plugInDrive }) => {
      const requests = next === 'controller' ? [other.request, one.request] : [other.request];
      for (const entry of requests.map(plugIn)) {
        ids.push(entry.id);
        paths.push(entry.path);
      }
      if (next === 'drive') plugInDrive({ model: 'Z8M2' });
      if (next === 'drive soon') setTimeout(() => plugInDrive({ model: 'Z8M2' }), 3000);
    });
    bringFirmware(second);
    // The player asks again until it works.
    for (const [index, id] of ids.entries())
      for (let tries = 0; !taken.has(id) && tries < 12; tries++) {
        await second.update(paths[index]!);
        await pass(30_000);
      }
    expect([...taken.values()].sort()).toEqual([one.file, other.file].sort());
    expect(taken.get(ids[0])).toBe(other.file);
    expect(new Set(second.prompts)).toEqual(new Set(['FinishOtherUpdateFirst']));
  },
);

it('sends no controller off when that can’t be noted', async () => {
  let path = '';
  const { update, prompts, controllers } = await start(stateFile, ({ plugIn }) => {
    ({ path } = plugIn(one.request));
  });
  mkdirSync(`${stateFile}.new`);
  await update(path);
  await pass(5000);
  expect(prompts).toEqual(['UpdateFailed']);
  expect(controllers()).toHaveLength(1);
});
