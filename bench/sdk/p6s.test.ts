import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { dialog } from 'electron';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { PlainObject } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { sleep } from '#common/times.ts';
import { updateLedger } from '#main/devices/firmware/update-ledger.ts';
import { deviceEventEmitter, type DeviceEventName } from '#main/events/event-channels.ts';
import { appStore } from '#main/store/app-store.ts';
import { log } from '#main/support/log.ts';
import { plugIn, unplug } from '../controllers/index.ts';
import { controllerById } from '../controllers/ports.ts';
import { system } from '../desktop/system.ts';
import {
  askController,
  changedRecords,
  connect,
  storedDevice,
  recordsOf,
  pageMocks,
  useDrivers,
} from './drivers.fixture.ts';

useDrivers();

const save = (path: string, profileIndex: ProfileSlot, properties: PlainObject): void =>
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { profileIndex, properties });

it('sends no edit to another slot, whatever else is going on', async () => {
  const first = await connect('P6S');
  askController(first.id, 'POST change', { slot: '3' });
  unplug(first.id);
  await expect.poll(() => storedDevice(first.path)).toBeUndefined();
  const memoryBefore = recordsOf(first.id);

  const { id, path } = plugIn({ model: 'P6S' });
  await expect.poll(() => storedDevice(path)?.currentProfileIndex).toBe(3);
  expect(storedDevice(path)).toMatchObject({
    profileLoadingState: { 1: true, 2: true, 3: false, 4: true, Shift: true },
    profile1: { Screen: { brightness: 50 } },
    profile3: { ProfileName: '' },
  });
  expect(storedDevice(path)?.profile1).not.toHaveProperty('Sticks');
  for (let round = 0; round < 200; round++) {
    const reportRate = round % 2 ? 1000 : 500;
    save(path, 3, { BasicInfo: { motor: { leftMotor: round % 4 } }, GlobalSetting: { reportRate } });
    if (round % 40 === 0) await sleep(20);
    if (round === 100) askController(id, 'POST change', { slot: '2' });
  }
  const slots = () => Object.values(storedDevice(path)!.profileLoadingState!);
  await expect.poll(slots).not.toContain(true);
  await expect.poll(() => storedDevice(path)?.currentProfileIndex).toBe(2);
  await expect.poll(() => changedRecords(memoryBefore, recordsOf(id))).toEqual([]);

  save(path, 3, { BasicInfo: { motor: { leftMotor: 1 } } });
  save(path, 1, { Screen: { brightness: 70 }, GamepadInfo: { sleepTime: 5 } });
  save(path, 'Shift', { Sticks: { Left: { rawEnabled: true } }, ProfileName: 'Schicht' });
  const edited = ['GamepadParam', 'ScreenBrightness', '3 VibrateLevel'];
  const editedInShift = ['Shift StickAdvanceConfig 0', 'Shift ProfileName'];
  await expect
    .poll(() => changedRecords(memoryBefore, recordsOf(id)).sort())
    .toEqual([...edited, ...editedInShift].sort());
});

it('opens the slot that the player has selected last, on the page or on the controller', async () => {
  const { id, path } = await connect('P6S');
  const open = (profileIndex: ProfileSlot): void =>
    deviceEventEmitter.emitAny('reqSwitchProfile', path, { profileIndex });
  open(2);
  open(4);
  await expect.poll(() => controllerById(id)?.openSlot).toBe(4);
  askController(id, 'POST change', { slot: '3' });
  await expect.poll(() => storedDevice(path)?.currentProfileIndex).toBe(3);

  // The controller is too busy to follow the page before the player switches to another slot on it.
  askController(id, 'POST faults', { busyReplies: 3 });
  open(1);
  await sleep(20);
  askController(id, 'POST change', { slot: '4' });
  await expect.poll(() => storedDevice(path)?.currentProfileIndex).toBe(4);
  await sleep(200);
  expect([controllerById(id)?.openSlot, storedDevice(path)?.currentProfileIndex]).toEqual([4, 4]);
  askController(id, 'POST change', { slot: '3' });
  await expect.poll(() => storedDevice(path)?.currentProfileIndex).toBe(3);

  askController(id, 'POST faults', { busyReplies: 10 });
  open(1);
  await expect.poll(() => pageMocks.prompts.mock.calls).toEqual([['ReportRateSwitchFailed']]);
  expect(storedDevice(path)?.currentProfileIndex).toBe(3);
});

