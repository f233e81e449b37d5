import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { controllersOf, devices } from './support/controllers.ts';
import { shareProgram, type Program } from './support/program.ts';

/** Lays buttons over the page, named and placed like the letters of the picture. */
const draw = ({ window }: Program, picture: string, { root = 'modal-container', height = 'auto' } = {}) =>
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
const clear = ({ window }: Program) =>
  window.evaluate(() => document.querySelectorAll('body > :not(#app)').forEach((drawn) => drawn.remove()));

const keys: Readonly<Record<string, string>> = {
  '↑': 'ArrowUp',
  '↓': 'ArrowDown',
  '←': 'ArrowLeft',
  '→': 'ArrowRight',
  '+': 'Tab',
  '-': 'Shift+Tab',
};
const focused = ({ window }: Program) => window.evaluate(() => document.activeElement?.id);

const clicked = ({ window }: Program) => window.locator('.modal-container').getAttribute('data-clicked');

/** Goes a way such as "a→b↓d" from its start, and tells which way it was. */
async function walk(program: Program, way: string) {
  await program.window.locator(`#${way[0]}`).focus();
  let walked = way[0]!;
  for (const sign of way.replace(/\w/g, '')) {
    await program.window.keyboard.press(keys[sign]!);
    walked += sign + (await focused(program));
  }
  return walked;
}

it('moves the focus to what lies next on the screen', async () => {
  const program = await shareProgram();
  const ways = {
    'abc/def/g..': ['a→b→c→c↓f↓g↑d', 'e↑b↑b', 'f+g+a-g'],
    // Wide elements do not shift the way.
    'abc/ddd/efg': ['c↓d↓g↑d↑c', 'a↓d↓e', 'd↓f'],
    // What is short and stands at one side is not passed over.
    'aaaa/b.../cccc': ['a↓b↓c↑b↑a'],
    // Columns of different heights.
    'ab/ac/dc/d.': ['b↓c←a→c', 'd→c', 'a↓d'],
    // A row is not left for something nearer.
    'a...b/cd...': ['a→b←a', 'd↑a'],
  };
  for (const [picture, all] of Object.entries(ways)) {
    await draw(program, picture);
    for (const way of all) expect.soft(await walk(program, way), picture).toBe(way);
    await clear(program);
  }
});

it('stays in what is open on top, and follows the ways that a view names', async () => {
  const program = await shareProgram();
  await draw(program, 'ab/..', { root: 'focus-holder' });
  await program.window.locator('#a').evaluate((element) => element.setAttribute('data-tv-focus-up', '#b'));
  expect(await walk(program, 'a→b→b↓b+a↑b')).toBe('a→b→b↓b+a↑b');

  await draw(program, '..cd/..ef');
  expect(await walk(program, 'c←c+d+e+f+c')).toBe('c←c+d+e+f+c');
  await program.window.locator('#a').focus();
  await program.window.keyboard.press('ArrowUp');
  expect(await focused(program)).toBe('c');
});

it('reaches also what never gets the focus by itself, where nothing else is left', async () => {
  const program = await shareProgram();
  await draw(program, 'a');
  await program.window.locator('#a').evaluate((element) => element.classList.add('focus-by-hand'));
  await program.window.keyboard.press('ArrowDown');
  expect(await focused(program)).toBe('a');
});

it('takes a press at once after the way back', async () => {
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
  // One that comes before the page has gone changes nothing there.
  const isPressed = await window.evaluate(async () => {
    const focused = document.activeElement!;
    let isClicked = false;
    focused.addEventListener('click', () => (isClicked = true));
    for (const key of ['Escape', 'Enter']) {
      for (const type of ['keydown', 'keyup'])
        focused.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true }));
      await new Promise((goOn) => void setTimeout(goOn));
    }
    return isClicked;
  });
  expect(isPressed).toBe(false);
  await expect.poll(() => tile.evaluate((element) => element === document.activeElement)).toBe(true);
  await window.keyboard.press('Enter');
  await window.getByRole('tab', { name: 'Left Stick' }).waitFor();
});

