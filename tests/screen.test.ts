import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { PlainRecord } from '#common/plain-data.ts';
import { png } from '../tools/artwork/kit/png.ts';
import { controllersOf, devices } from './support/controllers.ts';
import { DataFolder, shareProgram, type Program } from './support/program.ts';

async function open(more: object = {}) {
  const program = await shareProgram();
  const { window } = program;
  const bench = controllersOf(program);
  const { id } = await bench.plugIn('P6S', more);
  const memory = () => bench.records(id);
  const button = (name: string) => window.getByRole('button', { name, exact: true });
  await openPage(program);
  return { program, window, bench, id, memory, button };
}

/** Also while the overview is on its way, which shows some of the same. */
async function openPage({ window }: Program): Promise<void> {
  await window.waitForURL(/P6S/);
  await window.evaluate(() => (location.hash = '#/P6S/profileInfo/screen'));
  await window.locator('.panel').getByText('Screen Brightness').waitFor();
}

const [width, height] = [640, 400];
const picture = png(width, height, new Uint8Array(3 * width * height).fill(200), 3);
/** What the screen takes: its head tells of 160 × 80 points. */
const onScreen = /^89504e470d0a1a0a0000000d49484452000000a000000050/;

it("puts the player's own pictures on the screen, and keeps the last five", async () => {
  const { program, window, bench, id, memory, button } = await open();
  const dialog = window.getByRole('dialog');
  const upload = button('Upload Wallpaper');
  const folder = new DataFolder();
  const choose = async (name: string) => {
    // Busy with the last one, the editor takes no other.
    await dialog.getByRole('status').waitFor({ state: 'hidden' });
    await program.control('/desktop/file', { path: join(folder.path, name) });
    await button('Pick Another Image').last().focus();
    await bench.tap(id, 'CRO');
  };
  const recent = window.getByLabel(/^History/);

  await button('Edit Wallpaper').click();
  writeFileSync(join(folder.path, 'MINE.PNG'), picture);
  await choose('MINE.PNG');
  await upload.click();
  await expect.poll(async () => (await memory()).Wallpaper).toMatch(onScreen);
  const first = (await memory()).Wallpaper;

  folder.write('no-picture.jpg', 'GIF89a');
  for (const wrong of ['no-picture.jpg', 'gone.png']) {
    await choose(wrong);
    await dialog.getByRole('alert').getByText('Only PNG').waitFor();
    await choose('MINE.PNG');
    await dialog.getByRole('alert').waitFor({ state: 'hidden' });
  }
  await bench.faults(id, { busyReplies: 99 });
  await upload.click();
  await dialog.getByRole('alert').getByText('Failed to upload').waitFor();
  await bench.faults(id, {});
  expect(await recent.count()).toBe(1);
  // What is there already can be cropped anew.
  await window.keyboard.press('Escape');
  await button('Edit Wallpaper').click();
  for (let count = 0; count < 5; count++) {
    await window.getByRole('dialog').getByLabel('+').click();
    await upload.click();
    await expect.poll(() => recent.count()).toBe(Math.min(count + 2, 5));
  }
  await window.keyboard.press('Escape');

  // A preset is no picture of the player's own.
  await button('Presets 3').click();
  await window.getByText('Wallpaper uploaded').last().waitFor();
  await expect.poll(async () => (await memory()).Wallpaper).not.toBe(first);
  await bench.tap(id, 'CIR');
  expect(await recent.count()).toBe(5);

  await recent.last().focus();
  await bench.tap(id, 'SQU');
  await expect.poll(() => window.locator(':focus').getAttribute('aria-label')).toBe('History 4');
  for (let left = 3; left >= 0; left--) {
    await bench.tap(id, 'SQU');
    await expect.poll(() => recent.count()).toBe(left);
  }
  await expect.poll(() => window.locator(':focus').getAttribute('aria-label')).toBe('Edit Wallpaper');
});

