import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { PlainObject } from '#common/plain-data.ts';
import { encodePng } from '../tools/artwork/kit/png.ts';
import { controllersOf, devices } from './support/controllers.ts';
import { DataFolder, shareProgram, type Program } from './support/program.ts';

/** Plugs in a controller with a screen, and opens its page for that. */
async function openScreenPage(options: object = {}) {
  const program = await shareProgram();
  const { window } = program;
  const bench = controllersOf(program);
  const { id } = await bench.plugIn('P6S', options);
  const readRecords = () => bench.records(id);
  const button = (name: string) => window.getByRole('button', { name, exact: true });
  await showScreenPage(program);
  return { program, window, bench, id, readRecords, button };
}

/** Waits for a text in the panel, as the overview, which may still be opening, shows some of the same texts. */
async function showScreenPage({ window }: Program): Promise<void> {
  await window.waitForURL(/P6S/);
  await window.evaluate(() => (location.hash = '#/P6S/profileInfo/screen'));
  await window.locator('.panel').getByText('Screen Brightness').waitFor();
}

const [width, height] = [640, 400];
const picture = encodePng({
  columns: width,
  rows: height,
  pixels: new Uint8Array(3 * width * height).fill(200),
  bytesPerPixel: 3,
});
/** The start of a PNG picture with 160 × 80 pixels, the size of the screen. In hexadecimal. */
const screenPicture = /^89504e470d0a1a0a0000000d49484452000000a000000050/;