it('goes into a tile through its head', async () => {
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
  for (const way of ['a↓b↓c↓g↓h↑g↑c↑b↑a→d←a', 'a→d↓e←b→e', 'i→f'])
    expect.soft(await walk(program, way)).toBe(way);
});

it('leaps over no tile, and reaches a button beside its label to the side', async () => {
  const program = await shareProgram();
  await program.window.evaluate(() => {
    const place = (id: string, [left, top, width, height]: number[], inside = '') =>
      `<div id="${id}" class="focusable" tabindex="1" style="position: fixed; left: ${left}px; top: ${top}px;
        width: ${width}px; height: ${height}px">${inside}</div>`;
    const places = [
      place('a', [0, 60, 100, 200], place('b', [10, 210, 80, 20])),
      place('c', [110, 60, 100, 200], place('d', [120, 100, 80, 20])),
      place('e', [220, 60, 100, 200], place('f', [230, 210, 80, 20])),
      place('g', [0, 270, 320, 30], place('h', [205, 275, 40, 20])),
    ];
    document.body.insertAdjacentHTML('beforeend', `<div class="modal-container">${places.join('')}</div>`);
  });
  for (const way of ['b→d', 'f←d', 'b↓g→h←g↑b', 'h↑f↓g']) expect.soft(await walk(program, way)).toBe(way);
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
  const way = 'a↓b↓c↓d↓e↓f↓g↓h↓x↑h↑g';
  expect(await walk(program, way)).toBe(way);
  await program.window
    .locator('.modal-container > div')
    .evaluate((list) => list.scrollTo({ top: 0, behavior: 'instant' }));
  expect(await walk(program, 'x↑c')).toBe('x↑c');
});

const column = [...'abcdefghijklmnopqrstuvwxyz'].join('/');

it('is driven by a controller', async () => {
  const program = await shareProgram('V6');
  const { window } = program;
  await window.waitForURL(/profileInfo$/);
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  await draw(program, column, { height: '200px' });
  const press = (key: string) => bench.input(id, { press: [key] });
  const release = (key: string) => bench.input(id, { release: [key] });
  const isPressed = (letter: string) => () => window.locator(`#${letter}.active`).count();

  // Nothing has the focus yet.
  await bench.tap(id, 'Under');
  await expect.poll(() => focused(program)).toBe('a');

  await press('Under');
  await expect.poll(() => focused(program)).toMatch(/[d-z]/);
  await release('Under');
  // Answered in turn, so the page has heard of the release by then.
  await devices(program);
  const place = (await focused(program))!;
  await sleep(300);
  expect(await focused(program)).toBe(place);

  await press('CRO');
  await expect.poll(isPressed(place)).toBe(1);
  await release('CRO');
  await expect.poll(isPressed(place)).toBe(0);
  expect(await clicked(program)).toBe(place);

  await press('CRO');
  await expect.poll(isPressed(place)).toBe(1);
  await bench.input(id, { ls: { x: 0, y: -1 } });
  await expect.poll(isPressed(place)).toBe(0);
  await bench.input(id, { release: ['CRO'], ls: { x: 0, y: 0 } });
  await devices(program);
  expect(await clicked(program)).toBe(place);

  const scrolled = () => window.locator('.modal-container').evaluate(({ scrollTop }) => scrollTop);
  const before = await scrolled();
  await bench.input(id, { rs: { x: 0, y: 1 } });
  await expect.poll(scrolled).toBeGreaterThan(before + 50);
  await bench.input(id, { rs: { x: 0, y: 0 } });

  await clear(program);
  await window.getByRole('button', { name: 'Close' }).click();
  await window.getByRole('dialog').waitFor();
  await press('CIR');
  await window.getByRole('dialog').waitFor({ state: 'hidden' });
});

