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
import { firmwareUpdates, type ReportStatus } from '#main/devices/firmware/firmware-updates.ts';
import { awaitLibrary } from '#main/devices/firmware/hanging-libraries.ts';
import { runUpdateScript } from '#main/devices/firmware/update-worker.ts';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { forwardEventsToPage } from '#main/page/page-notices.ts';
import { appStore } from '#main/store/app-store.ts';
import { prepareNativeCalls } from '#main/support/native-library.ts';
import { ask } from '../controllers/bench.fixture.ts';
import type { UsbDescription } from '../controllers/identity.ts';
import { controllers, forgetControllers, plugIn, unplug } from '../controllers/index.ts';
import { attachUsb, detachUsb, type PlugRequest } from '../controllers/ports.ts';
import { driveAt, drives, plugInDrive, restartFromDrive, unplugDrive } from './drives.ts';

const system = vi.hoisted(() => ({ isSlow: false, emptyFile: '', cardLetters: [] as string[] }));
vi.mock('#main/devices/firmware/list-drives.ts', () => ({
  listDrives: async () => [
    ...system.cardLetters,
    ...((!system.isSlow && process.env.VELKORA_BENCH_DRIVES?.match(/[A-Z]/g)) || []),
  ],
}));
vi.mock('#main/devices/firmware/update-worker.ts', () => ({ runUpdateScript: vi.fn() }));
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
  /** Another edition, which looks the same as a drive. */
  twin?: string;
}

const wireless = 'Wireless';
/** The devices that restart as a drive, each with the only package that fits. */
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

/** The package that each controller has received, by its id. */
const installedPackages = new Map<string | undefined, string>();
const refusedPaths = new Set<string>();
const prompts = new Set<unknown>();
const UPDATE_TIME = 300;

vi.mocked(runUpdateScript).mockImplementation(async ({ data }, report) => {
  const { udisk, ufwPath } = data as Record<'udisk' | 'ufwPath', string>;
  const drive = driveAt(udisk)!;
  report({ ret: 1, progress: 0 });
  await sleep(UPDATE_TIME);
  installedPackages.set(drive.controller, basename(ufwPath));
  if (drive.fault.ending) return report({ ret: -5, progress: 50 });
  report({ ret: 1, progress: 100 });
  restartFromDrive(drive);
});

const passTime = (time: number): Promise<unknown> => vi.advanceTimersByTimeAsync(time);

async function until(condition: () => boolean, timeout = 60_000): Promise<void> {
  for (let elapsed = 0; !condition() && elapsed < timeout; elapsed += 25) await passTime(25);
}

