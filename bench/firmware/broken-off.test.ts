import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import type { Job } from '#main/devices/firmware/update-worker.ts';
import type { Tell } from '#main/devices/firmware/firmware-updates.ts';
import { removeFolder } from '../remove-folder.ts';

type Bring = (job: Job, tell: Tell) => Promise<void>;
const script = vi.hoisted(() => ({ run: undefined as unknown as Bring }));
vi.mock('#main/devices/firmware/list-drives.ts', () => ({
  listDrives: async () => process.env.VELKORA_BENCH_DRIVES?.match(/[A-Z]/g) ?? [],
}));
vi.mock('#main/devices/firmware/update-worker.ts', () => ({
  runWorker: ((job, tell) => script.run(job, tell)) satisfies Bring,
}));
vi.mock('node:fs/promises', async (importOriginal) => {
  const { readPackage } = await import('./packages.fixture.ts');
  return { ...(await importOriginal<object>()), readFile: async (file: string) => readPackage(file) };
});

const pass = (time: number): Promise<unknown> => vi.advanceTimersByTimeAsync(time);

async function until(isSo: () => boolean, longest = 60_000): Promise<void> {
  for (let passed = 0; !isSo() && passed < longest; passed += 25) await pass(25);
  expect(isSo()).toBe(true);
}

/** Whatever ran before ends on the spot, and leaves nothing but its file. */
async function start(plugIn: (bench: Bench) => unknown) {
  vi.clearAllTimers();
  vi.resetModules();
  process.env.VELKORA_BENCH_DRIVES = '';
  const bench = await loadBench();
  bringFirmware(bench);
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
  for (const { start: begin } of controllerServices) void begin();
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

/** By the controllers' ids. One that was a drive when the program started has none. */
const taken = new Map<string | undefined, string>();
let progress: number | undefined;

function bringFirmware({ driveAt, restartFromDrive }: Bench): void {
  script.run = async ({ data }, tell) => {
    const { udisk, ufwPath } = data as Record<'udisk' | 'ufwPath', string>;
    const drive = driveAt(udisk)!;
    for (progress = 0; progress <= 100; progress += 50) {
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
  // The state may still be on its way there.
  onTestFinished(() => removeFolder(folder));
  stateFile = join(folder, 'state.json');
  taken.clear();
  progress = undefined;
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
const moments: [string, (bench: Bench) => boolean, 'controller' | 'drive' | 'drive soon'][] = [
  ['before it has left', ({ controllers }) => !controllers().length, 'controller'],
  ['when it has just left', ({ controllers }) => !controllers().length, 'drive soon'],
  ['when it is back, and no drive yet', ({ drives }) => drives().length > 0, 'drive'],
  ['while it takes its firmware', () => progress === 50, 'drive'],
  ['before its end is noted', () => taken.size > 0, 'controller'],
];

it.each(moments)(
  'brings a controller its own firmware, and the other edition, too, when the program ends %s',
  async (_, isReached, next) => {
    let path = '';
    const first = await start(({ plugIn }) => ({ path } = plugIn(one.request)));
    await first.update(path);
    await until(() => isReached(first));

    taken.clear();
    const present: { id: string; path: string }[] = [];
    const { update, prompts } = await start(({ plugIn, unplug, plugInDrive }) => {
      // The first one has the same address again.
      const first = plugIn(one.request);
      present.push(plugIn(other.request));
      if (next === 'controller') return present.push(first);
      unplug(first.id);
      setTimeout(() => plugInDrive({ model: 'Z8M2' }), next === 'drive' ? 0 : 3000);
    });
    // The player asks again until it works.
    for (const { id, path } of present)
      for (let tries = 0; !taken.has(id) && tries < 12; tries++) {
        await update(path);
        await pass(30_000);
      }
    expect([...taken.values()].sort()).toEqual([one.file, other.file].sort());
    expect(taken.get(present[0]!.id)).toBe(other.file);
    expect([...new Set(prompts)]).toEqual(next === 'controller' ? [] : ['FinishOtherUpdateFirst']);
  },
);

it('brings no picked file again over which the program has ended', async () => {
  let path = '';
  const { pickFile } = await start(({ plugIn }) => {
    ({ path } = plugIn({ model: 'P6S', assetsFolder: 'P6S/RenaTovalis' }));
  });
  const picked = join(dirname(stateFile), 'picked.ufw');
  writeFileSync(picked, 'firmware');
  await pickFile(path, picked);
  await until(() => progress === 0);
  await start(({ plugInDrive }) => plugInDrive({ model: 'P6S' }));
  await until(() => taken.size > 0);
  expect([...taken.values()]).toEqual(['P6S_RM3427_RenaTovalis_V1181_2026_07_14.ufw']);
});

it('sends no controller off when that can’t be noted', async () => {
  let path = '';
  const { update, prompts, controllers } = await start(({ plugIn }) => {
    ({ path } = plugIn(one.request));
  });
  mkdirSync(`${stateFile}.new`);
  await update(path);
  await pass(5000);
  expect(prompts).toEqual(['UpdateFailedAndClickLinkToViewGuide']);
  expect(controllers()).toHaveLength(1);
});
