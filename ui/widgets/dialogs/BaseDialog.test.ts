// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { createApp, h, reactive } from 'vue';
import { Bus } from '#ui/core/messages/buses.ts';
import BaseDialog from './BaseDialog.vue';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

const open = reactive({ outer: false, inner: false });
const goBack = vi.fn();
Bus.on('onGamepadKeyPressDown', goBack);

const dialog = (name: keyof typeof open, closeButton: boolean, content: () => unknown) =>
  h(
    BaseDialog,
    { id: name, showDialog: open[name], closeButton, onCancel: () => (open[name] = false) },
    content,
  );
const button = (id: string) => h('button', { id, class: 'focusable' });

document.body.innerHTML = '<div id="app"></div>';
// The inner dialog is made first, and lies over the other one all the same.
createApp(() =>
  h('div', { class: 'app-content' }, [
    button('page'),
    dialog('inner', true, () => button('in-inner')),
    dialog('outer', false, () => button('in-outer')),
  ]),
).mount('#app');

const focused = (): string | undefined => document.activeElement?.id;
const focusOf = (id: string) => vi.waitFor(() => expect(focused()).toBe(id));

beforeEach(async () => {
  document.querySelector<HTMLElement>('#page')!.focus();
  open.outer = true;
  await focusOf('in-outer');
  open.inner = true;
  await focusOf('in-inner');
});

it('closes the topmost dialog with each Cancel, and gives the focus back', async () => {
  const cancel = () => Bus.emit('onGamepadKeyPressDown', { key: 'Cancel' });
  cancel();
  expect(open).toEqual({ outer: true, inner: false });
  await focusOf('in-outer');
  cancel();
  await focusOf('page');
  expect(goBack).not.toHaveBeenCalled();
  cancel();
  expect(goBack).toHaveBeenCalledOnce();
});

it('closes on a press beside it only when it has a close mark', async () => {
  const press = (id: string, part = '') =>
    document.querySelector(`#${id} ${part}`)!.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  press('inner', '.modal-content');
  expect(open.inner).toBe(true);
  press('inner');
  press('outer');
  expect(open).toEqual({ outer: true, inner: false });
  await vi.waitFor(() => expect(document.querySelector('#outer .shake')).not.toBeNull());
});
