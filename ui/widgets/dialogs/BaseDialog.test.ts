// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { createApp, defineComponent, h, nextTick, reactive, ref, type VNode } from 'vue';
import { buttonHints, useButtonHint } from '#ui/core/input/button-hints.ts';
import { cancelTopmost } from '#ui/core/layers/open-dialogs.ts';
import { Bus, onBus } from '#ui/core/messages/buses.ts';
import BaseDialog from './BaseDialog.vue';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

const open = reactive({ outer: false, inner: false });
type Name = keyof typeof open;
let heard: string[];

/** A view that notes its name in `heard` for each key press that it receives. */
const view = (name: string, draw: () => VNode = () => h('i')) =>
  defineComponent(() => {
    onBus('onGamepadKeyPressDown', () => void heard.push(name));
    return draw;
  });
const content = { outer: view('in outer'), inner: view('in inner') };
const dialog = (name: Name, closeButton: boolean) =>
  h(BaseDialog, { id: name, showDialog: open[name], closeButton, onCancel: () => (open[name] = false) }, () =>
    h(content[name]),
  );
const views = [
  view('neighbour'),
  // The inner dialog is created first, but opens later, so it lies on top.
  view('owner of inner', () => dialog('inner', true)),
  view('owner of outer', () => dialog('outer', false)),
];

document.body.innerHTML = '<div id="app"></div><div id="base-dialog-host"></div>';
createApp(() => views.map((component) => h(component))).mount('#app');

beforeEach(async () => {
  open.outer = true;
  await nextTick();
  open.inner = true;
  await nextTick();
});

it('closes the topmost dialog first, and passes keys only to that and to the view that it belongs to', async () => {
  const press = async () => {
    heard = [];
    Bus.emit('onGamepadKeyPressDown', { key: 'X' });
    const isOpen = cancelTopmost();
    await nextTick();
    return [isOpen, ...heard];
  };
  expect(await press()).toEqual([true, 'in inner', 'owner of inner']);
  expect(await press()).toEqual([true, 'in outer', 'owner of outer']);
  expect(await press()).toEqual([false, 'owner of outer', 'owner of inner', 'neighbour']);
});

it('closes on a press beside it only when it has a close mark', async () => {
  const press = (selector: string, detail = 1) =>
    document
      .querySelector(selector)!
      .dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true, detail }));
  const pressed = vi.fn();
  document.querySelector('#inner .modal-content')!.addEventListener('mousedown', pressed);
  press('#inner .modal-content');
  // The second press of the double click that has opened the dialog must not close it.
  for (const place of ['#inner .modal-content', '#inner']) press(place, 2);
  expect(open.inner).toBe(true);
  expect(pressed).toHaveBeenCalledOnce();
  press('#inner');
  press('#outer');
  expect(open).toEqual({ outer: true, inner: false });
  await expect.poll(() => document.querySelector('#outer .shake')).not.toBeNull();
});

it('hides the button hints of the page until it closes, even if its view is removed with it', async () => {
  Object.assign(open, { outer: false, inner: false });
  const hasDialog = ref(false);
  const page = defineComponent(() => {
    useButtonHint(() => ({ key: 'X', text: 'PlayPauseTips', action: () => undefined }));
    return () => hasDialog.value && h(BaseDialog, { showDialog: true });
  });
  createApp(page).mount(document.createElement('div'));
  const hints = [];
  for (const isOpen of [false, true, false]) {
    hasDialog.value = isOpen;
    await nextTick();
    hints.push(buttonHints.value.length);
  }
  expect(hints).toEqual([1, 0, 1]);
});
