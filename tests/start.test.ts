import type {} from '#ui/core/platform.ts';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { watch } from 'node:fs';
import { request } from 'node:http';
import { createInterface } from 'node:readline';
import { text } from 'node:stream/consumers';
import { expect, it, onTestFinished } from 'vitest';
import type { DeviceRecord } from '../src/common/records/device.ts';
import { sleep } from '../src/common/times.ts';
import { launchBench, startsInWine } from '../tools/programs/bench-program.ts';
import { inProject } from '../tools/project.ts';
import { controllersOf, waitForDevices, send } from './support/controllers.ts';
import { changeWindow, windowStatus } from './support/desktop.ts';
import { DataFolder, startProgram, type Program } from './support/program.ts';

const switchTheme = ({ window }: Program): Promise<void> =>
  window.getByRole('button', { name: 'light and dark' }).click();
const readTheme = ({ window }: Program): Promise<string | null> =>
  window.locator('html').getAttribute('data-theme');

it('remembers the player’s language and theme, and whether the window is maximised', async () => {
  const data = new DataFolder();
  const first = await startProgram(data);
  await switchTheme(first);
  await first.window.getByRole('button', { name: 'Settings' }).click();
  await first.window.getByRole('button', { name: 'ENGLISH' }).click();
  const systemLanguage = first.window.getByRole('option').filter({ has: first.window.locator('.icon') });
  expect(await systemLanguage.allInnerTexts()).toEqual(['ENGLISH']);
  await first.window.getByRole('option', { name: '简体中文' }).click();
  await first.window.getByRole('dialog', { name: '设置' }).waitFor();
  await first.window.getByRole('button', { name: '最大化' }).click();
  await first.window.getByRole('button', { name: '还原' }).waitFor();
  expect(await first.stop()).toBe(0);

  const second = await startProgram(data);
  await second.window.getByText('选择手柄').waitFor();
  expect(await readTheme(second)).toBe('light');
  await second.window.getByRole('button', { name: '还原' }).waitFor();
  expect((await windowStatus(second)).state).toBe('maximized');
});

// Not in Wine: the bench notices a second start by a pipe that is already in use, but Wine lets two processes use it.
it.skipIf(startsInWine)('runs only once: a second start just shows the player the open window', async () => {
  const data = new DataFolder();
  const program = await startProgram(data);
  await switchTheme(program);
  await changeWindow(program, { state: 'minimized' });
  await expect
    .poll(() => data.read('state.json'))
    .toMatchObject({ state: { AppModel: { currentTheme: 'light' } } });
  const before = data.read('state.json');

  await expect(launchBench({ userData: data.path })).rejects.toThrow('ended by itself');
  await expect.poll(() => windowStatus(program)).toMatchObject({ state: 'normal', isFocused: true });
  expect(data.read('state.json')).toEqual(before);
});

it('loads the page again if it crashes, and ends what the player had begun there', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'V6']);
  const { window, control, ended } = program;
  const [device] = await waitForDevices(program, 1);
  const { deviceId } = device!;
  const [{ id }] = await controllersOf(program).list();
  const readActivities = async () =>
    (await control<{ goingOn: string[] }>(`/controllers/${encodeURIComponent(id)}/log`)).goingOn;
  await send(program, 'LightStatusRequest', { deviceId, isPlaying: false, frameIndex: 2 });
  await expect.poll(readActivities).toEqual(['preview']);
  await changeWindow(program, { bounds: { x: 30, y: 40, width: 1100, height: 800 } });
  const status = await windowStatus(program);

  const isLoaded = window.waitForEvent('load');
  await control('/desktop/page', undefined, 'DELETE');
  await isLoaded;
  await expect.poll(readActivities).toEqual([]);
  expect(await waitForDevices(program, 1)).toMatchObject([{ deviceId }]);
  await window.getByRole('button', { name: 'Button Test' }).waitFor();
  expect(await windowStatus(program)).toEqual(status);

  // A second crash soon after the first ends the program, as the page would only crash again.
  await control('/desktop/page', undefined, 'DELETE');
  expect(await ended).toBe(0);
});

it('ends what a killed program had begun on the controllers, and shows the slots that they use now', async () => {
  const data = new DataFolder();
  const first = await startProgram(data, ['--controllers', 'V6,Z9XS']);
  const beginActivity = async ({ deviceId, productType }: DeviceRecord): Promise<void> => {
    if (productType === 'V6')
      await send(first, 'LightStatusRequest', { deviceId, isPlaying: false, frameIndex: 2 });
    else await send(first, 'CalibrateRequest', { deviceId, calType: 0, calPart: 'triggers_sticks' });
  };
  for (const device of await waitForDevices(first, 2)) await beginActivity(device);
  const readActivities = async (program: Program): Promise<string[]> => {
    const all = await controllersOf(program).list();
    const logs = all.map(({ id }) => program.control<{ goingOn: string[] }>(`/controllers/${id}/log`));
    return (await Promise.all(logs)).flatMap((log) => log.goingOn);
  };
  await expect.poll(() => readActivities(first)).toEqual(['preview', 'calibration']);
  const [{ id }] = await controllersOf(first).list();
  await controllersOf(first).change(id, { slot: '2' });
  // The program writes a moment later to its file which activities are running.
  await sleep(500);
  await first.killButKeepControllers();

  const second = await startProgram(data);
  const isV6InSlot2 = ({ productType, currentProfileIndex }: DeviceRecord): boolean =>
    productType === 'V6' && currentProfileIndex === 2;
  await expect.poll(async () => (await waitForDevices(second, 2)).some(isV6InSlot2)).toBe(true);
  await expect.poll(() => readActivities(second)).toEqual([]);
});

