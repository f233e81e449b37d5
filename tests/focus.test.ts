import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { controllersOf, devices } from './support/controllers.ts';
import { shareProgram, type Program } from './support/program.ts';

/**
 * Lays buttons over the page. Each letter of the picture is a button with that id, in the same place. "/" begins a new
 * row, and "." is an empty cell.
 */
const showButtons = (
  { window }: Program,
  picture: string,
  { root = 'modal-container', height = 'auto' } = {},
) =>
  window.evaluate(
    ([rows, name, size]) => {
      const letters = [...new Set(rows.join('').replaceAll('.', ''))];
      const buttons = letters.map(
        (letter) =>
          `<button id="${letter}" class="focusable" tabindex="1" style="grid-area: ${letter}">${letter}</button>`,
      );
      const areas = rows.map((row) => `"${[...row].join(' ')}"`).join(' ');
      const style = `position: fixed; z-index: 99999; top: 60px; height: ${size}; overflow: auto; display: grid;
        gap: 8px; grid-template-areas: ${areas}; grid-auto-rows: 40px; grid-auto-columns: 60px`;
      const html = `<div class="${name}" style='${style}' data-clicked="">${buttons.join('')}</div>`;
      document.body.insertAdjacentHTML('beforeend', html);
      const drawn = document.body.lastElementChild as HTMLElement;
      drawn.addEventListener('click', ({ target }) => (drawn.dataset.clicked += (target as Element).id));
    },
    [picture.split('/'), root, height] as const,
  );
const removeButtons = ({ window }: Program) =>
  window.evaluate(() => document.querySelectorAll('body > :not(#app)').forEach((drawn) => drawn.remove()));

/** The keys to press for each sign in a route. */
const keys: Readonly<Record<string, string>> = {
  '↑': 'ArrowUp',
  '↓': 'ArrowDown',
  '←': 'ArrowLeft',
  '→': 'ArrowRight',
  '+': 'Tab',
  '-': 'Shift+Tab',
};
const readFocusedId = ({ window }: Program) => window.evaluate(() => document.activeElement?.id);

const readClickedIds = ({ window }: Program) =>
  window.locator('.modal-container').getAttribute('data-clicked');

/**
 * Focuses the first button of a route such as "a→b↓d", and presses the keys in it. Returns the route with the buttons
 * that really got the focus.
 */
async function walk(program: Program, route: string) {
  await program.window.locator(`#${route[0]}`).focus();
  let walkedRoute = route[0]!;
  for (const sign of route.replace(/\w/g, '')) {
    await program.window.keyboard.press(keys[sign]!);
    walkedRoute += sign + (await readFocusedId(program));
  }
  return walkedRoute;
}

it('moves the focus to the nearest control in the direction of the key', async () => {
  const program = await shareProgram();
  const routes = {
    'abc/def/g..': ['a→b→c→c↓f↓g↑d', 'e↑b↑b', 'f+g+a-g'],
    // Across a wide element, the focus stays in its column.
    'abc/ddd/efg': ['c↓d↓g↑d↑c', 'a↓d↓e', 'd↓f'],
    // A short element at the side isn't skipped.
    'aaaa/b.../cccc': ['a↓b↓c↑b↑a'],
    // Columns of different heights.
    'ab/ac/dc/d.': ['b↓c←a→c', 'd→c', 'a↓d'],
    // In a row, the focus moves to the next element there, even if one of another row is nearer.
    'a...b/cd...': ['a→b←a', 'd↑a'],
  };
  for (const [picture, expectedRoutes] of Object.entries(routes)) {
    await showButtons(program, picture);
    for (const route of expectedRoutes) expect.soft(await walk(program, route), picture).toBe(route);
    await removeButtons(program);
  }
});

it('keeps the focus inside the topmost dialog, and follows the targets that a view sets for a direction', async () => {
  const program = await shareProgram();
  await showButtons(program, 'ab/..', { root: 'focus-holder' });
  await program.window.locator('#a').evaluate((element) => element.setAttribute('data-tv-focus-up', '#b'));
  expect(await walk(program, 'a→b→b↓b+a↑b')).toBe('a→b→b↓b+a↑b');

  await showButtons(program, '..cd/..ef');
  expect(await walk(program, 'c←c+d+e+f+c')).toBe('c←c+d+e+f+c');
  await program.window.locator('#a').focus();
  await program.window.keyboard.press('ArrowUp');
  expect(await readFocusedId(program)).toBe('c');
});

