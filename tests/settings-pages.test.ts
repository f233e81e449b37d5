import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import type { Profile } from '#common/records/profile.ts';
import { profileResolverV6 } from '#main/hid/families/v6.ts';
import { profileResolverZ9CE } from '#main/hid/families/z9ce.ts';
import { controllersOf } from './support/controllers.ts';
import { DataFolder, shareProgram, startProgram, type Program } from './support/program.ts';

const codecs = { V6: profileResolverV6, Z9CE: profileResolverZ9CE };

/** Opens a controller's settings page as the user does. */
async function open(
  model: keyof typeof codecs,
  page: 'Triggers' | 'Sticks' | 'Motion',
  start = () => shareProgram(model),
) {
  const program = await start();
  const { window } = program;
  const bench = controllersOf(program);
  await window.getByRole('button', { name: page }).click();
  await window.getByRole('tablist').waitFor();
  const [{ id }] = await bench.list();

  return {
    program,
    window,
    /** Makes the controller slow or forgetful. */
    spoil: (faults: object) => bench.faults(id, faults),
    button: (name: string) => window.getByRole('button', { name, exact: true }),
    group: (title: string) => window.locator('.group').filter({ hasText: title }),
    switchTo: (slot: string) => bench.change(id, { slot }),
    /** What the controller keeps. */
    stored: async (slot = 1) => codecs[model].fromBytes([...(await bench.image(id, slot))]) as Profile,
    /** The reports of one kind that it got. */
    received: async (kind: string) => (await bench.received(id)).filter((report) => report.startsWith(kind)),
    move: (controls: object) => bench.input(id, controls),
    async press(target: Locator, key: string) {
      await target.focus();
      await bench.tap(id, key);
    },
    /** Takes hold of the target, and moves it to the right. */
    async drag(target: Locator, distance: number) {
      await target.hover();
      await window.mouse.down();
      const { x, y, width, height } = (await target.boundingBox())!;
      await window.mouse.move(x + width / 2 + distance, y + height / 2);
    },
  };
}

const line = (...places: [x: number, y: number][]) => places.map(([x, y]) => ({ x, y }));

it('brings what is done to a trigger to the controller, and nothing before', async () => {
  const { window, stored, received, group, drag, button, press, move } = await open('V6', 'Triggers');
  const { R2 } = (await stored()).KeyProfiles;
  const left = async () => (await stored()).KeyProfiles.L2;
  await window.getByRole('tab', { name: 'Right Trigger' }).click();
  await window.getByRole('tab', { name: 'Left Trigger' }).click();
  await window.waitForTimeout(500);
  expect(await received('0f03')).toEqual([]);

  await drag(group('Deadzone').getByRole('slider').first(), 100);
  // No other tab opens under the drag.
  await move({ LeftTrigger: 51, RightTrigger: 255 });
  await window.getByText('20%').waitFor();
  await window.mouse.up();
  await expect.poll(left).toMatchObject({
    deadzone: { beginDeadzone: 36, endDeadzone: 95 },
    curve: { type: 0, points: line([45, 16], [66, 50], [86, 84]) },
  });

  const curve = group('Curve Adjustment');
  await curve.getByRole('button').nth(1).focus();
  await window.keyboard.press('Enter');
  await curve.locator('.m-slider-container').focus();
  for (const key of ['Enter', 'ArrowDown']) await window.keyboard.press(key);
  await press(button('Fixed Mode'), 'CRO');
  await expect.poll(left).toMatchObject({
    curve: { type: 1, curvature: 90, points: line([56, 11], [74, 35], [88, 66]) },
    hairTrigger: { enabled: true, mode: 2 },
  });

  await curve.getByRole('button').nth(3).click();
  await drag(curve.locator('[data-point="2"]'), 10);
  await window.mouse.up();
  await expect.poll(left).toMatchObject({ curve: { type: 3, points: line([56, 11], [79, 35], [88, 66]) } });
  const { KeyProfiles } = await stored();
  expect(KeyProfiles.R2).toEqual(R2);

  await window.getByRole('tab', { name: 'Right Trigger' }).click();
  await press(button('Fixed Mode'), 'CRO');
  const hairTrigger = { ...R2!.hairTrigger, enabled: true, mode: 2 };
  await expect
    .poll(async () => (await stored()).KeyProfiles)
    .toEqual({ ...KeyProfiles, R2: { ...R2, hairTrigger } });
});

it('brings what is done to a stick to the controller', async () => {
  const { window, stored, received, group, button, press, move } = await open('Z9CE', 'Sticks');
  const tab = (name: string, selected?: boolean) => window.getByRole('tab', { name, selected });
  await tab('Right Stick').click();
  await group('Curve Adjustment').getByRole('button').nth(3).click();
  await window.getByLabel('Point 3').first().fill('31');
  await move({ LeftTrigger: 255 });
  await tab('Left Stick', true).waitFor();
  await tab('Right Stick').click();
  await press(button('Raw'), 'CRO');
  await group('Joystick Resolution').locator('.m-slider-container').focus();
  for (const key of ['Enter', 'ArrowLeft']) await window.keyboard.press(key);

  await button('Advanced Settings').click();
  await button('Output').and(window.locator(':focus')).click();
  await group('Overlap Area').getByRole('button', { name: 'WASD' }).click();
  await expect.poll(stored).toMatchObject({
    Sticks: {
      Right: {
        rawEnabled: true,
        curve: { type: 3, points: line([12, 7], [31, 26], [53, 50], [75, 74], [93, 93]) },
        advanceMap: { outputType: 3, wheelMapping: { up: 'KB_W', outline: 'KB_LSHIFT' } },
      },
    },
    BasicInfo: { extend: { stickResolution: 3 } },
  });

  await group('Center Point Adjustment').getByRole('button', { name: 'up' }).click();
  // The right stick, upwards.
  await expect.poll(() => received('0fe20102')).toHaveLength(1);
  for (const [from, key, to] of [
    ['up', 'Left', 'left'],
    ['under', 'Right', 'right'],
  ] as const) {
    await press(window.locator(`.slot.${from}`), key);
    await window.locator(`.slot.${to}:focus`).waitFor();
  }
  for (const [side, pulled] of [
    ['Left', { LeftTrigger: 255 }],
    ['Right', { RightTrigger: 255 }],
  ] as const) {
    await move({ LeftTrigger: 0, RightTrigger: 0 });
    await move(pulled);
    await window.getByRole('heading', { name: `${side} Stick - Advanced Settings` }).waitFor();
  }
  await press(button('Output'), 'CIR');
  await button('Raw').waitFor();

  const point = window.getByLabel('Point 3').first();
  await point.fill('33');
  await press(point, 'CIR');
  await expect.poll(async () => (await stored()).Sticks.Right.curve.points[1]).toEqual({ x: 33, y: 26 });
});

