import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import type { Profile } from '#common/records/profile.ts';
import { profileResolverV6 } from '#main/hid/families/v6.ts';
import { profileResolverZ9CE } from '#main/hid/families/z9ce.ts';
import { controllersOf } from './support/controllers.ts';
import { DataFolder, shareProgram, startProgram, type Program } from './support/program.ts';

const resolvers = { V6: profileResolverV6, Z9CE: profileResolverZ9CE };

/** Opens a settings page of a controller, as the player does. */
async function openSettings(
  model: keyof typeof resolvers,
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
    /** Makes the controller slow or unreliable. */
    setFaults: (faults: object) => bench.faults(id, faults),
    button: (name: string) => window.getByRole('button', { name, exact: true }),
    group: (title: string) => window.locator('.group').filter({ hasText: title }),
    switchTo: (slot: string) => bench.change(id, { slot }),
    /** The profile that the controller stores. */
    readProfile: async (slot = 1) =>
      resolvers[model].fromBytes([...(await bench.image(id, slot))]) as Profile,
    /** The received reports that begin with `kind`. */
    received: async (kind: string) => (await bench.received(id)).filter((report) => report.startsWith(kind)),
    move: (controls: object) => bench.input(id, controls),
    async press(target: Locator, key: string) {
      await target.focus();
      await bench.tap(id, key);
    },
    /** Drags the target to the right, and doesn't release the mouse button. */
    async drag(target: Locator, distance: number) {
      await target.hover();
      await window.mouse.down();
      const { x, y, width, height } = (await target.boundingBox())!;
      await window.mouse.move(x + width / 2 + distance, y + height / 2);
    },
  };
}

/** The points of a curve. */
const points = (...places: [x: number, y: number][]) => places.map(([x, y]) => ({ x, y }));

it('saves each change that the player makes to a trigger, and nothing before', async () => {
  const { window, readProfile, received, group, drag, button, press, move } = await openSettings(
    'V6',
    'Triggers',
  );
  const { R2 } = (await readProfile()).KeyProfiles;
  const readLeftTrigger = async () => (await readProfile()).KeyProfiles.L2;
  await window.getByRole('tab', { name: 'Right Trigger' }).click();
  await window.getByRole('tab', { name: 'Left Trigger' }).click();
  await window.waitForTimeout(500);
  expect(await received('0f03')).toEqual([]);

  await drag(group('Deadzone').getByRole('slider').first(), 100);
  // Pulling the other trigger normally opens its tab, but not during a drag.
  await move({ LeftTrigger: 51, RightTrigger: 255 });
  await window.getByText('20%').waitFor();
  await window.mouse.up();
  await expect.poll(readLeftTrigger).toMatchObject({
    deadzone: { beginDeadzone: 36, endDeadzone: 95 },
    curve: { type: 0, points: points([45, 16], [66, 50], [86, 84]) },
  });

  const curve = group('Curve Adjustment');
  await curve.getByRole('button').nth(1).focus();
  await window.keyboard.press('Enter');
  await curve.locator('.m-slider-container').focus();
  for (const key of ['Enter', 'ArrowDown']) await window.keyboard.press(key);
  await press(button('Fixed Mode'), 'CRO');
  await expect.poll(readLeftTrigger).toMatchObject({
    curve: { type: 1, curvature: 90, points: points([56, 11], [74, 35], [88, 66]) },
    hairTrigger: { enabled: true, mode: 2 },
  });

  await curve.getByRole('button').nth(3).click();
  await drag(curve.locator('[data-point="2"]'), 10);
  await window.mouse.up();
  await expect
    .poll(readLeftTrigger)
    .toMatchObject({ curve: { type: 3, points: points([56, 11], [79, 35], [88, 66]) } });
  const { KeyProfiles } = await readProfile();
  expect(KeyProfiles.R2).toEqual(R2);

  await window.getByRole('tab', { name: 'Right Trigger' }).click();
  await press(button('Fixed Mode'), 'CRO');
  const hairTrigger = { ...R2!.hairTrigger, enabled: true, mode: 2 };
  await expect
    .poll(async () => (await readProfile()).KeyProfiles)
    .toEqual({ ...KeyProfiles, R2: { ...R2, hairTrigger } });
});