it('focuses even a control without automatic focus when the player presses a key and there is no other one', async () => {
  const program = await shareProgram();
  await showButtons(program, 'a');
  await program.window.locator('#a').evaluate((element) => element.classList.add('focus-by-hand'));
  await program.window.keyboard.press('ArrowDown');
  expect(await readFocusedId(program)).toBe('a');
});

it('accepts a press at once after the player has gone back', async () => {
  const program = await shareProgram('V6');
  const { window } = program;
  await window.waitForURL(/profileInfo$/);
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  const dialog = window.getByRole('dialog');
  await window.getByRole('button', { name: 'Settings', exact: true }).focus();
  await bench.tap(id, 'CRO');
  await dialog.waitFor();
  await bench.tap(id, 'CIR', 'CRO');
  await dialog.waitFor();
  for (const key of ['Escape', 'Enter']) await window.keyboard.press(key);
  await dialog.waitFor();
  await window.locator('footer').getByRole('button', { name: 'Back' }).click();
  await window.keyboard.press('Enter');
  await dialog.waitFor();
  await window.keyboard.press('Escape');

  const tile = window.getByRole('group', { name: 'Sticks' });
  await tile.focus();
  await window.keyboard.press('Enter');
  await window.getByRole('tab', { name: 'Left Stick' }).waitFor();
  await window.keyboard.press('ArrowRight');
  // A press that comes before the old page has closed must not click anything there.
  const isOldPageClicked = await window.evaluate(async () => {
    const oldFocus = document.activeElement!;
    let isClicked = false;
    oldFocus.addEventListener('click', () => (isClicked = true));
    for (const key of ['Escape', 'Enter']) {
      for (const type of ['keydown', 'keyup'])
        oldFocus.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true }));
      await new Promise((resolve) => void setTimeout(resolve));
    }
    return isClicked;
  });
  expect(isOldPageClicked).toBe(false);
  await expect.poll(() => tile.evaluate((element) => element === document.activeElement)).toBe(true);
  await window.keyboard.press('Enter');
  await window.getByRole('tab', { name: 'Left Stick' }).waitFor();
});

it('moves the focus to a tile before it moves to the buttons inside', async () => {
  const program = await shareProgram();
  await program.window.evaluate(() => {
    const tile = (head: string, first: string, second: string) =>
      `<section id="${head}" class="focusable" tabindex="1" style="padding: 30px 10px 10px">${head}
        <p><button id="${first}" class="focusable" tabindex="1">${first}</button></p>
        <p><button id="${second}" class="focusable" tabindex="1">${second}</button></p>
      </section>`;
    document.body.insertAdjacentHTML(
      'beforeend',
      `<div class="modal-container" style="position: fixed; z-index: 99999; top: 60px; display: grid; gap: 9px;
        grid-template-columns: 90px 90px">${tile('a', 'b', 'c')}${tile('d', 'e', 'f')}${tile('g', 'h', 'i')}</div>`,
    );
  });
  for (const route of ['a↓b↓c↓g↓h↑g↑c↑b↑a→d←a', 'a→d↓e←b→e', 'i→f'])
    expect.soft(await walk(program, route)).toBe(route);
});

it('skips no tile, and reaches a button beside the label of its tile by a sideways key', async () => {
  const program = await shareProgram();
  await program.window.evaluate(() => {
    const tile = (id: string, [left, top, width, height]: number[], content = '') =>
      `<div id="${id}" class="focusable" tabindex="1" style="position: fixed; left: ${left}px; top: ${top}px;
        width: ${width}px; height: ${height}px">${content}</div>`;
    const tiles = [
      tile('a', [0, 60, 100, 200], tile('b', [10, 210, 80, 20])),
      tile('c', [110, 60, 100, 200], tile('d', [120, 100, 80, 20])),
      tile('e', [220, 60, 100, 200], tile('f', [230, 210, 80, 20])),
      tile('g', [0, 270, 320, 30], tile('h', [205, 275, 40, 20])),
    ];
    document.body.insertAdjacentHTML('beforeend', `<div class="modal-container">${tiles.join('')}</div>`);
  });
  for (const route of ['b→d', 'f←d', 'b↓g→h←g↑b', 'h↑f↓g'])
    expect.soft(await walk(program, route)).toBe(route);
});