it('tells whether the controller has its own picture back', async () => {
  const { window, bench, id, memory, button } = await open();
  await button('Presets 1').click();
  await expect.poll(async () => (await memory()).Wallpaper).toMatch(onScreen);
  const reset = window.getByRole('dialog').getByLabel('Reset to default');

  await reset.click();
  await button('Confirm').waitFor();
  for (const open of [1, 0]) {
    await bench.tap(id, 'CIR');
    await expect.poll(() => window.getByRole('dialog').count()).toBe(open);
  }
  await button('Edit Wallpaper').click();
  await bench.faults(id, { busyReplies: 99 });
  await reset.click();
  await button('Confirm').click();
  await window.getByRole('alert').getByText('Failed to reset').waitFor();
  await bench.faults(id, {});
  expect(await memory()).toHaveProperty('Wallpaper');
  await reset.click();
  await button('Confirm').click();
  await window.getByText('Successfully reset to default').waitFor();
  expect(await memory()).not.toHaveProperty('Wallpaper');
});

it('sets the screen and the dock of the whole controller, whichever slot is open', async () => {
  const { program, window, bench, id, memory, button } = await open();
  await bench.change(id, { slot: '3' });
  // Until that slot is read, no key reaches the page.
  const device = async () => (await devices(program))[0]!;
  await expect.poll(device).toMatchObject({ currentProfileIndex: 3, profileLoadingState: { 3: false } });
  const before = await memory();
  const settings = async () => {
    const { Screen, GamepadInfo, Light } = (await devices(program))[0]!.profile1 as PlainRecord;
    return { Screen, GamepadInfo, Light };
  };
  const step = async (label: string, ...keys: string[]) => {
    await window.locator('.m-slider-container').and(window.getByLabel(label)).focus();
    for (const key of ['Enter', ...keys]) await window.keyboard.press(key);
  };

  await step('Theme Color', 'ArrowRight', 'ArrowRight');
  await step('Screen Brightness', 'ArrowRight');
  await button('Static').click();
  await window.getByRole('switch', { name: 'Breathing' }).click();
  await window.getByRole('switch', { name: 'Auto On/Off' }).click();
  const sleep = window.getByRole('button', { name: 'Sleep when inactive' });
  await sleep.click();
  await sleep.click();
  await sleep.getByText('Off').waitFor();

  const wished = {
    Screen: { themeColor: { h: 2, s: 100, v: 100 }, brightness: 75 },
    GamepadInfo: { sleepTime: 0, smartStartStop: false },
    Light: { light: { mode: 3 } },
  };
  await expect.poll(settings).toMatchObject(wished);
  const names = ['GamepadParam', 'ScreenBrightness', 'ScreenThemeColor', 'StandLight'];
  const changed = async () => {
    const now = await memory();
    return Object.keys(now)
      .filter((name) => now[name] !== before[name])
      .sort();
  };
  await expect.poll(changed).toEqual(names);

  await bench.unplug(id);
  await expect.poll(async () => (await devices(program)).length).toBe(0);
  await bench.plugIn('P6S');
  await openPage(program);
  await expect.poll(settings).toMatchObject(wished);
  await sleep.getByText('Off').waitFor();
  expect(await window.getByRole('switch', { name: 'Breathing' }).getAttribute('aria-checked')).toBe('true');

  await button('Reset to default').click();
  await button('Confirm').click();
  await window.getByText('Successfully reset').waitFor();
  await sleep.getByText('10Mins').waitFor();

  // The overview shows the same.
  await window.evaluate(() => (location.hash = '#/P6S/profileInfo'));
  await window.getByRole('group', { name: 'Screen' }).waitFor();
  await sleep.click();
  await expect.poll(settings).toMatchObject({ GamepadInfo: { sleepTime: 20, smartStartStop: true } });
});

it('leaves the screen alone without a cable', async () => {
  const { window, button } = await open({ mode: 'Wireless' });
  await button('Presets 1').click();
  await window.getByText('not available in wireless mode').waitFor();
  expect(await window.getByRole('dialog').count()).toBe(0);
});

it('marks what a controller has not told, until the player sets it', async () => {
  const { window, memory } = await open({ isPlain: true });
  const untold = () => window.locator('.group[data-untold] h3').allTextContents();
  await expect.poll(untold).toEqual(['Theme Color', 'Screen Brightness', 'Dock Light Animation']);
  await window.locator('.m-slider-container').and(window.getByLabel('Screen Brightness')).focus();
  for (const key of ['Enter', 'ArrowRight']) await window.keyboard.press(key);
  await expect.poll(untold).toEqual(['Theme Color', 'Dock Light Animation']);
  await expect.poll(async () => (await memory()).ScreenBrightness).toBe('4b');
});