it('saves each change that the player makes to a stick', async () => {
  const { window, readProfile, received, group, button, press, move } = await openSettings('Z9CE', 'Sticks');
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
  await expect.poll(readProfile).toMatchObject({
    Sticks: {
      Right: {
        rawEnabled: true,
        curve: { type: 3, points: points([12, 7], [31, 26], [53, 50], [75, 74], [93, 93]) },
        advanceMap: { outputType: 3, wheelMapping: { up: 'KB_W', outline: 'KB_LSHIFT' } },
      },
    },
    BasicInfo: { extend: { stickResolution: 3 } },
  });

  await group('Center Point Adjustment').getByRole('button', { name: 'up' }).click();
  // The command that moves the centre of the right stick up.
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

  const readPoint = window.getByLabel('Point 3').first();
  await readPoint.fill('33');
  await press(readPoint, 'CIR');
  await expect.poll(async () => (await readProfile()).Sticks.Right.curve.points[1]).toEqual({ x: 33, y: 26 });
});

it('lets the player use the gyro either to aim or to tilt, and pick several keys that switch it on', async () => {
  const { window, readProfile, button, move } = await openSettings('Z9CE', 'Motion');
  const motion = async () => (await readProfile()).Motion;
  await button('Activate Method: Off').click();
  await button('Activate Button').click();
  for (const key of ['LB', 'RB']) await window.getByRole('dialog').getByLabel(key, { exact: true }).click();
  await window.keyboard.press('Escape');
  await expect.poll(motion).toMatchObject({ Aim: { activateBehavior: 1, triggerKey: ['L1', 'R1'] } });

  // The other tab has other controls, so its first one gets the focus.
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

it('saves an edit in the slot where the player has made it, even if the controller switches slots meanwhile', async () => {
  const { window, readProfile, switchTo, group, drag, button } = await openSettings('V6', 'Triggers');
  const trigger = async (slot: number) => (await readProfile(slot)).KeyProfiles.L2;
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

/** Reads again and again until the program has ended, and returns the last result. */
async function readUntilEnd<Value>(
  { ended }: Program,
  read: () => Promise<Value>,
): Promise<Value | undefined> {
  let last: Value | undefined;
  let isEnded = false;
  void ended.then(() => (isEnded = true));
  while (!isEnded) last = await read().catch(() => last);
  return last;
}

it('saves what the player is still typing when the controller switches slots or the window closes', async () => {
  const { program, window, readProfile, setFaults, switchTo, group } = await openSettings(
    'Z9CE',
    'Sticks',
    () => startProgram(new DataFolder(), ['--controllers', 'Z9CE']),
  );
  const readPoint = async (slot: number) => (await readProfile(slot)).Sticks.Left.curve.points[1]!.x;
  const typePoint = async (text: string) => {
    await group('Curve Adjustment').getByRole('button').nth(3).click();
    await window.getByLabel('Point 3').first().fill(text);
  };
  const untouched = await readPoint(2);
  await typePoint('31');
  await switchTo('2');
  await expect.poll(() => readPoint(1)).toBe(31);
  expect(await readPoint(2)).toBe(untouched);

  await typePoint('35');
  // Slows down the end of the program, so that the test can still read the image.
  await setFaults({ delayMs: 150 });
  await program.control('/desktop/window', { state: 'closed' });
  expect(await readUntilEnd(program, () => readPoint(2))).toBe(35);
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
      // The page can close before this call returns.
      isBusy.catch(() => undefined);
      return control('/desktop/window', { state: 'closed' });
    },
  ],
])('stays open until the controller has received the player’s last edit when %s', async (_, end) => {
  const { program, readProfile, setFaults, group, drag, window } = await openSettings('V6', 'Triggers', () =>
    startProgram(new DataFolder(), ['--controllers', 'V6']),
  );
  // Slows down the end of the program, so that the test can still read the image.
  await setFaults({ delayMs: 150 });
  await drag(group('Deadzone').getByRole('slider').first(), 100);
  await window.mouse.up();
  await end(program);
  const last = await readUntilEnd(program, readProfile);
  expect(last?.KeyProfiles.L2).toMatchObject({ deadzone: { beginDeadzone: 36 } });
});