it('scrolls a list to its end before the focus leaves it', async () => {
  const program = await shareProgram();
  await program.window.evaluate(() => {
    const button = (id: string) => `<button id="${id}" class="focusable" tabindex="1">${id}</button>`;
    const list = [...'abcdefgh'].map((id) => `<p style="height: 50px">${button(id)}</p>`).join('');
    document.body.insertAdjacentHTML(
      'beforeend',
      `<div class="modal-container" style="position: fixed; z-index: 99999; top: 60px">
        <div style="height: 120px; overflow: auto">${list}</div>${button('x')}</div>`,
    );
  });
  const route = 'a↓b↓c↓d↓e↓f↓g↓h↓x↑h↑g';
  expect(await walk(program, route)).toBe(route);
  await program.window
    .locator('.modal-container > div')
    .evaluate((list) => list.scrollTo({ top: 0, behavior: 'instant' }));
  expect(await walk(program, 'x↑c')).toBe('x↑c');
});

const column = [...'abcdefghijklmnopqrstuvwxyz'].join('/');

it('lets the player use the window with a controller', async () => {
  const program = await shareProgram('V6');
  const { window } = program;
  await window.waitForURL(/profileInfo$/);
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  await showButtons(program, column, { height: '200px' });
  const press = (key: string) => bench.input(id, { press: [key] });
  const release = (key: string) => bench.input(id, { release: [key] });
  const countPressed = (letter: string) => () => window.locator(`#${letter}.active`).count();

  // Nothing has the focus yet, so the first press focuses the first button.
  await bench.tap(id, 'Under');
  await expect.poll(() => readFocusedId(program)).toBe('a');

  await press('Under');
  await expect.poll(() => readFocusedId(program)).toMatch(/[d-z]/);
  await release('Under');
  // The page answers requests in turn, so after this one it has learned that the key was released.
  await devices(program);
  const button = (await readFocusedId(program))!;
  await sleep(300);
  expect(await readFocusedId(program)).toBe(button);

  await press('CRO');
  await expect.poll(countPressed(button)).toBe(1);
  await release('CRO');
  await expect.poll(countPressed(button)).toBe(0);
  expect(await readClickedIds(program)).toBe(button);

  await press('CRO');
  await expect.poll(countPressed(button)).toBe(1);
  await bench.input(id, { ls: { x: 0, y: -1 } });
  await expect.poll(countPressed(button)).toBe(0);
  await bench.input(id, { release: ['CRO'], ls: { x: 0, y: 0 } });
  await devices(program);
  expect(await readClickedIds(program)).toBe(button);

  const scrolled = () => window.locator('.modal-container').evaluate(({ scrollTop }) => scrollTop);
  const before = await scrolled();
  await bench.input(id, { rs: { x: 0, y: 1 } });
  await expect.poll(scrolled).toBeGreaterThan(before + 50);
  await bench.input(id, { rs: { x: 0, y: 0 } });

  await removeButtons(program);
  await window.getByRole('button', { name: 'Close' }).click();
  await window.getByRole('dialog').waitFor();
  await press('CIR');
  await window.getByRole('dialog').waitFor({ state: 'hidden' });
});

it('leaves the keyboard to a text field while the player types there', async () => {
  const program = await shareProgram();
  const { window } = program;
  await showButtons(program, column);
  await window.locator('#c').focus();
  await window.keyboard.press('Enter');
  await window.keyboard.press('Space');
  expect(await readClickedIds(program)).toBe('cc');

  await window
    .locator('#b')
    .evaluate((element) => element.insertAdjacentHTML('afterend', '<input class="focusable" tabindex="1">'));
  await window.keyboard.press('Shift+Tab');
  await window.keyboard.type('a b');
  await window.keyboard.press('ArrowLeft');
  await window.keyboard.type('x');
  expect(await window.locator('.modal-container input').inputValue()).toBe('a xb');
  await window.keyboard.press('Tab');
  expect(await readFocusedId(program)).toBe('c');

  // This field is inside another control.
  await window.locator('#b').evaluate((element) => element.append(document.createElement('input')));
  await window.locator('#b input').focus();
  await window.keyboard.press('Shift+Tab');
  expect(await readFocusedId(program)).toBe('b');
});

