import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { png } from '../tools/artwork/kit/png.ts';
import { controllersOf } from './support/controllers.ts';
import { DataFolder, shareProgram } from './support/program.ts';

/** A dialog that has just come takes no press yet. */
const AGAIN = 1000;

/** For some things, Chromium asks for a click or a key just before. Presses of a controller are neither. */
it('puts a picture on the screen for a player who has touched nothing but the controller', async () => {
  const program = await shareProgram('P6S');
  const { window, control } = program;
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  const path = join(new DataFolder().path, 'mine.png');
  writeFileSync(path, png(64, 40, new Uint8Array(3 * 64 * 40).fill(200), 3));
  await window.waitForURL(/P6S/);

  // Whatever Playwright looks at counts as clicked, so from here on it only hands over.
  const session = await window.context().newCDPSession(window);
  const look = async (expression: string): Promise<unknown> =>
    (await session.send('Runtime.evaluate', { expression, returnByValue: true })).result.value;
  const button = (name: string): string =>
    `[...document.querySelectorAll('button')].find((one) => (one.ariaLabel ?? one.innerText) === '${name}')`;
  const press = (name: string, isDone: () => Promise<unknown>): Promise<void> =>
    expect
      .poll(
        async () => {
          if (await isDone()) return true;
          if (await look(`${button(name)}?.focus(), document.activeElement === ${button(name)}`))
            await bench.tap(id, 'CRO');
          return false;
        },
        { interval: AGAIN },
      )
      .toBe(true);
  await look(`location.hash = '#/P6S/profileInfo/screen', location.reload()`);
  await press('Edit Wallpaper', () => look(`!!${button('Upload Wallpaper')}`));
  await control('/desktop/file', { path });
  await press('Pick Another Image', () => look(`!!document.querySelector('[role=dialog] canvas.focusable')`));
  await press('Upload Wallpaper', async () => (await bench.records(id)).Wallpaper?.startsWith('89504e47'));
  expect(await look('navigator.userActivation.isActive')).toBe(false);
});
