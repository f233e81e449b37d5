// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { createApp, h, nextTick, reactive } from 'vue';
import { i18n } from '#ui/locales/i18n.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import DialogKeySelector from './DialogKeySelector.vue';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));
const features = await vi.hoisted(async () => (await import('vue')).reactive({ disabled: '' }));
vi.mock('#ui/core/store/device-features.ts', () => ({
  getDeviceConfig: () => ({ Mapping: { L1: 'LB' } }),
  isFeatureDisabled: (name: string) => name === features.disabled,
}));

const onSelect = vi.fn();
const onKeyBehindDialog = vi.fn();
Bus.on('onGamepadKeyPressDown', onKeyBehindDialog);

const props = reactive({ showDialog: false, keyName: '' as string | string[], onlyShowButtons: false });
document.body.innerHTML = '<div id="app"></div>';
createApp(() => h(DialogKeySelector, { ...props, mappingkeys: ['L1', 'CRO', 'SQU', 'NC'], onSelect })).mount(
  '#app',
);
await i18n.use('en_US');

async function open(keyName: string | string[], onlyShowButtons = false): Promise<void> {
  props.showDialog = false;
  await nextTick();
  Object.assign(props, { showDialog: true, keyName, onlyShowButtons });
  await nextTick();
}
const press = (key: string) => {
  Bus.emit('onGamepadKeyPressDown', { key });
  return nextTick();
};
const tab = () => document.querySelector('.focus-priority')?.textContent;
const tap = (key: string) =>
  document.querySelector<HTMLElement>(`[aria-label="${key}"][tabindex="1"]`)!.click();

beforeEach(() => {
  features.disabled = '';
  vi.clearAllMocks();
});

it('opens the tab with the current key, and switches tabs by LB and RB', async () => {
  const shown: Record<string, string | undefined> = {};
  for (const key of ['MS_LEFT_CLICK', 'KB_A', 'L1', 'KB_NUM_5']) {
    await open(key);
    shown[key] = tab();
  }
  expect(shown).toEqual({
    MS_LEFT_CLICK: 'Mouse',
    KB_A: 'Keyboard',
    L1: 'Controller',
    KB_NUM_5: 'Numeric Keypad',
  });
  await press('RB');
  expect(tab()).toBe('Numeric Keypad');
  await press('LB');
  expect(tab()).toBe('Keyboard');
  tap('KB_W');
  expect(onSelect).toHaveBeenCalledExactlyOnceWith('KB_W');
  expect(onKeyBehindDialog).not.toHaveBeenCalled();
});

it('can offer the keys of the controller only, and still keeps LB and RB from the page behind', async () => {
  features.disabled = 'KeyboardAndMouse';
  await open('KB_A');
  expect(tab()).toBeUndefined();
  features.disabled = '';
  await open(['KB_A'], true);
  expect(tab()).toBeUndefined();
  await press('RB');
  expect(onKeyBehindDialog).not.toHaveBeenCalled();
  // "LB" is the model's own name for L1.
  tap('LB');
  expect(onSelect).toHaveBeenCalledExactlyOnceWith(['KB_A', 'L1']);
});

it('removes a chosen key that is tapped again, and drops the oldest of three for a fourth', async () => {
  await open(['L1', 'Up', 'CRO']);
  ['SQU', 'CRO', 'SQU'].forEach(tap);
  expect(onSelect.mock.calls).toEqual([[['Up', 'CRO', 'SQU']], [['Up', 'SQU']], [['Up']]]);
});

it('highlights the focused and the chosen buttons on the drawing of the mouse', async () => {
  await open(['MS_WHEEL_UP']);
  const partsWith = (colour: string): string[] =>
    [...document.querySelectorAll(`.mouse .surface[${colour}]`)].map((part) => part.getAttribute('d')!);
  const [wheelUp, ...others] = partsWith('fill');
  expect(others).toEqual([]);
  const focused: string[] = [];
  for (const button of document.querySelectorAll<HTMLElement>('.mouse button')) {
    button.focus();
    await nextTick();
    focused.push(...partsWith('stroke'));
  }
  expect(focused[5]).toBe(wheelUp);
  expect([focused.length, new Set(focused).size]).toEqual([7, 7]);
});