// Not in Wine: only a browser that the bench has started itself stops painting the page of a minimised window.
it.skipIf(startsInWine)(
  'doesn’t use more and more memory when controllers come and go while the window is minimised',
  async () => {
    const program = await launchBench({ userData: new DataFolder().path, args: ['--browser'] });
    onTestFinished(async () => void (await program.kill()));
    const { plugIn, unplug, received } = controllersOf(program);
    // Each time it is read, the controller receives this command last, just before its pages open.
    const countReads = async (id: string) =>
      (await received(id)).filter((report) => report.startsWith('0f0b')).length;
    let readCount = 0;
    const plugInAndOut = async (): Promise<void> => {
      const { id } = await plugIn('V6');
      await expect.poll(() => countReads(id)).toBeGreaterThan(readCount);
      readCount = await countReads(id);
      await sleep(1000);
      await unplug(id);
      await sleep(1000);
    };
    const countNodes = async () => (await program.control<{ nodes: number }>('/desktop/page')).nodes;
    await plugInAndOut();
    await program.control('/desktop/window', { state: 'minimized' });
    await plugInAndOut();
    const before = await countNodes();
    for (let repeat = 0; repeat < 3; repeat++) await plugInAndOut();
    expect(await countNodes()).toBeLessThan(before + 2000);
  },
);

it('ends when the process that has started it is killed', async () => {
  const command = [inProject('tools/run.mjs'), 'bench', '--headless'];
  const starter = spawn(process.execPath, command, { stdio: ['ignore', 'pipe', 'ignore'] });
  const [line] = await once(createInterface(starter.stdout), 'line');
  const { control } = JSON.parse(line) as { control: string };
  starter.kill('SIGKILL');
  const isRunning = () =>
    fetch(control).then(
      () => true,
      () => false,
    );
  await expect.poll(isRunning).toBe(false);
});

it.each([
  '{"state":',
  'null',
  '[1]',
  '{"state":{"AppModel":{"language":null,"Devices":{},"currentTheme":7}}}',
])('starts with the default settings if both of its files contain %s', async (broken) => {
  const data = new DataFolder();
  data.write('state.json', broken);
  data.write('window-state.json', broken);
  const program = await startProgram(data);
  await program.window.getByText('Select controller').waitFor();
  expect(await readTheme(program)).toBe('dark');
  expect(await windowStatus(program)).toMatchObject({
    state: 'normal',
    bounds: { width: 1000, height: 700 },
  });
});

it('keeps the player’s settings readable if it is killed while it saves them', async () => {
  const data = new DataFolder();
  const program = await startProgram(data);
  // After this, the page loads no more files from the program.
  await program.window.waitForLoadState('networkidle');
  await switchTheme(program);
  await expect.poll(() => data.read('state.json')).toHaveProperty('state.AppModel.currentTheme', 'light');

  const isWriting = once(watch(data.path), 'change');
  // Large enough that writing it takes a while.
  await program.window.evaluate(() => {
    const payload = ['#123456'.repeat(1_000_000)];
    window.velkora.send('StoreDispatchRequest', { action: 'setCustomizeColors', payload });
  });
  await isWriting;
  await program.kill();
  // After the kill, the page moves to a `blob:` address. Closing it on its way there can hang.
  await program.window.waitForURL(/^blob:/);
  expect(data.read('state.json')).toHaveProperty('state.AppModel.currentTheme', 'light');
});

/** Requests a path exactly as it's written. Browsers and `fetch` would remove its ".." first. */
const requestRawPath = (address: string, path: string): Promise<string | undefined> =>
  new Promise((resolve) => {
    request(address, { path }, (response) => void text(response).then(resolve))
      .on('error', () => resolve(undefined))
      .end();
  });

it('lets nobody read files outside the program’s folder through the page’s address', async () => {
  const { page } = await startProgram(new DataFolder());
  expect(await requestRawPath(page, '/%69ndex.html')).toContain('Velkora Connect');
  for (const path of [
    '/../../README.md',
    '/..%2f..%2fREADME.md',
    '/static/%2e%2e/..%5c..%5cREADME.md',
    '//etc/passwd',
  ])
    expect(await requestRawPath(page, path), path).toBeUndefined();
});