it('shows the focus in a list of keys for keyboard and controller, but not after a mouse click', async () => {
  const { window } = await shareProgram('Z9CE');
  await window.getByRole('button', { name: 'Motion' }).click();
  await window.getByRole('button', { name: 'Activate Button' }).click();
  const key = (name: string) => window.getByRole('dialog').getByRole('button', { name, exact: true });
  const looksLikeOthers = async () => {
    const readColour = (name: string) =>
      key(name)
        .locator('.cap')
        .evaluate((cap) => getComputedStyle(cap).stroke);
    return (await readColour('LB')) === (await readColour('RB'));
  };
  // The second click on LB removes it from the chosen keys.
  for (const name of ['LB', 'LB']) await key(name).click();
  await key('A').hover();
  await expect.poll(looksLikeOthers).toBe(true);
  for (const arrow of ['ArrowRight', 'ArrowLeft']) await window.keyboard.press(arrow);
  await expect.poll(looksLikeOthers).toBe(false);
});

it('always has the focus on a visible control, whatever opens, closes or disappears', async () => {
  const program = await shareProgram('Z9CE');
  const { window } = program;
  const bench = controllersOf(program);
  const pressKey = (name: string) => () => window.keyboard.press(name);
  const click = (name: string) => () => window.getByRole('button', { name, exact: true }).click();
  const [{ id }] = await bench.list();
  const pullTrigger = async () => {
    for (const RightTrigger of [255, 0]) await bench.input(id, { RightTrigger });
  };
  /** Closes the wizard during a step that has no control to focus. */
  const leaveCentring = async () => {
    await click('Next')();
    await window.getByText('Centering').waitFor();
    await window.keyboard.press('Escape');
  };
  const readFocus = () =>
    window.evaluate(() => {
      const { ariaLabel, textContent, role } = document.activeElement!;
      return `${role ?? ''} ${ariaLabel ?? textContent.trim()}`.trim();
    });

  /** Tries until it works: a page that has just opened may still set the focus to its first control. */
  const focusSticks = () =>
    expect
      .poll(async () => {
        await window.getByRole('group', { name: 'Sticks' }).focus();
        await window.waitForTimeout(100);
        return readFocus();
      })
      .toBe('group Sticks');

  /** A control that has just appeared ignores presses until the player can have seen it. */
  const pressUntil = (expected: string) => () =>
    expect
      .poll(async () => {
        await window.keyboard.press('Enter');
        await window.waitForTimeout(50);
        return readFocus();
      })
      .toBe(expected);

  await expect.poll(readFocus).toBe('group Lights');
  const steps: [step: () => Promise<unknown>, expectedFocus: string][] = [
    [focusSticks, 'group Sticks'],
    [pressKey('Enter'), 'tab Left Stick'],
    [click('Advanced Settings'), 'Output'],
    [() => window.mouse.click(700, 600), 'Output'],
    [pullTrigger, 'Output'],
    [pressKey('Escape'), 'Advanced Settings'],
    [pullTrigger, 'Advanced Settings'],
    [() => window.getByRole('tab', { name: 'Right Stick', selected: true }).click(), 'tab Right Stick'],
    [pullTrigger, 'tab Right Stick'],
    [pressKey('Escape'), 'group Sticks'],
    [click('Settings'), 'ENGLISH'],
    [pressUntil('option ENGLISH'), 'option ENGLISH'],
    [() => bench.unplug(id), 'option ENGLISH'],
    [pressKey('Escape'), 'ENGLISH'],
    [pressKey('Escape'), 'Settings'],
    [() => bench.plugIn('Z9CE'), 'Settings'],
    [focusSticks, 'group Sticks'],
    [() => window.getByRole('button', { name: 'Button Test' }).focus(), 'Button Test'],
    // This page lacks the button that had the focus. The one beside it resets the slot, so it must not get the focus.
    [pressKey('Enter'), 'Hold  to test original value'],
    [click('Hold to calibrate'), 'Trigger Calibration'],
    [click('Trigger Calibration'), 'Next'],
    [leaveCentring, 'Hold  to calibrate'],
  ];
  for (const [step, expected] of steps) {
    await step();
    await expect.poll(readFocus, { message: String(step) }).toBe(expected);
  }
});
