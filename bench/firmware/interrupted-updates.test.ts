import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import type { Job } from '#main/devices/firmware/update-worker.ts';
import type { ReportStatus } from '#main/devices/firmware/firmware-updates.ts';
import { removeFolder } from '../remove-folder.ts';

type RunUpdate = (job: Job, report: ReportStatus) => Promise<void>;
const script = vi.hoisted(() => ({ run: undefined as unknown as RunUpdate }));
vi.mock('#main/devices/firmware/list-drives.ts', () => ({
  listDrives: async () => process.env.VELKORA_BENCH_DRIVES?.match(/[A-Z]/g) ?? [],
}));
vi.mock('#main/devices/firmware/update-worker.ts', () => ({
  runUpdateScript: ((job, report) => script.run(job, report)) satisfies RunUpdate,
}));
vi.mock('node:fs/promises', async (importOriginal) => {
  const { readPackage } = await import('./packages.fixture.ts');
  return { ...(await importOriginal<object>()), readFile: async (file: string) => readPackage(file) };
});

const passTime = (time: number): Promise<unknown> => vi.advanceTimersByTimeAsync(time);

async function until(condition: () => boolean, timeout = 60_000): Promise<void> {
  for (let elapsed = 0; !condition() && elapsed < timeout; elapsed += 25) await passTime(25);
  expect(condition()).toBe(true);
}

/** Starts the program. The one that ran before is killed, and leaves nothing but its state file. */
async function start(plugIn: (bench: Bench) => unknown) {
  vi.clearAllTimers();
  vi.resetModules();
  process.env.VELKORA_BENCH_DRIVES = '';
  const bench = await loadBench();
  simulateUpdates(bench);
  const { startPersistence } = await import('#main/store/persist-state.ts');
  const { appStore } = await import('#main/store/app-store.ts');
  const { deviceEventEmitter } = await import('#main/events/event-channels.ts');
  const { followDevices } = await import('#main/devices/present-devices.ts');
  const { controllerServices } = await import('#main/controller-services.ts');
  const { prepareNativeCalls } = await import('#main/support/native-library.ts');
  await prepareNativeCalls();
  const { dialog } = await import('electron');
  const prompts: unknown[] = [];
  startPersistence(stateFile);
  followDevices();
  deviceEventEmitter.on('promptMsg', (prompt) => prompts.push(prompt));
  plugIn(bench);
  for (const { start: startService } of controllerServices) void startService();
  const isLoaded = (path: string): boolean =>
    appStore.getters.getDevices.some(({ deviceId }) => deviceId === path);
  const update = async (path: string): Promise<void> => {
    await until(() => isLoaded(path));
    deviceEventEmitter.emitAny('reqQuickUpdateWithPrompt', path, undefined);
  };
  const pickFile = async (path: string, file: string): Promise<void> => {
    vi.spyOn(dialog, 'showOpenDialog').mockResolvedValue({ canceled: false, filePaths: [file] });
    await until(() => isLoaded(path));
    deviceEventEmitter.emitAny('reqSelectFileToUpdate', path, undefined);
  };
  return { ...bench, prompts, update, pickFile };
}

type Bench = Awaited<ReturnType<typeof loadBench>>;
const loadBench = async () => ({
  ...(await import('./drives.ts')),
  ...(await import('../controllers/index.ts')),
  ...(await import('../controllers/bench.fixture.ts')),
});

/** By the ids of the controllers. One that was a drive when the program started has no id. */
const installedPackages = new Map<string | undefined, string>();
let progress: number | undefined;

function simulateUpdates({ driveAt, restartFromDrive }: Bench): void {
  script.run = async ({ data }, report) => {
    const { udisk, ufwPath } = data as Record<'udisk' | 'ufwPath', string>;
    const drive = driveAt(udisk)!;
    for (progress = 0; progress <= 100; progress += 50) {
      report({ ret: 1, progress });
      await sleep(100);
    }
    installedPackages.set(drive.controller, basename(ufwPath));
    restartFromDrive(drive);
  };
}

