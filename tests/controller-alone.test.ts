import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { encodePng } from '../tools/artwork/kit/png.ts';
import { controllersOf } from './support/controllers.ts';
import { DataFolder, shareProgram } from './support/program.ts';

/** How long to wait until a key is pressed again, in ms. A dialog that has just opened ignores presses. */
const RETRY_INTERVAL = 1000;

/**
 * Chromium allows a page some actions only just after a click or a key press of the user. Presses on a controller don't
 * count as such, but the program must work without them.
 */
it('lets a player who uses nothing but the controller put a picture on its screen', async () => {
  const program = await shareProgram('P6S');
  const { window, control } = program;
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  const path = join(new DataFolder().path, 'mine.png');
  const [columns, rows, bytesPerPixel] = [64, 40, 3] as const;
  const pixels = new Uint8Array(bytesPerPixel * columns * rows).fill(200);
  writeFileSync(path, encodePng({ columns, rows, pixels, bytesPerPixel }));
  await window.waitForURL(/P6S/);

  // Chromium takes each of Playwright's own calls for a user's action. So from here on, the test only sends
  // expressions.
  const session = await window.context().newCDPSession(window);
  const evaluate = async (expression: string): Promise<unknown> =>
    (await session.send('Runtime.evaluate', { expression, returnByValue: true })).result.value;
  const button = (name: string): string =>
    `[...document.querySelectorAll('button')].find((element) => (element.ariaLabel ?? element.innerText) === '${name}')`;
  /** Presses the button of this name until `isDone`. */
  const press = (name: string, isDone: () => Promise<unknown>): Promise<void> =>
    expect
      .poll(
        async () => {
          if (await isDone()) return true;
          if (await evaluate(`${button(name)}?.focus(), document.activeElement === ${button(name)}`))
            await bench.tap(id, 'CRO');
          return false;
        },
        { interval: RETRY_INTERVAL },
      )
      .toBe(true);
  await evaluate(`location.hash = '#/P6S/profileInfo/screen', location.reload()`);
  await press('Edit Wallpaper', () => evaluate(`!!${button('Upload Wallpaper')}`));
  await control('/desktop/file', { path });
  await press('Pick Another Image', () =>
    evaluate(`!!document.querySelector('[role=dialog] canvas.focusable')`),
  );
  await press('Upload Wallpaper', async () => (await bench.records(id)).Wallpaper?.startsWith('89504e47'));
  expect(await evaluate('navigator.userActivation.isActive')).toBe(false);
});
