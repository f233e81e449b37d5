import { expect, it } from 'vitest';
import type { Profile } from '#common/records/profile.ts';
import { profileResolverV6 } from '#main/hid/families/v6.ts';
import { controllersOf } from './support/controllers.ts';
import { DataFolder, startProgram } from './support/program.ts';

it('sets how strongly the motors vibrate, and never leaves one running that is tried out', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'V6']);
  const { window, control } = program;
  const bench = controllersOf(program);
  for (const page of ['Triggers', 'Vibrations']) await window.getByRole('button', { name: page }).click();
  const [{ id }] = await bench.list();

  await window.locator('.m-slider-container').first().focus();
  for (const key of ['Enter', 'ArrowLeft']) await window.keyboard.press(key);
  const stored = async () => profileResolverV6.fromBytes([...(await bench.image(id, 1))]) as Profile;
  await expect.poll(stored).toMatchObject({ BasicInfo: { motor: { leftMotor: 2, rightMotor: 3 } } });
  // As many marks on the grips of the picture.
  await expect.poll(() => window.locator('.motor > .lit').count()).toBe(5);

  const told = async () => (await bench.vibration(id)).map(({ left, right }) => `${left} ${right}`);
  const last = async () => (await told()).at(-1);
  const rests = async (): Promise<void> => {
    // The page stops them, and a moment later the driver does.
    await expect.poll(async () => (await told()).slice(-2)).toEqual(['0 0', '0 0']);
    const { length } = await told();
    await window.waitForTimeout(100);
    expect(new Set((await told()).slice(length - 1))).toEqual(new Set(['0 0']));
  };
  const ends: [end: () => Promise<unknown>, undo: () => Promise<unknown>][] = [
    [() => window.getByRole('switch').click(), () => window.getByRole('switch').click()],
    [
      () => control('/desktop/window', { isFocused: false }),
      () => control('/desktop/window', { isFocused: true }),
    ],
    [() => window.getByRole('button', { name: 'Triggers' }).click(), async () => undefined],
  ];
  for (const [end, undo] of ends) {
    await bench.input(id, { LeftTrigger: 0, RightTrigger: 200 });
    await expect.poll(last).toBe('0 200');
    await end();
    await rests();
    await bench.input(id, { RightTrigger: 0 });
    await undo();
    await rests();
  }
});