it('finds the open slot of a plain controller, and switches from there without an error', async () => {
  const first = await connect('P6S');
  askController(first.id, 'POST change', { slot: '3' });
  unplug(first.id);
  await expect.poll(() => storedDevice(first.path)).toBeUndefined();
  const { id, path } = await connect('P6S', { isPlain: true });
  const openSlots = () => [controllerById(id)?.openSlot, storedDevice(path)?.currentProfileIndex];
  await expect.poll(openSlots).toEqual([3, 3]);
  for (const [profileIndex, number] of [
    [2, 2],
    ['Shift', 5],
    [4, 4],
  ] as const) {
    deviceEventEmitter.emitAny('reqSwitchProfile', path, { profileIndex });
    await expect.poll(openSlots).toEqual([number, profileIndex]);
  }
  askController(id, 'POST change', { slot: '1' });
  await expect.poll(openSlots).toEqual([1, 1]);
  expect(pageMocks.prompts).not.toHaveBeenCalled();
});

it('stays in the slot that the player has opened on it, although the reply to the page’s switch got lost', async () => {
  const { id, path } = await connect('P6S', { isPlain: true });
  const openSlots = () => [controllerById(id)?.openSlot, storedDevice(path)?.currentProfileIndex];
  askController(id, 'POST faults', { dropReplies: 2 });
  deviceEventEmitter.emitAny('reqSwitchProfile', path, { profileIndex: 2 });
  // By now the program would have repeated the switch, but it sends less to a silent controller.
  await sleep(900);
  expect(openSlots()).toEqual([2, 2]);
  askController(id, 'POST change', { slot: '1' });
  await sleep(1000);
  expect(openSlots()).toEqual([1, 1]);
});

it('refuses a macro that can’t be stored, and changes nothing', async () => {
  const { id, path } = await connect('P6S');
  const [memoryBefore, shown] = [recordsOf(id), storedDevice(path)?.profile1];
  const steps = Array.from({ length: 12 }, () => ({ key: 'CRO', hold: 10, delay: 10_000 }));
  const key = { keyType: 'Macro', keyName: 'Macro', mapKeys: [] };
  save(path, 1, { KeyProfiles: { FL1: { key, macro: { steps } } } });
  expect(pageMocks.prompts.mock.calls).toEqual([['ImportProfileErrorContent']]);
  expect(storedDevice(path)?.profile1).toEqual(shown);
  await sleep(100);
  expect(recordsOf(id)).toEqual(memoryBefore);
});

it('doesn’t serve a second controller while the library only reaches the first, and serves it right after', async () => {
  const first = await connect('P6S');
  const second = plugIn({ model: 'P6S' });
  const memoryBefore = recordsOf(second.id);
  const logged = vi.spyOn(log, 'info');
  await expect.poll(() => logged.mock.calls.map(([, path]) => path)).toContain(second.path);
  expect(appStore.getters.getLoadingDevices).toEqual([]);
  const keys = ['CIR', 'CRO', 'TRI', 'SQU', 'L1', 'R1', 'Sel', 'Sta'];
  const key = { keyType: 'Mapped', keyName: 'L3', mapKeys: ['L3'] };
  save(first.path, 3, { KeyProfiles: Object.fromEntries(keys.map((name) => [name, { key }])) });
  await expect
    .poll(() => recordsOf(first.id)['3 KeyAdvanceMapping 0'])
    .not.toBe(memoryBefore['3 KeyAdvanceMapping 0']);
  // The first controller is unplugged while its edit is being sent.
  unplug(first.id);
  await expect.poll(() => storedDevice(second.path)).toBeDefined();
  expect(storedDevice(first.path)).toBeUndefined();
  expect(changedRecords(memoryBefore, recordsOf(second.id))).toEqual([]);
});

