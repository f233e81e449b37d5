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
import { isOnWindows, launchBench } from '../tools/programs/bench-program.ts';
import { inProject } from '../tools/project.ts';
import { controllersOf, loaded, send } from './support/controllers.ts';
import { changeWindow, windowStatus } from './support/desktop.ts';
import { DataFolder, startProgram, type Program } from './support/program.ts';

const changeTheme = ({ window }: Program): Promise<void> =>
  window.getByRole('button', { name: 'light and dark' }).click();
const themeOf = ({ window }: Program): Promise<string | null> =>
  window.locator('html').getAttribute('data-theme');

it('keeps language, theme and the maximised state', async () => {
  const data = new DataFolder();
  const first = await startProgram(data);
  await changeTheme(first);
  await first.window.getByRole('button', { name: 'Settings' }).click();
  await first.window.getByRole('button', { name: 'ENGLISH' }).click();
  await first.window.getByRole('option', { name: '简体中文' }).click();
  await first.window.getByRole('dialog', { name: '设置' }).waitFor();
  await first.window.getByRole('button', { name: '最大化' }).click();
  await first.window.getByRole('button', { name: '还原' }).waitFor();
  expect(await first.stop()).toBe(0);

  const second = await startProgram(data);
  await second.window.getByText('选择手柄').waitFor();
  expect(await themeOf(second)).toBe('light');
  await second.window.getByRole('button', { name: '还原' }).waitFor();
  expect((await windowStatus(second)).state).toBe('maximized');
});

// In Wine, two processes can serve the same pipe, which is the bench's lock.
it.skipIf(isOnWindows)(
  'runs once: a second start brings the window forward and leaves the files alone',
  async () => {
    const data = new DataFolder();
    const program = await startProgram(data);
    await changeTheme(program);
    await changeWindow(program, { state: 'minimized' });
    await expect
      .poll(() => data.read('state.json'))
      .toMatchObject({ state: { AppModel: { currentTheme: 'light' } } });
    const before = data.read('state.json');

    expect(await launchBench({ userData: data.path })).toBeUndefined();
    await expect.poll(() => windowStatus(program)).toMatchObject({ state: 'normal', isFocused: true });
    expect(data.read('state.json')).toEqual(before);
  },
);

it('loads the page anew when its process has ended, ends what that had begun, and keeps all else', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'V6']);
  const { window, control, ended } = program;
  const [device] = await loaded(program, 1);
  const { deviceId } = device!;
  const [{ id }] = await controllersOf(program).list();
  const goingOn = async () =>
    (await control<{ goingOn: string[] }>(`/controllers/${encodeURIComponent(id)}/log`)).goingOn;
  await send(program, 'LightStatusRequest', { deviceId, isPlaying: false, frameIndex: 2 });
  await expect.poll(goingOn).toEqual(['preview']);
  await changeWindow(program, { bounds: { x: 30, y: 40, width: 1100, height: 800 } });
  const status = await windowStatus(program);

  const isLoaded = window.waitForEvent('load');
  await control('/desktop/page', undefined, 'DELETE');
  await isLoaded;
  await expect.poll(goingOn).toEqual([]);
  expect(await loaded(program, 1)).toMatchObject([{ deviceId }]);
  await window.getByRole('button', { name: 'Button Test' }).waitFor();
  expect(await windowStatus(program)).toEqual(status);

  // It would go on like that.
  await control('/desktop/page', undefined, 'DELETE');
  expect(await ended).toBe(0);
});

it('ends in the controllers what a program has begun that was killed, and shows them as they are', async () => {
  const data = new DataFolder();
  const first = await startProgram(data, ['--controllers', 'V6,Z9XS']);
  const begin = async ({ deviceId, productType }: DeviceRecord): Promise<void> => {
    if (productType === 'V6')
      await send(first, 'LightStatusRequest', { deviceId, isPlaying: false, frameIndex: 2 });
    else await send(first, 'CalibrateRequest', { deviceId, calType: 0, calPart: 'triggers_sticks' });
  };
  for (const device of await loaded(first, 2)) await begin(device);
  const goingOn = async (program: Program): Promise<string[]> => {
    const all = await controllersOf(program).list();
    const logs = all.map(({ id }) => program.control<{ goingOn: string[] }>(`/controllers/${id}/log`));
    return (await Promise.all(logs)).flatMap((log) => log.goingOn);
  };
  await expect.poll(() => goingOn(first)).toEqual(['preview', 'calibration']);
  const [{ id }] = await controllersOf(first).list();
  await controllersOf(first).change(id, { slot: '2' });
  // What it keeps of that is written a moment later.
  await sleep(500);
  await first.killAlone();

  const second = await startProgram(data);
  const isKept = ({ productType, currentProfileIndex }: DeviceRecord): boolean =>
    productType === 'V6' && currentProfileIndex === 2;
  await expect.poll(async () => (await loaded(second, 2)).some(isKept)).toBe(true);
  await expect.poll(() => goingOn(second)).toEqual([]);
});

