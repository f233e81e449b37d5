// @vitest-environment happy-dom
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { createApp, h, nextTick, shallowReactive } from 'vue';
import { Bus, type Direction } from '#ui/core/messages/buses.ts';
import RangeSlideBar from './RangeSlideBar.vue';

beforeEach(() => {
  Element.prototype.getBoundingClientRect = () => new DOMRect(0, 100, 600, 8);
  Element.prototype.setPointerCapture = () => {};
});

/** Shows a slider on a page that applies the reported changes. */
function show(props: InstanceType<typeof RangeSlideBar>['$props']) {
  const model = shallowReactive({ ...props });
  const changes: number[][] = [];
  const applyChange = (...values: number[]): void => {
    changes.push(values);
    [model.initialMax, model.initialMin = model.initialMin] = values.toReversed();
  };
  const app = createApp(() => h(RangeSlideBar, { ...model, onChanged: applyChange }));
  document.body.innerHTML = '<div id="app"></div>';
  app.mount('#app');
  onTestFinished(() => app.unmount());

  const box = document.querySelector<HTMLElement>('.m-slider-container')!;
  const pointer = async (type: string, clientX: number, clientY = 104, target = '.area') => {
    const event = new PointerEvent(type, { bubbles: true, clientX, clientY, pointerId: 1 });
    document.querySelectorAll(target)[0]!.dispatchEvent(event);
    await nextTick();
  };
  return {
    model,
    changes,
    box,
    pointer,
    texts: () => Array.from(box.querySelectorAll('output'), (tip) => tip.textContent),
  };
}

const arrows: Readonly<Record<string, Direction>> = { '→': 'right', '←': 'left', '↑': 'up', '↓': 'down' };

/**
 * Presses keys of the controller: arrows, S for select and C for cancel. Returns these keys with a dot in place of each
 * key that the slider has ignored.
 */
async function type(keys: string): Promise<string> {
  let usedKeys = '';
  for (const key of keys) {
    const direction = arrows[key];
    const isIgnored = direction
      ? Bus.emit('onGamepadNavigation', { direction })
      : Bus.emit('onGamepadKeyPressDown', { key: key === 'S' ? 'Select' : 'Cancel' });
    usedKeys += isIgnored ? '.' : key;
    await nextTick();
  }
  return usedKeys;
}

it.each([
  ['chooses a handle before it moves it', {}, '→CS→SS→S→↑CC→', '..S→SS→S→↑CC.', [20, 71]],
  ['moves the only handle at once', { showMin: false }, '→S→↓S→C', '.S→↓S..', [20, 51]],
  [
    'moves by single steps where there are few',
    { showMin: false, max: 4, initialMax: 3 },
    'S↓',
    'S↓',
    [20, 2],
  ],
  ['stops before the other handle', { initialMax: 21 }, 'SS→↑C→S←', 'SS→↑C→S←', [20, 21]],
])('%s', async (_, props, keys, usedKeys, [begin, end]) => {
  const { model, box } = show({ initialMin: 20, initialMax: 60, ...props });
  expect(await type('S→')).toBe('..');
  box.focus();
  expect(await type(keys)).toBe(usedKeys);
  expect(model).toMatchObject({ initialMin: begin, initialMax: end });
});

it('moves a dragged handle with the pointer, and slower if the pointer is far from the track', async () => {
  const { model, changes, pointer } = show({ max: 1000, initialMin: 100, initialMax: 900 });
  await pointer('pointerdown', 65, 104, '.thumb');
  await pointer('pointermove', 67);
  expect(changes).toEqual([]);
  await pointer('pointermove', 125);
  expect(model.initialMin).toBe(200);
  await pointer('pointermove', 125, 154);
  await pointer('pointermove', 185, 154);
  expect(model.initialMin).toBe(210);
  await pointer('pointermove', 900);
  expect(model.initialMin).toBe(899);
});

it('moves from one value of a list to the next, and keeps a value that is not in the list until then', async () => {
  const valueMap = [0, 25, 50, 75, 100].map((value, index) => ({ value, label: index + 1 }));
  const { box, changes, pointer, texts } = show({ valueMap, showMin: false, initialMax: 60 });
  box.focus();
  await type('S');
  expect([texts(), changes]).toEqual([['3'], []]);
  await type('→');
  await pointer('pointerdown', 290);
  expect(changes).toEqual([[75], [50]]);
});

it('corrects a value beyond the end of its track when it becomes visible', async () => {
  const { model, changes } = show({ isVisible: false, initialMax: 120 });
  expect(changes).toEqual([]);
  model.isVisible = true;
  await nextTick();
  expect(changes).toEqual([[0, 100]]);
});
