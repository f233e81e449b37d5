// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createApp, h, ref } from 'vue';
import { neutralInput, removeInput, updateInput } from '#ui/core/input/latest-input.ts';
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

/** Moves the triggers to these positions, one after the other. Returns the open tab after each move. */
async function pull(...positions: [left: number, right: number][]): Promise<number[]> {
  const tabs = [];
  for (const [LeftTrigger, RightTrigger] of positions) {
    Bus.emit('onTriggerChange', { LeftTrigger, RightTrigger });
    await Promise.resolve();
    tabs.push(tab.value);
  }
  return tabs;
}

it('switches once for each pull of a trigger, and stops at the first and the last tab', async () => {
  expect(await pull([0, 76], [0, 77], [0, 255], [0, 0], [0, 255])).toEqual([1, 2, 2, 2, 2]);
  expect(await pull([255, 0], [0, 0], [255, 0])).toEqual([1, 1, 1]);
});

it('ignores triggers while another window has the focus, and behind a dialog', async () => {
  getters.isFocused = false;
  await pull([0, 255]);
  getters.isFocused = true;
  expect(await pull([0, 250], [0, 0])).toEqual([1, 1]);
  document.body.append(Object.assign(document.createElement('div'), { className: 'modal-container' }));
  expect(await pull([0, 255])).toEqual([1]);
});

it('ignores a trigger that was already held when the page opened', async () => {
  app.unmount();
  updateInput('pad', { ...neutralInput, RightTrigger: 255 });
  open();
  removeInput('pad');
  expect(await pull([0, 250], [0, 0], [0, 255])).toEqual([1, 1, 2]);
});
