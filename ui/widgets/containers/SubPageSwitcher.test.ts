// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createApp, h, ref } from 'vue';
import { atRest, forgetInput, keepInput } from '#ui/core/input/latest-input.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import SubPageSwitcher from './SubPageSwitcher.vue';

const getters = vi.hoisted(() => ({ isFocused: true, getDevices: [{ deviceId: 'pad' }] }));
vi.mock('#ui/core/store/store.ts', () => ({ store: { getters } }));

const tab = ref(1);
const switcher = () =>
  h(SubPageSwitcher, {
    Menus: ['Left', 'Right'],
    TabIndex: tab.value,
    'onUpdate:TabIndex': (number: number) => (tab.value = number),
  });

let app: ReturnType<typeof createApp>;
function open(): void {
  tab.value = 1;
  document.body.innerHTML = '<div id="app"></div>';
  app = createApp(switcher);
  app.mount('#app');
}
beforeEach(() => {
  getters.isFocused = true;
  open();
});
afterEach(() => app.unmount());

/** The open tab after each position of the triggers. */
async function pull(...positions: [left: number, right: number][]): Promise<number[]> {
  const tabs = [];
  for (const [LeftTrigger, RightTrigger] of positions) {
    Bus.emit('onTriggerChange', { LeftTrigger, RightTrigger });
    await Promise.resolve();
    tabs.push(tab.value);
  }
  return tabs;
}

it('steps once for each pull of a trigger, and stops at the ends', async () => {
  expect(await pull([0, 76], [0, 77], [0, 255], [0, 0], [0, 255])).toEqual([1, 2, 2, 2, 2]);
  expect(await pull([255, 0], [0, 0], [255, 0])).toEqual([1, 1, 1]);
});

it('ignores a trigger that was pulled in another window or belongs to a dialog', async () => {
  getters.isFocused = false;
  await pull([0, 255]);
  getters.isFocused = true;
  expect(await pull([0, 250], [0, 0])).toEqual([1, 1]);
  document.body.append(Object.assign(document.createElement('div'), { className: 'modal-container' }));
  expect(await pull([0, 255])).toEqual([1]);
});

it('opens at its first tab while a trigger is held from the page before', async () => {
  app.unmount();
  keepInput('pad', { ...atRest, RightTrigger: 255 });
  open();
  forgetInput('pad');
  expect(await pull([0, 250], [0, 0], [0, 255])).toEqual([1, 1, 2]);
});
