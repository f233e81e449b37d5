import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { dialog, type OpenDialogReturnValue } from 'electron';
import { afterAll, afterEach, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { controllerServices } from '#main/controller-services.ts';
import { followDevices } from '#main/devices/present-devices.ts';
import { DRIVE_LIBRARY, DriveLibrary, type DriveAnswer } from '#main/devices/firmware/drive-library.ts';
import { driveService } from '#main/devices/firmware/drive-service.ts';
import { firmwareUpdates, type Tell } from '#main/devices/firmware/firmware-updates.ts';
import { awaitLibrary } from '#main/devices/firmware/hanging-libraries.ts';
import { runWorker } from '#main/devices/firmware/update-worker.ts';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { startWindowBridge } from '#main/page/page-notices.ts';
import { appStore } from '#main/store/app-store.ts';
import { prepareNativeCalls } from '#main/support/native-library.ts';
import { ask } from '../controllers/bench.fixture.ts';
import type { UsbDescription } from '../controllers/identity.ts';
import { controllers, forgetControllers, plugIn, unplug } from '../controllers/index.ts';
import { attachUsb, detachUsb, type PlugRequest } from '../controllers/ports.ts';
import { driveAt, drives, plugInDrive, restartFromDrive, unplugDrive } from './drives.ts';

const system = vi.hoisted(() => ({ isSlow: false, emptyFile: '' }));
vi.mock('#main/devices/firmware/list-drives.ts', () => ({
  listDrives: async () => (!system.isSlow && process.env.VELKORA_BENCH_DRIVES?.match(/[A-Z]/g)) || [],
}));
vi.mock('#main/devices/firmware/update-worker.ts', () => ({ runWorker: vi.fn() }));
vi.mock('node:fs/promises', async (importOriginal) => {
  const { readPackage } = await import('./packages.fixture.ts');
  const readFile = async (file: string) =>
    basename(file) === system.emptyFile ? Buffer.alloc(0) : readPackage(file);
  return { ...(await importOriginal<object>()), readFile };
});

interface Model {
  name: string;
  request: PlugRequest;
  file: string;
  /** Another edition. As drives, nothing tells the two apart. */
  twin?: string;
}

const wireless = 'Wireless';
/** What becomes a drive, each with the one package that is its own. */
const models: readonly Model[] = [
  {
    name: 'Z8M2',
    request: { model: 'Z8M2', firmware: '5700' },
    file: 'Z8Mlite2_V82_2026-04-23.ufw',
    twin: 'Z8M2 International',
  },
  {
    name: 'Z8M2 International',
    request: { model: 'Z8M2', firmware: '5701' },
    file: 'Z8Mlite2_V182_2026-04-24.ufw',
    twin: 'Z8M2',
  },
  {
    name: 'P6S',
    request: { model: 'P6S' },
    file: 'P6S_RM3427_V1180_2026_07_14.ufw',
    twin: 'P6S RenaTovalis',
  },
  {
    name: 'P6S RenaTovalis',
    request: { model: 'P6S', assetsFolder: 'P6S/RenaTovalis' },
    file: 'P6S_RM3427_RenaTovalis_V1181_2026_07_14.ufw',
    twin: 'P6S',
  },
  ...(
    [
      ['Z8M2 receiver', { model: 'Z8M2', mode: wireless }, 'Z8M_2_LITE_DOG_V28_2025_11_05.ufw'],
      ['P6S receiver', { model: 'P6S', mode: wireless }, 'P6S_DOG_RM3432_V32_2026_06_24.ufw'],
      ['Z9Pro receiver', { model: 'Z9Pro', mode: wireless }, 'Burn_QMT-Q619450_2977_V10_250917a.ufw'],
      ['Z8MPro receiver', { model: 'Z8MPro', mode: wireless }, 'Burn_QMT-Q619450_2977_V10_250917a.ufw'],
      ['V6', { model: 'V6', productId: 0x101d }, 'QX_V6_DEVICE_V123_Key.ufw'],
      ['V6 with other sticks', { model: 'V6', productId: 0x1053 }, 'QX_V6_ADC_DEVICE_V352_Key.ufw'],
      ['V6 receiver', { model: 'V6', mode: wireless }, 'QX_V6_Dongle_V121_Key.ufw'],
      ['Z9Lite', { model: 'Z9Lite' }, 'Z9_Lite_V193_Key.ufw'],
      ['Z9CE', { model: 'Z9CE' }, 'QX_Z9CE_V233_Key.ufw'],
      ['H5ProCE', { model: 'H5ProCE' }, 'QX_H5_Pro_CE_DV_V219_Key.ufw'],
      ['H5ProCE receiver', { model: 'H5ProCE', mode: wireless }, 'QX_H5_Pro_CE_DG_V134_Key.ufw'],
      ['W4_8K', { model: 'W4_8K' }, 'QX_W4_DV_V113_Key.ufw'],
      ['W4_8K receiver', { model: 'W4_8K', mode: wireless }, 'QX_W4_DG_V105_Key.ufw'],
    ] as const
  ).map(([name, request, file]) => ({ name, request, file })),
];

/** By the controllers' ids. */
const taken = new Map<string | undefined, string>();
const refused = new Set<string>();
const prompts = new Set<unknown>();
const UPDATE = 300;

vi.mocked(runWorker).mockImplementation(async ({ data }, tell) => {
  const { udisk, ufwPath } = data as Record<'udisk' | 'ufwPath', string>;
  const drive = driveAt(udisk)!;
  tell({ ret: 1, progress: 0 });
  await sleep(UPDATE);
  taken.set(drive.controller, basename(ufwPath));
  if (drive.fault.ending) return tell({ ret: -5, progress: 50 });
  tell({ ret: 1, progress: 100 });
  restartFromDrive(drive);
});

const pass = (time: number): Promise<unknown> => vi.advanceTimersByTimeAsync(time);

async function until(isSo: () => boolean, longest = 60_000): Promise<void> {
  for (let passed = 0; !isSo() && passed < longest; passed += 25) await pass(25);
}

beforeAll(async () => {
  startWindowBridge();
  followDevices();
  deviceEventEmitter.on('promptMsg', (prompt) => prompts.add(prompt));
  deviceEventEmitter.on('deviceEventForward', ({ eventName, deviceId }) => {
    if (eventName === 'SelectFileToUpdateCancelled') refused.add(deviceId);
  });
  for (const { start } of controllerServices) await start();
  await prepareNativeCalls();
  vi.useFakeTimers();
});
afterAll(() => void vi.useRealTimers());

const isLoaded = (path: string): boolean =>
  appStore.getters.getDevices.some(({ deviceId }) => deviceId === path);

type Entry = ReturnType<typeof plugIn>;
const connect = ({ request }: Model) => plugIn({ ...request, reportRate: 100 });
const update = (path: string): void => deviceEventEmitter.emitAny('reqQuickUpdate', path, undefined);
/** Of a controller that must be updated first. */
const confirm = (path: string): void =>
  deviceEventEmitter.emitAny('reqQuickUpdateWithPrompt', path, undefined);

async function clear(): Promise<void> {
  for (const { letter } of drives()) unplugDrive(letter);
  forgetControllers();
  await until(() => !appStore.getters.getDevices.length);
  for (const { deviceId } of appStore.getters.getDeviceUpdates)
    appStore.dispatch('removeDeviceUpdate', deviceId);
  taken.clear();
  refused.clear();
}
afterEach(async () => {
  await clear();
  prompts.clear();
});

const [internal, international] = models as [Model, Model];
const v6 = models.find(({ name }) => name === 'V6')!;

it('lets the other edition wait until a slow system has made a drive of the first, and that has its firmware', async () => {
  const [one, other] = [international, internal].map(connect) as [Entry, Entry];
  await until(() => isLoaded(one.path) && isLoaded(other.path));
  update(one.path);
  system.isSlow = true;
  await pass(20_000);
  update(other.path);
  await until(() => refused.has(other.path), 1000);
  expect(refused).toContain(other.path);
  system.isSlow = false;
  await until(() => taken.has(one.id));
  await pass(1000);
  update(other.path);
  await until(() => taken.has(other.id));
  expect([...taken]).toEqual([
    [one.id, international.file],
    [other.id, internal.file],
  ]);
  await until(() => isLoaded(other.path));
  const versions = appStore.getters.getDevices.map(({ deviceId, fwVersion }) => [deviceId, fwVersion]);
  expect(Object.fromEntries(versions)).toEqual({ [one.path]: '8201', [other.path]: '8200' });
});

it('updates two editions in turn whose players have confirmed it, and asks neither again', async () => {
  const pair = [international, internal].map(connect);
  await until(() => pair.every(({ path }) => isLoaded(path)));
  for (const { path } of pair) confirm(path);
  await until(() => taken.size === 2);
  expect(pair.map(({ id }) => taken.get(id))).toEqual([international.file, internal.file]);
  expect([...prompts]).toEqual(['FinishOtherUpdateFirst']);
});

it('keeps what a controller needs for its next try, whoever asks meanwhile', async () => {
  const [one, other] = [international, internal].map(connect) as [Entry, Entry];
  await until(() => isLoaded(one.path) && isLoaded(other.path));
  update(one.path);
  await until(() => drives().length > 0);
  drives()[0]!.fault.ending = 'fails';
  await until(() => taken.has(one.id));
  // It stays a drive, and then it is pulled out.
  for (const wait of [600_000, 60_000]) {
    await pass(wait);
    update(other.path);
    await until(() => refused.has(other.path), 1000);
    expect(refused).toContain(other.path);
    refused.clear();
    for (const { letter } of drives()) unplugDrive(letter);
  }
  taken.clear();
  plugInDrive({ model: 'Z8M2' });
  await until(() => taken.size > 0);
  expect([...taken.values()]).toEqual([international.file]);
});

it('lets another edition wait until it is known what takes firmware there, and not for a headset', async () => {
  const [standard, renaTovalis] = models.filter(({ name }) => /^P6S(?! rec)/.test(name)) as [Model, Model];
  const isServed = async ({ id, path }: Entry): Promise<boolean> => {
    await until(() => isLoaded(path));
    refused.clear();
    update(path);
    await until(() => refused.has(path) || taken.has(id), 10_000);
    return taken.has(id);
  };
  const one = connect(renaTovalis);
  system.isSlow = true;
  plugInDrive({ model: 'P6S' });
  await pass(60_000);
  expect(await isServed(one)).toBe(false);
  system.isSlow = false;
  await until(() => taken.size > 0);
  expect([...taken]).toEqual([[undefined, standard.file]]);
  // Only one of this model is served at a time.
  const back = () => controllers().find(({ assetsFolder }) => assetsFolder === 'P6S/White');
  await until(() => back() !== undefined);
  unplug(back()!.id);

  const headset: UsbDescription = { vendorId: 19530, productId: 16725, address: 90, productName: 'Headset' };
  const known = { ...headset, address: 91, isHeadset: true } as const;
  onTestFinished(() => [headset, known].forEach(detachUsb));
  attachUsb(known);
  expect(await isServed(one)).toBe(true);
  await until(() => isLoaded(one.path));
  unplug(one.id);
  await until(() => !isLoaded(one.path));
  const other = connect(standard);
  // For all that the system tells, this one may still become a drive.
  attachUsb(headset);
  expect(await isServed(other)).toBe(false);
  await pass(300_000);
  expect(await isServed(other)).toBe(true);
  expect([taken.get(one.id), taken.get(other.id)]).toEqual([renaTovalis.file, standard.file]);
  expect([...prompts]).toEqual(['FinishOtherUpdateFirst']);
});

it('finds a drive soon after the system has made it, however long that took', async () => {
  system.isSlow = true;
  plugInDrive({ model: 'V6' });
  await pass(130_000);
  system.isSlow = false;
  await until(() => taken.size > 0, 31_000);
  expect([...taken.values()]).toEqual([v6.file]);
});

it('takes what has come, and is no drive yet, for none that was pulled out', async () => {
  const [standard, renaTovalis] = models.filter(({ name }) => /^P6S(?! rec)/.test(name)) as [Model, Model];
  const [{ path }, other] = [v6, renaTovalis].map(connect) as [Entry, Entry];
  await until(() => isLoaded(path) && isLoaded(other.path));
  update(path);
  await until(() => drives().length > 0);
  unplugDrive(drives()[0]!.letter);
  await pass(20_000);
  taken.clear();
  system.isSlow = true;
  plugInDrive({ model: 'P6S' });
  await pass(1000);
  update(other.path);
  await pass(1000);
  system.isSlow = false;
  await until(() => taken.size > 0);
  expect([...taken.values()]).toEqual([standard.file]);
  expect(refused).toContain(other.path);
  // It comes back as a controller.
  await pass(1000);
});

it('keeps no other edition waiting for one that is back without firmware, and is not served yet', async () => {
  const [standard, renaTovalis] = models.filter(({ name }) => /^P6S(?! rec)/.test(name)) as [Model, Model];
  const one = connect(standard);
  await until(() => isLoaded(one.path));
  const other = connect(renaTovalis);
  update(one.path);
  await until(() => drives().length > 0);
  drives()[0]!.fault.ending = 'fails';
  await until(() => taken.has(one.id) && isLoaded(other.path));
  unplugDrive(drives()[0]!.letter);
  connect(standard);
  await pass(3000);
  update(other.path);
  await until(() => taken.has(other.id) || refused.size > 0);
  expect(taken.get(other.id)).toBe(renaTovalis.file);
});

it('asks a busy controller again, and says so when it never leaves', async () => {
  const { id, path } = connect(v6);
  await until(() => isLoaded(path));
  ask('POST /controllers/ID/faults', { busyReplies: 1 }, '', id);
  confirm(path);
  await until(() => taken.has(id), 3000);
  expect(taken.get(id)).toBe(v6.file);
  await until(() => isLoaded(path));
  ask('POST /controllers/ID/faults', { busyReplies: 1000 }, '', id);
  confirm(path);
  await pass(11_000);
  expect([...prompts]).toEqual(['UpdateFailedAndClickLinkToViewGuide']);
});

it('asks no controller to leave when a file that it may need is empty', async () => {
  const { path } = connect(v6);
  await until(() => isLoaded(path));
  system.emptyFile = 'QX_V6_DEVICE_V123_No_Key.ufw';
  confirm(path);
  await pass(2000);
  expect(isLoaded(path)).toBe(true);
  expect([...prompts]).toEqual(['UpdateFailedAndClickLinkToViewGuide']);
  system.emptyFile = '';
});

it('notes nothing for an update that can’t begin, as an earlier drive may still come', async () => {
  const [one, other] = [international, internal].map(connect) as [Entry, Entry];
  await until(() => isLoaded(one.path) && isLoaded(other.path));
  confirm(one.path);
  await until(() => drives().length > 0);
  unplugDrive(drives()[0]!.letter);
  await pass(400_000);
  system.emptyFile = internal.file;
  confirm(other.path);
  await until(() => prompts.has('UpdateFailedAndClickLinkToViewGuide'));
  system.emptyFile = '';
  plugInDrive({ model: 'Z8M2' });
  await until(() => taken.size > 0);
  expect([...taken.values()]).toEqual([international.file]);
});

it('knows what one needs that was pulled out in the middle, also after the other edition’s update', async () => {
  const [one, other] = [international, internal].map(connect) as [Entry, Entry];
  await until(() => isLoaded(one.path) && isLoaded(other.path));
  update(one.path);
  await until(() => drives().length > 0);
  unplugDrive(drives()[0]!.letter);
  await pass(400_000);
  update(other.path);
  await until(() => taken.has(other.id));
  await until(() => isLoaded(other.path));
  expect(taken.get(other.id)).toBe(internal.file);
  taken.clear();
  plugInDrive({ model: 'Z8M2' });
  await until(() => taken.size > 0);
  expect([...taken.values()]).toEqual([international.file]);
});

it('brings a file that the player has picked to one controller alone', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'picked-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'picked.ufw');
  writeFileSync(file, 'firmware');
  vi.spyOn(dialog, 'showOpenDialog').mockResolvedValue({ canceled: false, filePaths: [file] });
  const pick = (path: string) => deviceEventEmitter.emitAny('reqSelectFileToUpdate', path, undefined);
  const p6s = models.find(({ name }) => name === 'P6S')!;
  const [one, other] = [p6s, p6s].map(connect) as [Entry, Entry];
  await until(() => isLoaded(one.path));
  pick(one.path);
  await until(() => isLoaded(other.path));
  pick(other.path);
  await until(() => taken.has(one.id));
  expect([...taken.values()]).toEqual(['picked.ufw']);
  expect(refused).toContain(other.path);
});

