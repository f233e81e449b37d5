import { expect, it } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import { sleep } from '../src/common/times.ts';
import { controllersOf, devices, waitForDevices, plugInFaulty, send } from './support/controllers.ts';
import { DataFolder, shareProgram, startProgram, type Program } from './support/program.ts';

/** The controllers in update mode, and the packages that were flashed so far. */
interface Drives {
  drives: { letter: string; model: string }[];
  takenFiles: string[];
}

/**
 * Collects the page's notices about updates: the name of the product when an update begins, and whether it succeeded
 * when it ends.
 */
async function listenForUpdates({ window }: Program): Promise<() => Promise<unknown[]>> {
  const notices = await window.evaluateHandle(() => {
    const list: unknown[] = [];
    const { velkora } = globalThis.window;
    velkora.on('UpgradeStartedNotice', ({ ProductName }) => list.push(ProductName));
    velkora.on('UpgradeFinishedNotice', ({ success }) => list.push(success));
    return list;
  });
  return () => notices.jsonValue();
}

it('flashes each controller and receiver that shows up as a drive with its own firmware, one after the other', async () => {
  const program = await startProgram(new DataFolder());
  const updateNotices = await listenForUpdates(program);
  for (const drive of [
    { model: 'V6' },
    { model: 'H5ProCE', mode: 'Wireless', keyType: 'No_Key' },
    { model: 'Z8M2', mode: 'Wireless', chip: 'AC632N' },
    { model: 'P6S', keyType: 'HV' },
    { model: 'W4_8K', chip: 'JL703N', keyType: 'No_Key' },
  ])
    await program.control('/drives', drive);
  await program.window.getByText('Upgrading').waitFor();
  await expect
    .poll(async () => (await program.control<Drives>('/drives')).takenFiles)
    .toEqual([
      'QX_V6_DEVICE_V123_Key.ufw',
      'QX_H5_Pro_CE_DG_V134_No_Key.ufw',
      'Z8M_2_LITE_DOG_V28_2025_11_05.ufw',
      'P6S_RM3427_V1180_2026_07_14.ufw',
      'QX_W4_DV_V113_No_Key.ufw',
    ]);
  const names = ['VORLANE 2', 'H5 Pro CE Dongle', 'Quenra 2 Lite', 'QUENRA VISION', 'W4 8K'];
  await expect.poll(updateNotices).toEqual(names.flatMap((name) => [name, true]));
});

it('stays open during a firmware update, tells the player if it fails, and succeeds once the controller is back', async () => {
  const program = await startProgram(new DataFolder());
  const updateNotices = await listenForUpdates(program);
  const drives = () => program.control<Drives>('/drives');
  const unplug = async (): Promise<void> => {
    for (const { letter } of (await drives()).drives)
      await program.control(`/drives/${letter}`, undefined, 'DELETE');
  };
  const expected: unknown[] = [];
  for (const ending of ['fails', 'dies', 'hangs']) {
    await program.control('/drives', { model: 'Z9CE', ending });
    if (ending === 'hangs') {
      await expect.poll(updateNotices).toEqual([...expected, 'Skorvath CE']);
      await program.control('/desktop/window', { state: 'closed' });
      await program.window.getByText('Please wait for the upgrade to complete').waitFor();
      await unplug();
    }
    expected.push('Skorvath CE', false);
    await expect.poll(updateNotices).toEqual(expected);
    await unplug();
  }
  await program.control('/drives', { model: 'Z9CE' });
  await expect.poll(updateNotices).toEqual([...expected, 'Skorvath CE', true]);
});

it('closes although a firmware library hangs, and keeps the setting that the player has changed last', async () => {
  const data = new DataFolder();
  const program = await startProgram(data);
  const updateNotices = await listenForUpdates(program);
  const { letter } = await program.control<{ letter: string }>('/drives', {
    model: 'Z9CE',
    ending: 'sticks',
  });
  await expect.poll(updateNotices).toEqual(['Skorvath CE']);
  await sleep(1000);
  await program.control(`/drives/${letter}`, undefined, 'DELETE');
  await expect.poll(updateNotices, { timeout: 30_000 }).toEqual(['Skorvath CE', false]);
  await program.window.getByRole('button', { name: 'light and dark' }).click();
  const begin = performance.now();
  await program.stop();
  // The library would hang for much longer.
  expect(performance.now() - begin).toBeLessThan(30_000);
  expect(data.read('state.json')).toHaveProperty('state.AppModel.currentTheme', 'light');
});