it('lets one use of the gyro work at a time, and up to three keys switch it on', async () => {
  const { window, stored, button, move } = await open('Z9CE', 'Motion');
  const motion = async () => (await stored()).Motion;
  await button('Activate Method: Off').click();
  await button('Activate Button').click();
  for (const key of ['LB', 'RB']) await window.getByRole('dialog').getByLabel(key, { exact: true }).click();
  await window.keyboard.press('Escape');
  await expect.poll(motion).toMatchObject({ Aim: { activateBehavior: 1, triggerKey: ['L1', 'R1'] } });

  // The other use has other controls, and begins with its first.
  await window.getByRole('switch').last().focus();
  for (const RightTrigger of [255, 0]) await move({ RightTrigger });
  const focused = () => window.evaluate(() => document.activeElement!.ariaLabel);
  await expect.poll(focused).toBe('X-Axis Output Mode');
  await button('Activate Method: Off').click();
  await expect.poll(motion).toMatchObject({
    Aim: { activateBehavior: 0, triggerKey: ['L1', 'R1'] },
    Tilt: { activateBehavior: 1 },
  });
});

it('keeps an edit in its slot when the controller switches to another one', async () => {
  const { window, stored, switchTo, group, drag, button } = await open('V6', 'Triggers');
  const trigger = async (slot: number) => (await stored(slot)).KeyProfiles.L2;
  const untouched = (await trigger(2))!;
  await drag(group('Deadzone').getByRole('slider').first(), 100);
  await switchTo('2');
  await expect.poll(() => trigger(1)).toMatchObject({ deadzone: { beginDeadzone: 36 } });
  await window.mouse.move(300, 300);
  await window.mouse.up();

  await button('Fixed Mode').click();
  const hairTrigger = { ...untouched.hairTrigger, enabled: true, mode: 2 };
  await expect.poll(() => trigger(2)).toEqual({ ...untouched, hairTrigger });
  await button('Reset to default').click();
  await button('Confirm').click();
  await window.getByText('Successfully reset Profile 2 to default').waitFor();
  await expect.poll(() => trigger(2)).toMatchObject({ hairTrigger: { enabled: false } });
  expect(await trigger(1)).toMatchObject({ deadzone: { beginDeadzone: 36 } });
});

/** What is read last before a program has ended. */
async function lastOf<Value>({ ended }: Program, read: () => Promise<Value>): Promise<Value | undefined> {
  let last: Value | undefined;
  let isEnded = false;
  void ended.then(() => (isEnded = true));
  while (!isEnded) last = await read().catch(() => last);
  return last;
}

it('counts what is still being typed when the controller goes to another slot, or the window closes', async () => {
  const { program, window, stored, spoil, switchTo, group } = await open('Z9CE', 'Sticks', () =>
    startProgram(new DataFolder(), ['--controllers', 'Z9CE']),
  );
  const point = async (slot: number) => (await stored(slot)).Sticks.Left.curve.points[1]!.x;
  const type = async (text: string) => {
    await group('Curve Adjustment').getByRole('button').nth(3).click();
    await window.getByLabel('Point 3').first().fill(text);
  };
  const untouched = await point(2);
  await type('31');
  await switchTo('2');
  await expect.poll(() => point(1)).toBe(31);
  expect(await point(2)).toBe(untouched);

  await type('35');
  // Leaves a moment in which the controller can be asked.
  await spoil({ delayMs: 150 });
  await program.control('/desktop/window', { state: 'closed' });
  expect(await lastOf(program, () => point(2))).toBe(35);
});

it.each<[string, end: (program: Program) => unknown]>([
  ['the system closes the window', ({ control }) => control('/desktop/window', { state: 'closed' })],
  ['it is interrupted', ({ stop }) => void stop()],
  [
    'the window of a busy page closes',
    ({ window, control }) => {
      const isBusy = window.evaluate(() => {
        for (const end = performance.now() + 2500; performance.now() < end;);
      });
      // It can go before it has answered.
      isBusy.catch(() => undefined);
      return control('/desktop/window', { state: 'closed' });
    },
  ],
])('stays until the controller has the last edit when %s', async (_, end) => {
  const { program, stored, spoil, group, drag, window } = await open('V6', 'Triggers', () =>
    startProgram(new DataFolder(), ['--controllers', 'V6']),
  );
  // Leaves a moment in which the controller can be asked.
  await spoil({ delayMs: 150 });
  await drag(group('Deadzone').getByRole('slider').first(), 100);
  await window.mouse.up();
  await end(program);
  const last = await lastOf(program, stored);
  expect(last?.KeyProfiles.L2).toMatchObject({ deadzone: { beginDeadzone: 36 } });
});