it('has a controller take its last edit before it becomes a drive', async () => {
  const { id, path } = plugIn({ model: 'P6S' });
  await until(() => isLoaded(path));
  const memory = () => ask('GET /controllers/ID/memory', {}, '', id);
  const before = memory();
  const properties = { BasicInfo: { motor: { leftMotor: 1 } } };
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { properties });
  update(path);
  await until(() => drives().length > 0);
  expect(memory()).not.toEqual(before);
});

it('lets nothing else call a controller while its library brings firmware, and loses no edit', async () => {
  const { id, path } = plugIn({ model: 'Z9XS' });
  await until(() => isLoaded(path));
  const calls = () =>
    (ask('GET /controllers/ID/log', {}, '', id) as { calls: { name: string }[] }).calls.map(
      ({ name }) => name,
    );
  ask('POST /controllers/ID/faults', { updateStatus: -13 }, '', id);
  deviceEventEmitter.emitAny('reqQuickUpdate', path, undefined);
  update(path);
  await pass(100);
  const properties = { BasicInfo: { motor: { leftMotor: 1 } } };
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { properties });
  await pass(100);
  expect(calls().at(-1)).toBe('TovaniUniDevice_UpdateFirmware');
  await pass(500);
  expect(calls().at(-1)).toBe('TovaniUniDevice_SetVibrateLevel');
  // It was asked for twice.
  expect(calls().filter((name) => name === 'TovaniUniDevice_UpdateFirmware')).toHaveLength(1);
});