it("puts the player's own pictures on the controller's screen, and offers the last five again", async () => {
  const { program, window, bench, id, readRecords, button } = await openScreenPage();
  const dialog = window.getByRole('dialog');
  const upload = button('Upload Wallpaper');
  const folder = new DataFolder();
  const choose = async (name: string) => {
    // While it still loads the last picture, the editor ignores the next one.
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
  await expect.poll(async () => (await readRecords()).Wallpaper).toMatch(screenPicture);
  const first = (await readRecords()).Wallpaper;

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
  // The current picture can be cropped again.
  await window.keyboard.press('Escape');
  await button('Edit Wallpaper').click();
  for (let count = 0; count < 5; count++) {
    await window.getByRole('dialog').getByLabel('+').click();
    await upload.click();
    await expect.poll(() => recent.count()).toBe(Math.min(count + 2, 5));
  }
  await window.keyboard.press('Escape');

  // Presets don't count as the player's own pictures.
  await button('Presets 3').click();
  await window.getByText('Wallpaper uploaded').last().waitFor();
  await expect.poll(async () => (await readRecords()).Wallpaper).not.toBe(first);
  await bench.tap(id, 'CIR');
  expect(await recent.count()).toBe(5);

  await recent.last().focus();
  await bench.tap(id, 'SQU');
  await expect.poll(() => window.locator(':focus').getAttribute('aria-label')).toBe('History 4');
  for (let remaining = 3; remaining >= 0; remaining--) {
    await bench.tap(id, 'SQU');
    await expect.poll(() => recent.count()).toBe(remaining);
  }
  await expect.poll(() => window.locator(':focus').getAttribute('aria-label')).toBe('Edit Wallpaper');
});

it('tells the player whether the controller shows its original picture again after a reset', async () => {
  const { window, bench, id, readRecords, button } = await openScreenPage();
  await button('Presets 1').click();
  await expect.poll(async () => (await readRecords()).Wallpaper).toMatch(screenPicture);
  const reset = window.getByRole('dialog').getByLabel('Reset to default');

  await reset.click();
  await button('Confirm').waitFor();
  for (const dialogCount of [1, 0]) {
    await bench.tap(id, 'CIR');
    await expect.poll(() => window.getByRole('dialog').count()).toBe(dialogCount);
  }
  await button('Edit Wallpaper').click();
  await bench.faults(id, { busyReplies: 99 });
  await reset.click();
  await button('Confirm').click();
  await window.getByRole('alert').getByText('Failed to reset').waitFor();
  await bench.faults(id, {});
  expect(await readRecords()).toHaveProperty('Wallpaper');
  await reset.click();
  await button('Confirm').click();
  await window.getByText('Successfully reset to default').waitFor();
  expect(await readRecords()).not.toHaveProperty('Wallpaper');
});

it('lets the player set up the screen and the dock, which all slots share', async () => {
  const { program, window, bench, id, readRecords, button } = await openScreenPage();
  await bench.change(id, { slot: '3' });
  // The page ignores keys until the program has read the new slot.
  const device = async () => (await devices(program))[0]!;
  await expect.poll(device).toMatchObject({ currentProfileIndex: 3, profileLoadingState: { 3: false } });
  const before = await readRecords();
  const settings = async () => {
    const { Screen, GamepadInfo, Light } = (await devices(program))[0]!.profile1 as PlainObject;
    return { Screen, GamepadInfo, Light };
  };
  const changeSlider = async (label: string, ...keys: string[]) => {
    await window.locator('.m-slider-container').and(window.getByLabel(label)).focus();
    for (const key of ['Enter', ...keys]) await window.keyboard.press(key);
  };

  await changeSlider('Theme Color', 'ArrowRight', 'ArrowRight');
  await changeSlider('Screen Brightness', 'ArrowRight');
  await button('Static').click();
  await window.getByRole('switch', { name: 'Breathing' }).click();
  await window.getByRole('switch', { name: 'Auto On/Off' }).click();
  const sleepButton = window.getByRole('button', { name: 'Sleep when inactive' });
  await sleepButton.click();
  await sleepButton.click();
  await sleepButton.getByText('Off').waitFor();

  const wantedSettings = {
    Screen: { themeColor: { h: 2, s: 100, v: 100 }, brightness: 75 },
    GamepadInfo: { sleepTime: 0, smartStartStop: false },
    Light: { light: { mode: 3 } },
  };
  await expect.poll(settings).toMatchObject(wantedSettings);
  const changedRecords = ['GamepadParam', 'ScreenBrightness', 'ScreenThemeColor', 'StandLight'];
  const findChangedRecords = async () => {
    const now = await readRecords();
    return Object.keys(now)
      .filter((name) => now[name] !== before[name])
      .sort();
  };
  await expect.poll(findChangedRecords).toEqual(changedRecords);

  await bench.unplug(id);
  await expect.poll(async () => (await devices(program)).length).toBe(0);
  await bench.plugIn('P6S');
  await showScreenPage(program);
  await expect.poll(settings).toMatchObject(wantedSettings);
  await sleepButton.getByText('Off').waitFor();
  expect(await window.getByRole('switch', { name: 'Breathing' }).getAttribute('aria-checked')).toBe('true');

  await button('Reset to default').click();
  await button('Confirm').click();
  await window.getByText('Successfully reset').waitFor();
  await sleepButton.getByText('10Mins').waitFor();

  // The overview has the same settings.
  await window.evaluate(() => (location.hash = '#/P6S/profileInfo'));
  await window.getByRole('group', { name: 'Screen' }).waitFor();
  await sleepButton.click();
  await expect.poll(settings).toMatchObject({ GamepadInfo: { sleepTime: 20, smartStartStop: true } });
});

it('tells the player that pictures can’t be put on the screen without a cable', async () => {
  const { window, button } = await openScreenPage({ mode: 'Wireless' });
  await button('Presets 1').click();
  await window.getByText('not available in wireless mode').waitFor();
  expect(await window.getByRole('dialog').count()).toBe(0);
});

it('marks settings that the controller has not reported until the player changes them', async () => {
  const { window, readRecords } = await openScreenPage({ isPlain: true });
  const readUnreportedTitles = () => window.locator('.group[data-unreported] h3').allTextContents();
  await expect
    .poll(readUnreportedTitles)
    .toEqual(['Theme Color', 'Screen Brightness', 'Dock Light Animation']);
  await window.locator('.m-slider-container').and(window.getByLabel('Screen Brightness')).focus();
  for (const key of ['Enter', 'ArrowRight']) await window.keyboard.press(key);
  await expect.poll(readUnreportedTitles).toEqual(['Theme Color', 'Dock Light Animation']);
  await expect.poll(async () => (await readRecords()).ScreenBrightness).toBe('4b');
});