let stateFile: string;
beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'interrupted-'));
  // The state file may still be being written.
  onTestFinished(() => removeFolder(folder));
  stateFile = join(folder, 'state.json');
  installedPackages.clear();
  progress = undefined;
  vi.useFakeTimers();
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue(europe);
});
afterEach(() => void vi.restoreAllMocks().useRealTimers());

/** Two editions that look the same as drives. Without its note, the program would confuse their packages. */
const standard = {
  request: { model: 'Z8M2', firmware: '5700', reportRate: 100 },
  file: 'Z8Mlite2_V82_2026-04-23.ufw',
};
const international = {
  request: { ...standard.request, firmware: '5701' },
  file: 'Z8Mlite2_V182_2026-04-24.ufw',
};
const europe = { timeZone: 'Europe/Berlin' } as Intl.ResolvedDateTimeFormatOptions;

/** When the program is killed, and what the controller is when it starts again. */
const moments: [string, (bench: Bench) => boolean, 'controller' | 'drive' | 'drive soon'][] = [
  ['before the controller has disconnected', ({ controllers }) => !controllers().length, 'controller'],
  ['when the controller has just disconnected', ({ controllers }) => !controllers().length, 'drive soon'],
  ['before the system has mounted the drive', ({ drives }) => drives().length > 0, 'drive'],
  ['while the drive is being flashed', () => progress === 50, 'drive'],
  ['before the result is saved', () => installedPackages.size > 0, 'controller'],
];

it.each(moments)(
  'flashes both editions with their own firmware if the program is killed %s',
  async (_, isReached, next) => {
    let path = '';
    const first = await start(({ plugIn }) => ({ path } = plugIn(standard.request)));
    await first.update(path);
    await until(() => isReached(first));

    installedPackages.clear();
    const present: { id: string; path: string }[] = [];
    const { update, prompts } = await start(({ plugIn, unplug, plugInDrive }) => {
      // The first controller is back at the same port.
      const first = plugIn(standard.request);
      present.push(plugIn(international.request));
      if (next === 'controller') return present.push(first);
      unplug(first.id);
      setTimeout(() => plugInDrive({ model: 'Z8M2' }), next === 'drive' ? 0 : 3000);
    });
    // The player repeats the request until it succeeds.
    for (const { id, path } of present)
      for (let tries = 0; !installedPackages.has(id) && tries < 12; tries++) {
        await update(path);
        await passTime(30_000);
      }
    expect([...installedPackages.values()].sort()).toEqual([standard.file, international.file].sort());
    expect(installedPackages.get(present[0]!.id)).toBe(international.file);
    expect([...new Set(prompts)]).toEqual(next === 'controller' ? [] : ['FinishOtherUpdateFirst']);
  },
);

it('doesn’t flash a picked file again if the program was killed meanwhile', async () => {
  let path = '';
  const { pickFile } = await start(({ plugIn }) => {
    ({ path } = plugIn({ model: 'P6S', assetsFolder: 'P6S/RenaTovalis' }));
  });
  const picked = join(dirname(stateFile), 'picked.ufw');
  writeFileSync(picked, 'firmware');
  await pickFile(path, picked);
  await until(() => progress === 0);
  await start(({ plugInDrive }) => plugInDrive({ model: 'P6S' }));
  await until(() => installedPackages.size > 0);
  expect([...installedPackages.values()]).toEqual(['P6S_RM3427_RenaTovalis_V1181_2026_07_14.ufw']);
});

it('restarts no controller as a drive if that can’t be saved', async () => {
  let path = '';
  const { update, prompts, controllers } = await start(({ plugIn }) => {
    ({ path } = plugIn(standard.request));
  });
  mkdirSync(`${stateFile}.new`);
  await update(path);
  await passTime(5000);
  expect(prompts).toEqual(['UpdateFailedAndClickLinkToViewGuide']);
  expect(controllers()).toHaveLength(1);
});