// Only a browser of the bench's own can keep frames from its page.
it.skipIf(isOnWindows)('keeps nothing of controllers that come and go out of sight', async () => {
  const program = (await launchBench({ userData: new DataFolder().path, args: ['--browser'] }))!;
  onTestFinished(async () => void (await program.kill()));
  const { plugIn, unplug, received } = controllersOf(program);
  // The last thing that it is asked before its page opens.
  const timesRead = async (id: string) => (await received(id)).filter((one) => one.startsWith('0f0b')).length;
  let times = 0;
  const plugInAndOut = async (): Promise<void> => {
    const { id } = await plugIn('V6');
    await expect.poll(() => timesRead(id)).toBeGreaterThan(times);
    times = await timesRead(id);
    await sleep(1000);
    await unplug(id);
    await sleep(1000);
  };
  const nodes = async () => (await program.control<{ nodes: number }>('/desktop/page')).nodes;
  await plugInAndOut();
  await program.control('/desktop/window', { state: 'minimized' });
  await plugInAndOut();
  const before = await nodes();
  for (let more = 3; more > 0; more--) await plugInAndOut();
  expect(await nodes()).toBeLessThan(before + 2000);
});

it('ends with whoever started it', async () => {
  const command = [inProject('tools/run.mjs'), 'bench', '--headless'];
  const starter = spawn(process.execPath, command, { stdio: ['ignore', 'pipe', 'ignore'] });
  const [line] = await once(createInterface(starter.stdout), 'line');
  const { control } = JSON.parse(line) as { control: string };
  starter.kill('SIGKILL');
  const isThere = () =>
    fetch(control).then(
      () => true,
      () => false,
    );
  await expect.poll(isThere).toBe(false);
});

it.each([
  '{"state":',
  'null',
  '[1]',
  '{"state":{"AppModel":{"language":null,"Devices":{},"currentTheme":7}}}',
])('starts with defaults when both files hold %s', async (broken) => {
  const data = new DataFolder();
  data.write('state.json', broken);
  data.write('window-state.json', broken);
  const program = await startProgram(data);
  await program.window.getByText('Select controller').waitFor();
  expect(await themeOf(program)).toBe('dark');
  expect(await windowStatus(program)).toMatchObject({
    state: 'normal',
    bounds: { width: 1000, height: 700 },
  });
});

it('leaves a whole file when it is killed while it saves', async () => {
  const data = new DataFolder();
  const program = await startProgram(data);
  // It then asks the program for no more files.
  await program.window.waitForLoadState('networkidle');
  await changeTheme(program);
  await expect.poll(() => data.read('state.json')).toHaveProperty('state.AppModel.currentTheme', 'light');

  const isWriting = once(watch(data.path), 'change');
  // So much that writing takes a while.
  await program.window.evaluate(() => {
    const payload = ['#123456'.repeat(1_000_000)];
    window.velkora.send('StoreDispatchRequest', { action: 'setCustomizeColors', payload });
  });
  await isWriting;
  await program.kill();
  // A page that is closed on its way out can hang.
  await program.window.waitForURL(/^blob:/);
  expect(data.read('state.json')).toHaveProperty('state.AppModel.currentTheme', 'light');
});

/** The path as it stands: a browser, and fetch too, would tidy it up first. */
const rawRequest = (address: string, path: string): Promise<string | undefined> =>
  new Promise((resolve) => {
    request(address, { path }, (response) => void text(response).then(resolve))
      .on('error', () => resolve(undefined))
      .end();
  });

it('serves the page no file from outside its folder', async () => {
  const { page } = await startProgram(new DataFolder());
  expect(await rawRequest(page, '/%69ndex.html')).toContain('Velkora Connect');
  for (const path of [
    '/../../README.md',
    '/..%2f..%2fREADME.md',
    '/static/%2e%2e/..%5c..%5cREADME.md',
    '//etc/passwd',
  ])
    expect(await rawRequest(page, path), path).toBeUndefined();
});