/** Sends a request as the page does, and returns the payload of the event that answers it. */
async function request(path: string, name: DeviceEventName, payload: unknown = {}): Promise<unknown> {
  pageMocks.deviceEvents.mockClear();
  deviceEventEmitter.emitAny(name, path, payload);
  await expect.poll(() => pageMocks.deviceEvents.mock.calls.length).toBeGreaterThan(0);
  return pageMocks.deviceEvents.mock.lastCall?.[0].payload;
}

it.each([false, true])(
  'copies a profile as text and to the Shift layer, including the triggers (plain: %s)',
  async (isPlain) => {
    const { id, path } = await connect('P6S', { isPlain });
    const memoryBefore = recordsOf(id);
    const mapped = {
      key: { keyType: 'Mapped', keyName: 'InnerLStickUpLeft', mapKeys: ['InnerLStickUpLeft'] },
      deadzone: { endDeadzone: 80 },
    };
    save(path, 1, { KeyProfiles: { L2: mapped }, ProfileName: 'Mine' });
    expect(await request(path, 'reqExportProfileClipboard', { profileIndex: 1 })).toMatchObject({
      success: true,
    });
    expect(await request(path, 'reqImportProfileClipboard', { profileIndex: 3 })).toMatchObject({
      success: true,
    });
    expect(storedDevice(path)).toMatchObject({ profile3: { KeyProfiles: { L2: mapped } } });

    for (const profileIndex of [3, 'Shift'])
      deviceEventEmitter.emitAny('reqSwitchProfile', path, { profileIndex });
    deviceEventEmitter.emitAny('syncFromMasterProfile', path, undefined);
    // A plain controller doesn't return its sticks, for example. So they may differ in the Shift layer.
    const answer = isPlain
      ? 'SyncFromMasterProfileFailed'
      : expect.objectContaining({ key: 'SyncFromMasterProfileSuccess' });
    await expect.poll(() => pageMocks.prompts.mock.lastCall).toEqual([answer]);
    const changed = changedRecords(memoryBefore, recordsOf(id));
    const trigger = ['KeyAdvanceMapping 5', 'TriggerParam 0'];
    for (const slot of [1, 3, 'Shift'])
      expect(changed).toEqual(expect.arrayContaining(trigger.map((name) => `${slot} ${name}`)));
    expect(changed.filter((name) => /Name|^[24]/.test(name))).toEqual(['1 ProfileName']);
  },
);

const dataUrl = (kind: string, bytes: string): string =>
  `data:image/${kind};base64,${Buffer.from(bytes, 'hex').toString('base64')}`;