it('updates no controller as it is that has left before its turn, and takes the next request for it', async () => {
  const { id, path } = plugIn({ model: 'Z9XS' });
  await until(() => isLoaded(path));
  let endOther!: () => void;
  void firmwareUpdates.inTurn(() => new Promise<void>((resolve) => (endOther = resolve)));
  const request = async (): Promise<string | undefined> => {
    deviceEventEmitter.emitAny('reqQuickUpdate', path, undefined);
    await pass(100);
    return appStore.getters.getDeviceUpdates[0]?.stage;
  };
  expect(await request()).toBe('awaited');
  unplug(id);
  await until(() => !isLoaded(path));
  expect(appStore.getters.getDeviceUpdates[0]?.stage).toBe('failed');
  plugIn({ model: 'Z9XS' });
  await until(() => isLoaded(path));
  expect(await request()).toBe('awaited');
  endOther();
  await until(() => appStore.getters.getDeviceUpdates[0]?.stage === 'done');
});

const stage = (): string | undefined => appStore.getters.getDeviceUpdates[0]?.stage;

it('takes a new request as soon as an update has failed, while its script still clears up', async () => {
  let endings = 0;
  const run = async (_: unknown, tell: Tell): Promise<void> => {
    tell(endings++ ? { ret: 1, progress: 100 } : { ret: -5, progress: 50 });
    await sleep(5000);
  };
  vi.mocked(runWorker).mockImplementationOnce(run).mockImplementationOnce(run);
  for (const end of ['failed', 'done']) {
    const { id, path } = plugIn({ model: 'Z9Pro' });
    await until(() => isLoaded(path));
    update(path);
    await until(() => stage() === end, 10_000);
    expect(stage()).toBe(end);
    unplug(id);
    await until(() => !isLoaded(path));
  }
});