it('still shows an automatic firmware update after the page was loaded again', async () => {
  const { window, control } = await shareProgram();
  const { letter } = await control<{ letter: string }>('/drives', { model: 'Z9CE', ending: 'hangs' });
  for (const load of [() => undefined, () => window.reload()]) {
    await load();
    await window.getByText('Upgrading').waitFor();
  }
  await control(`/drives/${letter}`, undefined, 'DELETE');
  await window.getByText('Update failed').waitFor();
});

it('shows an update over everything when the page is gone in whose dialog it was requested', async () => {
  const program = await shareProgram();
  const { window, control } = program;
  await control('/controllers', { model: 'V6', firmware: '1.0.0' });
  const [{ deviceId }] = (await waitForDevices(program, 1)) as [DeviceRecord];
  await send(program, 'DeviceRequest', { deviceId, requestType: 'reqQuickUpdate' });
  await expect.poll(async () => (await control<Drives>('/drives')).drives).toHaveLength(1);
  await window.reload();
  for (const text of ['Upgrading', 'Upgrade successful']) await window.getByText(text).waitFor();
});

it.each([
  ['V6', 'VORLANE 2', '1.2.3', 'FirmwareUpdateRequest', { fwPath: 'packages/QX_V6_DEVICE_V123_Key.ufw' }],
  ['Z9Pro', 'Skorvath Pro', '2.0.6', 'DeviceRequest', { requestType: 'reqQuickUpdate' }],
] as const)(
  'updates the firmware of a connected %s, and shows its new version',
  async (model, product, newestVersion, requestName, request) => {
    const program = await shareProgram();
    const updateNotices = await listenForUpdates(program);
    await program.control('/controllers', { model, firmware: '1.0.0' });
    const [{ deviceId, fwVersion }] = (await waitForDevices(program, 1)) as [DeviceRecord];
    expect(fwVersion).toBe('1.0.0');
    await send(program, requestName, { deviceId, ...request } as never);
    await expect.poll(updateNotices).toEqual([product, true]);
    await expect.poll(async () => (await devices(program))[0]?.fwVersion).toBe(newestVersion);
  },
);

it("shows in a controller's dialog only the update of that controller", async () => {
  const program = await shareProgram();
  const { window, control } = program;
  const updateNotices = await listenForUpdates(program);
  await control('/controllers', { model: 'V6', firmware: '1.0.0' });
  await window.getByRole('button', { name: 'Firmware Upgrade' }).click();
  const dialog = window.getByRole('dialog').first();
  await dialog.getByText('New version found').waitFor();
  await expect.poll(() => dialog.innerText()).toMatch(/Update Explanation\s+1\. Nothing new/);
  await control('/controllers', { model: 'W4_8K' });
  await waitForDevices(program, 2);
  await control('/drives', { model: 'Z9CE', ending: 'hangs' });
  await expect.poll(updateNotices).toEqual(['Skorvath CE']);
  expect(await dialog.innerText()).toContain('New version found');

  const [{ deviceId }] = (await devices(program)) as [DeviceRecord];
  await send(program, 'DeviceRequest', { deviceId, requestType: 'reqQuickUpdate' });
  await expect.poll(async () => (await control<Drives>('/drives')).drives.length).toBe(2);
  await expect.poll(() => dialog.innerText()).toMatch(/Upgrading\s+0%/);
  // The list of controllers behind the dialog shows the same controller.
  expect(await window.locator('main h1').innerText()).toBe('VORLANE 2');
  const { drives } = await control<Drives>('/drives');
  await control(`/drives/${drives.find(({ model }) => model === 'Z9CE')!.letter}`, undefined, 'DELETE');
  await expect.poll(updateNotices).toEqual(['Skorvath CE', false, 'VORLANE 2', true]);
  await dialog.getByText('Upgrade successful').waitFor();
});

it('still notices when controllers are unplugged and plugged in after a firmware update has failed', async () => {
  const program = await shareProgram();
  const updateNotices = await listenForUpdates(program);
  const bench = controllersOf(program);
  const { id } = await plugInFaulty(program, 'Z9Pro', { updateStatus: -5 });
  const [{ deviceId }] = (await waitForDevices(program, 1)) as [DeviceRecord];
  await send(program, 'DeviceRequest', { deviceId, requestType: 'reqQuickUpdate' } as never);
  await expect.poll(updateNotices).toEqual(['Skorvath Pro', false]);
  // Gives the worker script of the update the time to clean up.
  await sleep(6000);
  await bench.unplug(id);
  await waitForDevices(program, 0);
  await bench.plugIn('Z9Pro');
  await waitForDevices(program, 1);
});