beforeAll(async () => {
  forwardEventsToPage();
  followDevices();
  deviceEventEmitter.on('promptMsg', (prompt) => prompts.add(prompt));
  deviceEventEmitter.on('deviceEventForward', ({ eventName, deviceId }) => {
    if (eventName === 'SelectFileToUpdateCancelled') refusedPaths.add(deviceId);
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
const requestUpdate = (path: string): void => deviceEventEmitter.emitAny('reqQuickUpdate', path, undefined);
/** Requests the update of a controller that must be updated before it can be configured. */
const requestNeededUpdate = (path: string): void =>
  deviceEventEmitter.emitAny('reqQuickUpdateWithPrompt', path, undefined);

async function unplugAll(): Promise<void> {
  for (const { letter } of drives()) unplugDrive(letter);
  forgetControllers();
  await until(() => !appStore.getters.getDevices.length);
  for (const { deviceId } of appStore.getters.getDeviceUpdates)
    appStore.dispatch('removeDeviceUpdate', deviceId);
  installedPackages.clear();
  refusedPaths.clear();
}
afterEach(async () => {
  vi.restoreAllMocks();
  await unplugAll();
  prompts.clear();
});

const [z8m2, z8m2International] = models as [Model, Model];
const v6 = models.find(({ name }) => name === 'V6')!;

it('tells how the update of a drive will fail, and nothing else', () => {
  const { fault } = plugInDrive({ model: 'V6', mode: 'Wireless', ending: 'fails', at: 30 });
  expect(fault).toEqual({ ending: 'fails', at: 30 });
});

it('lets another edition wait until the first one has been flashed, however slow the system mounts its drive', async () => {
  const [first, second] = [z8m2International, z8m2].map(connect) as [Entry, Entry];
  await until(() => isLoaded(first.path) && isLoaded(second.path));
  requestUpdate(first.path);
  system.isSlow = true;
  await passTime(20_000);
  requestUpdate(second.path);
  await until(() => refusedPaths.has(second.path), 1000);
  expect(refusedPaths).toContain(second.path);
  system.isSlow = false;
  await until(() => installedPackages.has(first.id));
  await passTime(1000);
  requestUpdate(second.path);
  await until(() => installedPackages.has(second.id));
  expect([...installedPackages]).toEqual([
    [first.id, z8m2International.file],
    [second.id, z8m2.file],
  ]);
  await until(() => isLoaded(second.path));
  const versions = appStore.getters.getDevices.map(({ deviceId, fwVersion }) => [deviceId, fwVersion]);
  expect(Object.fromEntries(versions)).toEqual({ [first.path]: '8201', [second.path]: '8200' });
});

it('updates two editions in turn after one confirmation each', async () => {
  const pair = [z8m2International, z8m2].map(connect);
  await until(() => pair.every(({ path }) => isLoaded(path)));
  for (const { path } of pair) requestNeededUpdate(path);
  await until(() => installedPackages.size === 2);
  expect(pair.map(({ id }) => installedPackages.get(id))).toEqual([z8m2International.file, z8m2.file]);
  expect([...prompts]).toEqual(['FinishOtherUpdateFirst']);
});

it('remembers the package that a controller needs for a retry, whatever else is requested meanwhile', async () => {
  const [first, second] = [z8m2International, z8m2].map(connect) as [Entry, Entry];
  await until(() => isLoaded(first.path) && isLoaded(second.path));
  requestUpdate(first.path);
  await until(() => drives().length > 0);
  drives()[0]!.fault.ending = 'fails';
  await until(() => installedPackages.has(first.id));
  // The controller first stays connected as a drive, and is then unplugged.
  for (const wait of [600_000, 60_000]) {
    await passTime(wait);
    requestUpdate(second.path);
    await until(() => refusedPaths.has(second.path), 1000);
    expect(refusedPaths).toContain(second.path);
    refusedPaths.clear();
    for (const { letter } of drives()) unplugDrive(letter);
  }
  installedPackages.clear();
  plugInDrive({ model: 'Z8M2' });
  await until(() => installedPackages.size > 0);
  expect([...installedPackages.values()]).toEqual([z8m2International.file]);
});

it('lets another edition wait for an unidentified drive, but not for a headset', async () => {
  const [standard, renaTovalis] = models.filter(({ name }) => /^P6S(?! rec)/.test(name)) as [Model, Model];
  const isUpdated = async ({ id, path }: Entry): Promise<boolean> => {
    await until(() => isLoaded(path));
    refusedPaths.clear();
    requestUpdate(path);
    await until(() => refusedPaths.has(path) || installedPackages.has(id), 10_000);
    return installedPackages.has(id);
  };
  const first = connect(renaTovalis);
  system.isSlow = true;
  plugInDrive({ model: 'P6S' });
  await passTime(60_000);
  expect(await isUpdated(first)).toBe(false);
  system.isSlow = false;
  await until(() => installedPackages.size > 0);
  expect([...installedPackages]).toEqual([[undefined, standard.file]]);
  // The program serves one controller of this model at a time.
  const reconnected = () => controllers().find(({ assetsFolder }) => assetsFolder === 'P6S/White');
  await until(() => reconnected() !== undefined);
  unplug(reconnected()!.id);

  const unknownDevice: UsbDescription = {
    vendorId: 19530,
    productId: 16725,
    address: 90,
    productName: 'Headset',
  };
  const headset = { ...unknownDevice, address: 91, isHeadset: true } as const;
  onTestFinished(() => [unknownDevice, headset].forEach(detachUsb));
  attachUsb(headset);
  expect(await isUpdated(first)).toBe(true);
  await until(() => isLoaded(first.path));
  unplug(first.id);
  await until(() => !isLoaded(first.path));
  const second = connect(standard);
  // The system doesn't report this device as a headset, so it may still become a drive.
  attachUsb(unknownDevice);
  expect(await isUpdated(second)).toBe(false);
  await passTime(300_000);
  expect(await isUpdated(second)).toBe(true);
  expect([installedPackages.get(first.id), installedPackages.get(second.id)]).toEqual([
    renaTovalis.file,
    standard.file,
  ]);
  expect([...prompts]).toEqual(['FinishOtherUpdateFirst']);
});

it('finds a drive soon after it was mounted, however long that took', async () => {
  system.isSlow = true;
  plugInDrive({ model: 'V6' });
  await passTime(130_000);
  system.isSlow = false;
  await until(() => installedPackages.size > 0, 31_000);
  expect([...installedPackages.values()]).toEqual([v6.file]);
});

it('doesn’t mistake a device that is not mounted yet for an unplugged drive', async () => {
  const [standard, renaTovalis] = models.filter(({ name }) => /^P6S(?! rec)/.test(name)) as [Model, Model];
  const [{ path }, second] = [v6, renaTovalis].map(connect) as [Entry, Entry];
  await until(() => isLoaded(path) && isLoaded(second.path));
  requestUpdate(path);
  await until(() => drives().length > 0);
  unplugDrive(drives()[0]!.letter);
  await passTime(20_000);
  installedPackages.clear();
  system.isSlow = true;
  plugInDrive({ model: 'P6S' });
  await passTime(1000);
  requestUpdate(second.path);
  await passTime(1000);
  system.isSlow = false;
  await until(() => installedPackages.size > 0);
  expect([...installedPackages.values()]).toEqual([standard.file]);
  expect(refusedPaths).toContain(second.path);
  // Lets the device restart as a controller.
  await passTime(1000);
});

it('doesn’t let another edition wait for one that has reconnected without new firmware', async () => {
  const [standard, renaTovalis] = models.filter(({ name }) => /^P6S(?! rec)/.test(name)) as [Model, Model];
  const first = connect(standard);
  await until(() => isLoaded(first.path));
  const second = connect(renaTovalis);
  requestUpdate(first.path);
  await until(() => drives().length > 0);
  drives()[0]!.fault.ending = 'fails';
  await until(() => installedPackages.has(first.id) && isLoaded(second.path));
  unplugDrive(drives()[0]!.letter);
  connect(standard);
  await passTime(3000);
  requestUpdate(second.path);
  await until(() => installedPackages.has(second.id) || refusedPaths.size > 0);
  expect(installedPackages.get(second.id)).toBe(renaTovalis.file);
});

it('repeats the request to a busy controller, and reports a failure if it never restarts', async () => {
  const { id, path } = connect(v6);
  await until(() => isLoaded(path));
  ask('POST /controllers/ID/faults', { busyReplies: 1 }, { id });
  requestNeededUpdate(path);
  await until(() => installedPackages.has(id), 3000);
  expect(installedPackages.get(id)).toBe(v6.file);
  await until(() => isLoaded(path));
  ask('POST /controllers/ID/faults', { busyReplies: 1000 }, { id });
  requestNeededUpdate(path);
  await passTime(11_000);
  expect([...prompts]).toEqual(['UpdateFailedAndClickLinkToViewGuide']);
});

it('restarts no controller as a drive if a package that it may need is empty', async () => {
  const { path } = connect(v6);
  await until(() => isLoaded(path));
  system.emptyFile = 'QX_V6_DEVICE_V123_No_Key.ufw';
  requestNeededUpdate(path);
  await passTime(2000);
  expect(isLoaded(path)).toBe(true);
  expect([...prompts]).toEqual(['UpdateFailedAndClickLinkToViewGuide']);
  system.emptyFile = '';
});

it('keeps the note for a missing drive if the next update can’t start', async () => {
  const [first, second] = [z8m2International, z8m2].map(connect) as [Entry, Entry];
  await until(() => isLoaded(first.path) && isLoaded(second.path));
  requestNeededUpdate(first.path);
  await until(() => drives().length > 0);
  unplugDrive(drives()[0]!.letter);
  await passTime(400_000);
  system.emptyFile = z8m2.file;
  requestNeededUpdate(second.path);
  await until(() => prompts.has('UpdateFailedAndClickLinkToViewGuide'));
  system.emptyFile = '';
  plugInDrive({ model: 'Z8M2' });
  await until(() => installedPackages.size > 0);
  expect([...installedPackages.values()]).toEqual([z8m2International.file]);
});

it('remembers the package of an unplugged drive, also after another edition’s update', async () => {
  const [first, second] = [z8m2International, z8m2].map(connect) as [Entry, Entry];
  await until(() => isLoaded(first.path) && isLoaded(second.path));
  requestUpdate(first.path);
  await until(() => drives().length > 0);
  unplugDrive(drives()[0]!.letter);
  await passTime(400_000);
  requestUpdate(second.path);
  await until(() => installedPackages.has(second.id));
  await until(() => isLoaded(second.path));
  expect(installedPackages.get(second.id)).toBe(z8m2.file);
  installedPackages.clear();
  plugInDrive({ model: 'Z8M2' });
  await until(() => installedPackages.size > 0);
  expect([...installedPackages.values()]).toEqual([z8m2International.file]);
});

it('flashes a file that the player has picked only on one controller', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'picked-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'picked.ufw');
  writeFileSync(file, 'firmware');
  vi.spyOn(dialog, 'showOpenDialog').mockResolvedValue({ canceled: false, filePaths: [file] });
  const pick = (path: string) => deviceEventEmitter.emitAny('reqSelectFileToUpdate', path, undefined);
  const p6s = models.find(({ name }) => name === 'P6S')!;
  const [first, second] = [p6s, p6s].map(connect) as [Entry, Entry];
  await until(() => isLoaded(first.path));
  pick(first.path);
  await until(() => isLoaded(second.path));
  pick(second.path);
  await until(() => installedPackages.has(first.id));
  expect([...installedPackages.values()]).toEqual(['picked.ufw']);
  expect(refusedPaths).toContain(second.path);
});

it('sends a controller its last edit before it restarts as a drive', async () => {
  const { id, path } = plugIn({ model: 'P6S' });
  await until(() => isLoaded(path));
  const memory = () => ask('GET /controllers/ID/memory', {}, { id });
  const before = memory();
  const properties = { BasicInfo: { motor: { leftMotor: 1 } } };
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { properties });
  requestUpdate(path);
  await until(() => drives().length > 0);
  expect(memory()).not.toEqual(before);
});

it('makes no other native calls while the library flashes a controller, and loses no edit', async () => {
  const { id, path } = plugIn({ model: 'Z9XS' });
  await until(() => isLoaded(path));
  const calls = () =>
    (ask('GET /controllers/ID/log', {}, { id }) as { calls: { name: string }[] }).calls.map(
      ({ name }) => name,
    );
  ask('POST /controllers/ID/faults', { updateStatus: -13 }, { id });
  deviceEventEmitter.emitAny('reqQuickUpdate', path, undefined);
  requestUpdate(path);
  await passTime(100);
  const properties = { BasicInfo: { motor: { leftMotor: 1 } } };
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { properties });
  await passTime(100);
  expect(calls().at(-1)).toBe('TovaniUniDevice_UpdateFirmware');
  await passTime(500);
  expect(calls().at(-1)).toBe('TovaniUniDevice_SetVibrateLevel');
  // The update was requested twice.
  expect(calls().filter((name) => name === 'TovaniUniDevice_UpdateFirmware')).toHaveLength(1);
});

it('drops an update if its controller disconnects before its turn, and accepts the next request', async () => {
  const { id, path } = plugIn({ model: 'Z9XS' });
  await until(() => isLoaded(path));
  let endOther!: () => void;
  void firmwareUpdates.inTurn(() => new Promise<void>((resolve) => (endOther = resolve)));
  const request = async (): Promise<string | undefined> => {
    deviceEventEmitter.emitAny('reqQuickUpdate', path, undefined);
    await passTime(100);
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

it('accepts a new request as soon as an update has failed, while its script is still ending', async () => {
  let endings = 0;
  const run = async (_: unknown, report: ReportStatus): Promise<void> => {
    report(endings++ ? { ret: 1, progress: 100 } : { ret: -5, progress: 50 });
    await sleep(5000);
  };
  vi.mocked(runUpdateScript).mockImplementationOnce(run).mockImplementationOnce(run);
  for (const expectedStage of ['failed', 'done']) {
    const { id, path } = plugIn({ model: 'Z9Pro' });
    await until(() => isLoaded(path));
    requestUpdate(path);
    await until(() => stage() === expectedStage, 10_000);
    expect(stage()).toBe(expectedStage);
    unplug(id);
    await until(() => !isLoaded(path));
  }
});

it.each(['P6S', 'Z9XS'])(
  'doesn’t update a %s that has disconnected while the player was picking a file',
  async (model) => {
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
    await passTime(1000);
    expect(isLoaded(next.path)).toBe(true);
    requestUpdate(next.path);
    await until(() => stage() === 'done');
    expect(stage()).toBe('done');
  },
);

it('flashes a drive that is back at the letter where the library was hanging', async () => {
  vi.mocked(runUpdateScript).mockImplementationOnce(async (_, report, signal) => {
    report({ ret: 1, progress: 50 });
    await once(signal, 'abort');
    await awaitLibrary(DRIVE_LIBRARY, new Promise(() => undefined), 0);
  });
  const { letter } = plugInDrive({ model: 'V6' });
  await until(() => firmwareUpdates.isRunning);
  await passTime(1000);
  unplugDrive(letter);
  await passTime(3000);
  expect(plugInDrive({ model: 'V6' }).letter).toBe(letter);
  await until(() => installedPackages.size > 0, 100_000);
  expect([...installedPackages.values()]).toEqual([v6.file]);
});

it('lets other drives, but no controllers, wait for a drive that never identifies itself', async () => {
  const query = vi.spyOn(DriveLibrary.prototype, 'query').mockReturnValueOnce(new Promise(() => undefined));
  const { letter } = plugInDrive({ model: 'V6' });
  await until(() => query.mock.calls.length > 0);
  const { path } = plugIn({ model: 'Z9XS' });
  await until(() => isLoaded(path));
  requestUpdate(path);
  await until(() => stage() === 'done');
  expect(stage()).toBe('done');
  plugInDrive({ model: 'Z9CE' });
  // This controller must not restart: as a drive, it would have to wait, too.
  const next = connect(v6);
  await until(() => isLoaded(next.path));
  requestNeededUpdate(next.path);
  await passTime(60_000);
  expect(isLoaded(next.path)).toBe(true);
  expect([...prompts]).toEqual(['FinishOtherUpdateFirst']);
  expect([...installedPackages]).toEqual([]);
  unplugDrive(letter);
  await until(() => installedPackages.size > 1);
  expect([...installedPackages.values()]).toEqual(['QX_Z9CE_V233_Key.ufw', v6.file]);
});

it('flashes a controller beside a card reader that always answers too late', async () => {
  const { query } = DriveLibrary.prototype;
  system.cardLetters = ['C', 'D'];
  onTestFinished(() => void (system.cardLetters = []));
  vi.spyOn(DriveLibrary.prototype, 'query').mockImplementation(async function (this: DriveLibrary, letter) {
    const isCard = system.cardLetters.includes(letter);
    if (isCard) await sleep(12_000);
    return isCard ? { ret: -1, pid: '', vid: '' } : query.call(this, letter);
  });
  // The second controller only has to wait for one of the two cards, as the program knows by then that they are slow.
  for (const timeout of [60_000, 15_000]) {
    plugInDrive({ model: 'V6' });
    await until(() => installedPackages.size > 0, timeout);
    expect([...installedPackages.values()]).toEqual([v6.file]);
    installedPackages.clear();
    // After the update, the program still waits for the answer of a card.
    await passTime(15_000);
  }
});

it('starts no update after the window has closed', async () => {
  let tellKind!: (answer: DriveAnswer) => void;
  const answer = new Promise<DriveAnswer>((resolve) => (tellKind = resolve));
  const query = vi.spyOn(DriveLibrary.prototype, 'query').mockClear().mockReturnValueOnce(answer);
  plugInDrive({ model: 'V6' });
  await until(() => query.mock.calls.length > 0);
  driveService.stop();
  onTestFinished(() => driveService.start());
  tellKind({ ret: 0, pid: 'QX_V6_DEVICE', vid: '' });
  await passTime(1000);
  expect([...installedPackages]).toEqual([]);
});

it('flashes nothing with a hanging library after its update has failed', async () => {
  const { id, path } = plugIn({ model: 'Z9XS' });
  await until(() => isLoaded(path));
  ask('POST /controllers/ID/faults', { delayMs: 100_000 }, { id });
  const properties = { BasicInfo: { motor: { leftMotor: 1 } } };
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { properties });
  requestUpdate(path);
  await passTime(70_000);
  expect(stage()).toBe('failed');
  ask('POST /controllers/ID/faults', {}, { id });
  await passTime(200_000);
  const { calls } = ask('GET /controllers/ID/log', {}, { id }) as { calls: { name: string }[] };
  expect(calls.map(({ name }) => name)).not.toContain('TovaniUniDevice_UpdateFirmware');
});

/** The times between the two requests, in ms. */
const DELAYS = [0, 400, 3000];

it.each(models)('$name and any other device each get their own firmware', async (first) => {
  const failures: string[] = [];
  for (const second of models)
    for (const delay of DELAYS) {
      const pair = [first, second].map(connect);
      // The program serves some models one at a time. So the second controller may only appear when the first has
      // restarted.
      await until(() => pair.every(({ path }) => isLoaded(path)), 1500);
      for (const [index, { path }] of pair.entries()) {
        await passTime(index * delay);
        await until(() => isLoaded(path));
        requestUpdate(path);
      }
      const results = () =>
        pair.map(({ id, path }) => (refusedPaths.has(path) ? 'refused' : installedPackages.get(id)));
      await until(() => !results().includes(undefined));
      const isRefused = first.twin === second.name && delay < 1000;
      const expected = [first.file, isRefused ? 'refused' : second.file];
      if (String(results()) !== String(expected))
        failures.push(`${second.name} after ${delay} ms: ${results().join(', ')}`);
      await unplugAll();
    }
  expect(failures).toEqual([]);
  expect([...prompts]).toEqual(first.twin ? ['FinishOtherUpdateFirst'] : []);
});