it.each(['P6S', 'Z9XS'])('updates no %s that has left while its player picks a file', async (model) => {
  let pick!: (result: OpenDialogReturnValue) => void;
  const picked = new Promise<OpenDialogReturnValue>((resolve) => (pick = resolve));
  vi.spyOn(dialog, 'showOpenDialog').mockReturnValueOnce(picked);
  const { id, path } = plugIn({ model });
  await until(() => isLoaded(path));
  deviceEventEmitter.emitAny('reqSelectFileToUpdate', path, undefined);
  unplug(id);
  await until(() => !isLoaded(path));
  expect(stage()).toBe('failed');
  const next = plugIn({ model });
  await until(() => isLoaded(next.path));
  pick({ canceled: false, filePaths: ['picked.ufw'] });
  await pass(1000);
  expect(isLoaded(next.path)).toBe(true);
  update(next.path);
  await until(() => stage() === 'done');
  expect(stage()).toBe('done');
});

it('brings a controller its firmware that is back where the library hung at it', async () => {
  vi.mocked(runWorker).mockImplementationOnce(async (_, tell, signal) => {
    tell({ ret: 1, progress: 50 });
    await once(signal, 'abort');
    await awaitLibrary(DRIVE_LIBRARY, new Promise(() => undefined), 0);
  });
  const { letter } = plugInDrive({ model: 'V6' });
  await until(() => firmwareUpdates.isRunning);
  await pass(1000);
  unplugDrive(letter);
  await pass(3000);
  expect(plugInDrive({ model: 'V6' }).letter).toBe(letter);
  await until(() => taken.size > 0, 100_000);
  expect([...taken.values()]).toEqual([v6.file]);
});