it('shows a picture on the screen, and keeps the last one of each controller', async () => {
  system.userData = mkdtempSync(join(tmpdir(), 'velkora-test-'));
  onTestFinished(() => rmSync(system.userData, { recursive: true }));
  const [old, picture] = ['424d01', '89504e470d0a1a0a01'];
  // The first versions of the program stored the picture here.
  mkdirSync(join(system.userData, 'wallpapers'));
  writeFileSync(join(system.userData, 'wallpapers', 'last-wallpaper.bmp'), old, 'hex');

  const first = await connect('P6S');
  const wallpaperOf = (path: string) => storedDevice(path)?.wallpaper;
  expect(wallpaperOf(first.path)).toBe(dataUrl('bmp', old));
  const showPicture = (imageData: string) =>
    request(first.path, 'pickAImage', { imageData, width: 160, height: 80 });
  expect(await showPicture(dataUrl('png', picture))).toMatchObject({ success: true });
  expect(recordsOf(first.id).Wallpaper).toBe(picture);
  for (const refused of [dataUrl('png', '4d5a90'), dataUrl('gif', '474946'), '/etc/passwd'])
    expect(await showPicture(refused)).toMatchObject({ success: false, messageKey: 'WallpaperInvalidImage' });
  askController(first.id, 'POST faults', { busyReplies: 10 });
  expect(await showPicture(dataUrl('jpeg', 'ffd8ff01'))).toMatchObject({
    messageKey: 'WallpaperUploadFailed',
  });
  expect(wallpaperOf(first.path)).toBe(dataUrl('png', picture));
  onTestFinished(() => void vi.unstubAllEnvs());
  vi.stubEnv('PUBLIC', join(system.userData, 'missing'));
  askController(first.id, 'POST faults', { commands: { ScreenWallpaperSet: { lose: 1 } } });
  expect(await showPicture(dataUrl('png', picture))).toMatchObject({ success: true });

  const second = plugIn({ model: 'P6S' });
  unplug(first.id);
  await expect.poll(() => wallpaperOf(second.path)).toBe('');
  unplug(second.id);
  await expect.poll(() => storedDevice(second.path)).toBeUndefined();
  const { id, path } = await connect('P6S');
  expect([id, wallpaperOf(path)]).toEqual([first.id, dataUrl('png', picture)]);
  expect(await request(path, 'resetScreenWallpaper')).toMatchObject({ success: true });
  expect(recordsOf(id)).not.toHaveProperty('Wallpaper');
  expect(wallpaperOf(path)).toBe('');
  expect(readdirSync(join(system.userData, 'wallpapers'))).toEqual([]);
});

it('reports the progress of a calibration until it ends', async () => {
  const { id, path } = await connect('P6S');
  const calibrate = (calType: number) => request(path, 'reqToCalibrate', { calType, calPart: 'triggers' });
  expect(await calibrate(0)).toMatchObject({ isCalMode: true, LT: false });
  for (let pulls = 0; pulls < 4; pulls++)
    for (const LeftTrigger of [0, 255]) askController(id, 'POST input', { LeftTrigger });
  await expect
    .poll(() => pageMocks.deviceEvents.mock.lastCall?.[0].payload)
    .toMatchObject({ LT: true, RT: false });
  expect(await calibrate(1)).toMatchObject({ isCalMode: false, LT: true });
});

/** Creates a firmware file, which the user picks in the next dialogs. */
function makeFirmware(): void {
  const folder = mkdtempSync(join(tmpdir(), 'firmware-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'chosen.ufw');
  writeFileSync(file, 'firmware');
  vi.spyOn(dialog, 'showOpenDialog').mockResolvedValue({ canceled: false, filePaths: [file] });
}

it('expects the receiver as a drive if that is being updated', async () => {
  makeFirmware();
  const { path } = await connect('P6S', { mode: 'Wireless' });
  deviceEventEmitter.emitAny('reqSelectFileToUpdate', path, undefined);
  await expect.poll(() => appStore.getters.getLastUDiskUpdateInfo).toMatchObject({ UDiskVersionId: 'PSDG' });
  // The next controller can get the same number, and would then receive the calls for this one.
  await expect.poll(() => storedDevice(path)).toBeUndefined();
  await sleep(500);
});

it('expects a drive only if the controller could be told to restart', async () => {
  makeFirmware();
  const claimNextDrive = vi.spyOn(updateLedger, 'claimNextDrive');
  const { id, path } = plugIn({ model: 'P6S' });
  askController(id, 'POST faults', { failOpen: true });
  await expect.poll(() => storedDevice(path)).toBeDefined();
  deviceEventEmitter.emitAny('reqQuickUpdate', path, undefined);
  expect(pageMocks.prompts).toHaveBeenLastCalledWith('UpdateFailed');
  expect(claimNextDrive).not.toHaveBeenCalled();

  askController(id, 'POST faults', {});
  await expect
    .poll(
      () => {
        deviceEventEmitter.emitAny('reqSelectFileToUpdate', path, undefined);
        return claimNextDrive.mock.calls.length;
      },
      { interval: 500, timeout: 3000 },
    )
    .toBe(1);
});
