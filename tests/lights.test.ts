import { expect, it, onTestFinished } from 'vitest';
import type { SlotLights } from '#common/records/lights.ts';
import { lightProfileResolverH5ProCE } from '#main/hid/families/h5-pro-ce.ts';
import { lightProfileResolverV6 } from '#main/hid/families/v6.ts';
import { lightProfileResolverW4_8K } from '#main/hid/families/w4-8k.ts';
import { controllersOf, devices } from './support/controllers.ts';
import { shareProgram } from './support/program.ts';

it('moves the focus from the tabs to the chosen light, also if that is not in the first row', async () => {
  const { window } = await shareProgram('Z9Pro');
  await window.getByRole('button', { name: 'Lights' }).click();
  await window.locator('.sub-menu-selected').focus();
  await window.keyboard.press('ArrowDown');
  await expect.poll(() => window.locator(':focus').innerText()).toBe('Colorful');
});

it('saves the lights that the player picks for a slot, and leaves all other settings as they were', async () => {
  const program = await shareProgram('H5ProCE');
  const { window } = program;
  const bench = controllersOf(program);
  await window.getByRole('button', { name: 'Lights' }).click();
  const [{ id }] = await bench.list();
  const readStored = async () =>
    lightProfileResolverH5ProCE.fromBytes([...(await bench.image(id, 'Light'))]).Light;
  const button = (name: string) => window.getByRole('button', { name, exact: true });
  const before = await readStored();
  const { Animation1, Animation2 } = before as Record<'Animation1' | 'Animation2', SlotLights>;

  // Makes the first light yellow. The second one had the same colour and must keep it.
  const yellow = window.locator('.colours > button').nth(11);
  await button('1').click();
  await window.locator('.picker-container :focus').waitFor();
  const isPickerVisible = () =>
    window.evaluate(() => {
      const [picker, panel] = ['.picker-container', '.panel'].map((part) => document.querySelector(part)!);
      return picker!.getBoundingClientRect().bottom < panel!.getBoundingClientRect().bottom;
    });
  await expect.poll(isPickerVisible).toBe(true);
  await yellow.click();
  await button('2').click();
  await expect.poll(() => window.locator('.number input').first().inputValue()).toBe('200');
  await bench.change(id, { slot: '2' });
  await expect.poll(async () => (await devices(program))[0]?.currentProfileIndex).toBe(2);
  const color = { ...Animation1!.color, lowerLeft: { h: 57, s: 100, v: 100 } };
  await expect.poll(readStored).toEqual({ ...before, Animation1: { ...Animation1, color } });

  await button('Colorful').click();
  const speed = window.locator('.m-slider-container').filter({ hasText: 'Speed' });
  await speed.focus();
  for (const key of ['Enter', 'ArrowLeft']) await window.keyboard.press(key);
  const changedLight = { ...Animation2!.light, mode: 4, phantomSpeed: 49 };
  const after = {
    ...before,
    Animation1: { ...Animation1, color },
    Animation2: { ...Animation2, light: changedLight },
  };
  await expect.poll(readStored).toEqual(after);

  await bench.faults(id, { dropReplies: 1000 });
  await button('Reset to default').click();
  await button('Confirm').click();
  await window.getByText('Failed to reset to default').waitFor();
  await bench.faults(id, {});
});