it('keeps no controller waiting for a drive that never says what it is, but other drives until that has gone', async () => {
  const query = vi.spyOn(DriveLibrary.prototype, 'query').mockReturnValueOnce(new Promise(() => undefined));
  const { letter } = plugInDrive({ model: 'V6' });
  await until(() => query.mock.calls.length > 0);
  const { path } = plugIn({ model: 'Z9XS' });
  await until(() => isLoaded(path));
  update(path);
  await until(() => stage() === 'done');
  expect(stage()).toBe('done');
  plugInDrive({ model: 'Z9CE' });
  // As a drive, it would be of no use.
  const next = connect(v6);
  await until(() => isLoaded(next.path));
  confirm(next.path);
  await pass(60_000);
  expect(isLoaded(next.path)).toBe(true);
  expect([...prompts]).toEqual(['FinishOtherUpdateFirst']);
  expect([...taken]).toEqual([]);
  unplugDrive(letter);
  await until(() => taken.size > 1);
  expect([...taken.values()]).toEqual(['QX_Z9CE_V233_Key.ufw', v6.file]);
});

it('begins no update once the window has closed', async () => {
  let tellKind!: (answer: DriveAnswer) => void;
  const answer = new Promise<DriveAnswer>((resolve) => (tellKind = resolve));
  const query = vi.spyOn(DriveLibrary.prototype, 'query').mockClear().mockReturnValueOnce(answer);
  plugInDrive({ model: 'V6' });
  await until(() => query.mock.calls.length > 0);
  driveService.stop();
  onTestFinished(() => driveService.start());
  tellKind({ ret: 0, pid: 'QX_V6_DEVICE', vid: '' });
  await pass(1000);
  expect([...taken]).toEqual([]);
});