it('leaves the keyboard to a field that is typed in', async () => {
  const program = await shareProgram();
  const { window } = program;
  await draw(program, column);
  await window.locator('#c').focus();
  await window.keyboard.press('Enter');
  await window.keyboard.press('Space');
  expect(await clicked(program)).toBe('cc');

  await window
    .locator('#b')
    .evaluate((element) => element.insertAdjacentHTML('afterend', '<input class="focusable" tabindex="1">'));
  await window.keyboard.press('Shift+Tab');
  await window.keyboard.type('a b');
  await window.keyboard.press('ArrowLeft');
  await window.keyboard.type('x');
  expect(await window.locator('.modal-container input').inputValue()).toBe('a xb');
  await window.keyboard.press('Tab');
  expect(await focused(program)).toBe('c');

  // A field that is a part of a control.
  await window.locator('#b').evaluate((element) => element.append(document.createElement('input')));
  await window.locator('#b input').focus();
  await window.keyboard.press('Shift+Tab');
  expect(await focused(program)).toBe('b');
});

it('always has a place, whatever opens, closes or vanishes', async () => {
  const program = await shareProgram('Z9CE');
  const { window } = program;
  const bench = controllersOf(program);
  const key = (name: string) => () => window.keyboard.press(name);
  const click = (name: string) => () => window.getByRole('button', { name, exact: true }).click();
  const [{ id }] = await bench.list();
  const pullTrigger = async () => {
    for (const RightTrigger of [255, 0]) await bench.input(id, { RightTrigger });
  };
  /** For a while the wizard has nothing to press. */
  const leaveCentring = async () => {
    await click('Next')();
    await window.getByText('Centering').waitFor();
    await window.keyboard.press('Escape');
  };
  const place = () =>
    window.evaluate(() => {
      const { ariaLabel, textContent, role } = document.activeElement!;
      return `${role ?? ''} ${ariaLabel ?? textContent.trim()}`.trim();
    });

  /** A page that has just come may still be giving the focus to its first control. */
  const focusSticks = () =>
    expect
      .poll(async () => {
        await window.getByRole('group', { name: 'Sticks' }).focus();
        await window.waitForTimeout(100);
        return place();
      })
      .toBe('group Sticks');

  /** What has just come takes none before the player can have seen it. */
  const pressUntil = (expected: string) => () =>
    expect
      .poll(async () => {
        await window.keyboard.press('Enter');
        await window.waitForTimeout(50);
        return place();
      })
      .toBe(expected);

  await expect.poll(place).toBe('group Lights');
  const steps: [step: () => Promise<unknown>, place: string][] = [
    [focusSticks, 'group Sticks'],
    [key('Enter'), 'tab Left Stick'],
    [click('Advanced Settings'), 'Output'],
    [() => window.mouse.click(700, 600), 'Output'],
    [pullTrigger, 'Output'],
    [key('Escape'), 'Advanced Settings'],
    [pullTrigger, 'Advanced Settings'],
    [() => window.getByRole('tab', { name: 'Right Stick', selected: true }).click(), 'tab Right Stick'],
    [pullTrigger, 'tab Right Stick'],
    [key('Escape'), 'group Sticks'],
    [click('Settings'), 'ENGLISH'],
    [pressUntil('option ENGLISH'), 'option ENGLISH'],
    [() => bench.unplug(id), 'option ENGLISH'],
    [key('Escape'), 'ENGLISH'],
    [key('Escape'), 'Settings'],
    [() => bench.plugIn('Z9CE'), 'Settings'],
    [focusSticks, 'group Sticks'],
    [() => window.getByRole('button', { name: 'Button Test' }).focus(), 'Button Test'],
    // Its button is gone there, and the one beside it resets the slot.
    [key('Enter'), 'Hold   to test original value'],
    [click('Hold to calibrate'), 'Trigger Calibration'],
    [click('Trigger Calibration'), 'Next'],
    [leaveCentring, 'Hold   to calibrate'],
  ];
  for (const [step, expected] of steps) {
    await step();
    await expect.poll(place, { message: String(step) }).toBe(expected);
  }
});