it('lets the player change the frames of an animation, and saves each change', async () => {
  const program = await shareProgram('V6');
  const { window } = program;
  const bench = controllersOf(program);
  await window.getByRole('button', { name: 'Lights' }).click();
  const [{ id }] = await bench.list();
  const readStored = async () =>
    lightProfileResolverV6.fromBytes([...(await bench.image(id, 'Light'))]).Light;
  const button = (name: string) => window.getByRole('button', { name, exact: true });
  const before = await readStored();
  const { Animation3 } = before as Partial<Record<string, unknown>>;

  const frame = window.locator('.frame');
  await frame.nth(4).click();
  await button('Pulse').click();
  // The selected fifth frame was removed. When a fifth one is added again, it must not be selected.
  for (let added = 0; added < 3; added++) await button('Add').click();
  expect(await window.locator('.frame.selected').innerText()).toBe('2');
  for (let removed = 0; removed < 3; removed++) await button('Delete').click();
  await frame.nth(1).click();
  await window.locator('.bulb > button').nth(3).click();
  await window.locator('.colours > button').nth(11).click();
  // The colours that are picked from here on belong to the first frame.
  await frame.nth(0).click();
  await window.locator('.bulb > button').nth(0).click();
  await window.locator('.colours > button').nth(9).click();
  const changed = {
    Speed: 5,
    KeyFrameCount: 2,
    Brightness: 100,
    Frame0: { RGB0: '#ed1c24', RGB1: '#8000ff', RGB2: '#ff0000', RGB3: '#ff00c8', RGB4: '#ff0000' },
    Frame1: { RGB0: '#0080ff', RGB1: '#0080ff', RGB2: '#000000', RGB3: '#0080ff', RGB4: '#fff200' },
  };
  await expect.poll(readStored).toMatchObject({ ...before, Animation0: changed });

  await button('Copy').click();
  await button('Animations 3').click();
  await expect
    .poll(readStored)
    .toMatchObject({ ...before, ConfigIndex: 2, Animation0: changed, Animation2: changed });

  // A copy that was begun but not finished must not be made by a later press.
  await button('Copy').click();
  await button('Alarm').click();
  await window.locator('.copying').waitFor({ state: 'detached' });
  await button('Animations 4').click();
  await expect.poll(readStored).toMatchObject({ ConfigIndex: 3, Animation3 });

  for (const [from, key, to] of [
    ['[aria-label=Copy]', 'Under', '.animation'],
    ['.animation:last-child', 'Under', '.preset'],
    ['.preset:last-child', 'Under', '.play'],
    ['.play', 'Up', '.preset'],
    ['.play', 'Under', '.frame'],
    ['.tool:last-child', 'Up', '.play'],
    ['.tool:last-child', 'Under', '.bulb > button'],
    ['.bulb:last-child > button', 'Up', '.frame'],
  ] as const) {
    await window.locator(from).focus();
    await bench.tap(id, key);
    const first = window.locator(to).first();
    await expect.poll(() => first.evaluate((element) => element === document.activeElement)).toBe(true);
  }
});

it('never saves a drag in another animation when the controller switches to it meanwhile', async () => {
  const program = await shareProgram('V6');
  const { window } = program;
  const { mouse } = window;
  const bench = controllersOf(program);
  await window.getByRole('button', { name: 'Lights' }).click();
  const [{ id }] = await bench.list();
  const readStored = async () =>
    lightProfileResolverV6.fromBytes([...(await bench.image(id, 'Light'))]).Light;
  const { Animation0, Animation1 } = (await readStored()) as Record<string, unknown>;

  await window.locator('.bulb > button').first().click();
  const field = window.locator('.shade-field');
  await field.hover();
  const { x, y } = (await field.boundingBox())!;
  await mouse.down();
  await mouse.move(x + 20, y + 20);
  await expect.poll(readStored).not.toMatchObject({ Animation0 });
  await bench.change(id, { slot: 'Light', offset: 0, bytes: '01' });
  await field.waitFor({ state: 'hidden' });
  await mouse.move(x + 90, y + 40);
  await mouse.up();
  await window.getByText('Audio Reactive Mode').click();
  await expect.poll(readStored).toMatchObject({ AudioReactiveMode: true, ConfigIndex: 1, Animation1 });

  // After the mouse has dragged a frame, a press on the controller still selects the focused one.
  await window.getByRole('button', { name: 'Flow' }).click();
  const frame = window.locator('.frame');
  const { x: left, y: top } = (await frame.first().boundingBox())!;
  await mouse.move(left + 10, top + 10);
  await mouse.down();
  await expect
    .poll(async () => {
      for (const distance of [40, 45]) await mouse.move(left + distance, top + 10);
      return window.locator('.frame.moved').count();
    })
    .toBe(1);
  await mouse.up();
  await frame.nth(3).focus();
  await bench.tap(id, 'CRO');
  await expect.poll(() => window.locator('.frame.selected').innerText()).toBe('4');
});