it('has a library that hangs bring nothing after the update has failed', async () => {
  const { id, path } = plugIn({ model: 'Z9XS' });
  await until(() => isLoaded(path));
  ask('POST /controllers/ID/faults', { delayMs: 100_000 }, '', id);
  const properties = { BasicInfo: { motor: { leftMotor: 1 } } };
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { properties });
  update(path);
  await pass(70_000);
  expect(stage()).toBe('failed');
  ask('POST /controllers/ID/faults', {}, '', id);
  await pass(200_000);
  const { calls } = ask('GET /controllers/ID/log', {}, '', id) as { calls: { name: string }[] };
  expect(calls.map(({ name }) => name)).not.toContain('TovaniUniDevice_UpdateFirmware');
});

/** Between the two requests. */
const DISTANCES = [0, 400, 3000];

it.each(models)('$name and any other one get each their own firmware', async (first) => {
  const wrong: string[] = [];
  for (const second of models)
    for (const distance of DISTANCES) {
      const pair = [first, second].map(connect);
      // Of some models, the second one is only served when the first has left.
      await until(() => pair.every(({ path }) => isLoaded(path)), 1500);
      for (const [index, { path }] of pair.entries()) {
        await pass(index * distance);
        await until(() => isLoaded(path));
        update(path);
      }
      const results = () => pair.map(({ id, path }) => (refused.has(path) ? 'refused' : taken.get(id)));
      await until(() => !results().includes(undefined));
      const isRefused = first.twin === second.name && distance < 1000;
      const expected = [first.file, isRefused ? 'refused' : second.file];
      if (String(results()) !== String(expected))
        wrong.push(`${second.name} after ${distance} ms: ${results().join(', ')}`);
      await clear();
    }
  expect(wrong).toEqual([]);
  expect([...prompts]).toEqual(first.twin ? ['FinishOtherUpdateFirst'] : []);
});
