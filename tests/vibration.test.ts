import { expect, it } from 'vitest';
import type { Profile } from '#common/records/profile.ts';
import { profileResolverV6 } from '#main/hid/families/v6.ts';
import { controllersOf } from './support/controllers.ts';
import { DataFolder, startProgram } from './support/program.ts';

it('lets the player set and try out how strongly the motors vibrate, and always stops them afterwards', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'V6']);
  const { window, control } = program;
  const bench = controllersOf(program);
  for (const page of ['Triggers', 'Vibrations']) await window.getByRole('button', { name: page }).click();
  const [{ id }] = await bench.list();

  await window.locator('.m-slider-container').first().focus();
  for (const key of ['Enter', 'ArrowLeft']) await window.keyboard.press(key);
  const stored = async () => profileResolverV6.fromBytes([...(await bench.image(id, 1))]) as Profile;
  await expect.poll(stored).toMatchObject({ BasicInfo: { motor: { leftMotor: 2, rightMotor: 3 } } });
  // The picture marks each level of strength on its grips: 2 and 3.
  await expect.poll(() => window.locator('.motor > .lit').count()).toBe(5);

  const readCommands = async () => (await bench.vibration(id)).map(({ left, right }) => `${left} ${right}`);
  const readLastCommand = async () => (await readCommands()).at(-1);
  const expectRest = async (): Promise<void> => {
    // The page stops the motors, and the driver does it again a moment later.
    await expect.poll(async () => (await readCommands()).slice(-2)).toEqual(['0 0', '0 0']);
    const { length } = await readCommands();
    await window.waitForTimeout(100);
    expect(new Set((await readCommands()).slice(length - 1))).toEqual(new Set(['0 0']));
  };
  /** Everything that must stop the motors, and how to undo it. */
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
    await expect.poll(readLastCommand).toBe('0 200');
    await end();
    await expectRest();
    await bench.input(id, { RightTrigger: 0 });
    await undo();
    await expectRest();
  }
});