it('lets the player change and reset the lights of the open slot on the overview', async () => {
  const program = await shareProgram('W4_8K');
  const { window } = program;
  const bench = controllersOf(program);
  const tile = window.getByRole('group', { name: 'Lights' });
  const press = (name: string) => window.getByRole('button', { name, exact: true }).click();
  await press('Breathing');
  const [{ id }] = await bench.list();
  const readStored = async () =>
    lightProfileResolverW4_8K.fromBytes([...(await bench.image(id, 'Light'))]).Light;
  const before = { ...(await readStored()) } as { Animation1: SlotLights };

  await tile.locator('.m-slider-container').filter({ hasText: 'Speed' }).focus();
  for (const key of ['Enter', 'ArrowLeft']) await window.keyboard.press(key);
  await tile.getByRole('switch').click();
  await bench.change(id, { slot: '2' });
  const { Animation1 } = before;
  const changed = { ...Animation1, light: { ...Animation1!.light, mode: 2, breathingSpeed: 49 } };
  const after = { ...before, RaiseWakeUp: false, Animation1: changed };
  await expect.poll(readStored).toEqual(after);
  await expect.poll(() => tile.locator('.btn-selected').innerText()).toBe('Colorful');

  await press('Reset to default');
  await press('Confirm');
  await expect
    .poll(readStored)
    .toMatchObject({ ...after, RaiseWakeUp: true, Animation2: { light: { mode: 1, phantomHue: 100 } } });
  await expect.poll(() => tile.locator('.btn-selected').innerText()).toBe('Static');

  // The button test has the same reset.
  await bench.change(id, { slot: '1' });
  await expect.poll(() => tile.locator('.btn-selected').innerText()).toBe('Breathing');
  await press('Button Test');
  await press('Reset to default');
  await press('Confirm');
  await expect.poll(readStored).toMatchObject({ Animation1: { light: { mode: 1, breathingSpeed: 50 } } });
});

it('draws the lights in the right places on the picture, however large the window is', async () => {
  const { window } = await shareProgram('H5ProCE');
  await window.getByRole('button', { name: 'Lights' }).click();
  /** A point at the lower left of the ring of light, and one on the home key inside the ring. */
  const points = [
    [483.5, 261.5],
    [500, 245],
  ];
  const colours = () =>
    window.evaluate((points) => {
      const canvas = document.querySelector<HTMLCanvasElement>('main svg canvas')!;
      const plane = canvas.closest('g')!.getScreenCTM()!;
      const { left, top, width } = canvas.getBoundingClientRect();
      return points.map(([x, y]) => {
        const onCanvas = [plane.e + plane.a * x! - left, plane.f + plane.d * y! - top];
        const [column, row] = onCanvas.map((length) => (length * canvas.width) / width);
        const { data } = canvas.getContext('2d')!.getImageData(column!, row!, 1, 1);
        return [...data.slice(0, 3)].map((value) => 5 * Math.round(value / 5));
      });
    }, points);
  const [blue, transparent] = [
    [0, 170, 255],
    [0, 0, 0],
  ];
  for (const scale of [1, 1.5, 1]) {
    await window.setViewportSize({ width: 1000 * scale, height: 700 * scale });
    await expect.poll(colours).toEqual([blue, transparent]);
  }
});

it('keeps a dragged handle under the pointer in a large window, too', async () => {
  const { window } = await shareProgram('V6');
  const { mouse } = window;
  await window.setViewportSize({ width: 1920, height: 1080 });
  onTestFinished(() => window.setViewportSize({ width: 1000, height: 700 }));
  await window.getByRole('button', { name: 'Lights' }).click();
  await window.locator('.bulb > button').first().click();
  for (const handle of ['.shade-field i', '.panel .thumb', '.scroll-container > .bar i']) {
    const readCentre = async () => {
      const { x, y, width, height } = (await window.locator(handle).first().boundingBox())!;
      return { x: x + width / 2, y: y + height / 2 };
    };
    // Waits until the panel has scrolled to the controls that were just opened.
    await (await window.locator(handle).first().elementHandle())!.waitForElementState('stable');
    const { x, y } = await readCentre();
    const field = (await window.locator(handle).first().locator('..').boundingBox())!;
    // The handle may be at an edge, so it's dragged to the side with more room.
    const dragDistance = x < field.x + field.width / 2 ? 60 : -60;
    const to = handle.endsWith('bar i') ? { x, y: y + 60 } : { x: x + dragDistance, y };
    await mouse.move(x, y);
    await mouse.down();
    await mouse.move(to.x, to.y, { steps: 3 });
    const distance = async () => Math.hypot((await readCentre()).x - to.x, (await readCentre()).y - to.y);
    await expect.poll(distance, { message: handle }).toBeLessThan(3);
    await mouse.up();
  }
});
