// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { effectScope, ref } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { defaultState } from '#common/store/state.ts';
import { sendWaitingSave } from '#ui/core/messages/delayed-save.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { profileNameEdit } from './profile-name-edit.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

it('saves the whole name for the slot in which it is typed, and none that was only looked at', async () => {
  // Some controllers come with the usual names as their own.
  const device = { deviceId: 'A', currentProfileIndex: 1, profile2: { ProfileName: 'Profile 2' } };
  const { AppModel } = defaultState();
  const Devices = [device as unknown as DeviceRecord];
  bridge.ask.mockResolvedValue({ AppModel: { ...AppModel, Devices, CurrentDeviceId: 'A' } });
  await connectStore();
  const field = document.createElement('input');
  const { text, start, commit } = effectScope().run(() => profileNameEdit(ref(2), ref(field)))!;
  const saved = async (name?: string) => {
    await start();
    field.value = name ?? text.value;
    commit();
    sendWaitingSave();
    return bridge.send.mock.calls.filter(([request]) => request === 'ProfileSectionRequest').at(-1)?.[1];
  };
  expect(await saved()).toBeUndefined();
  // The page hears of a syllable once the input method has finished it.
  expect(await saved('한글')).toEqual({
    deviceId: 'A',
    profileIndex: 2,
    properties: { ProfileName: '한글' },
  });
});

it.each([
  ['ä'.repeat(16), 0, 'x', 'ä'.repeat(16)],
  ['ä'.repeat(15), 3, 'xyz', `äääxy${'ä'.repeat(12)}`],
  ['', 0, '\u4e2d'.repeat(11), '\u4e2d'.repeat(10)],
  // Never cut within a character.
  ['a'.repeat(29), 1, '👍🏽', 'a'.repeat(29)],
])('has room for 32 bytes: into "%s" at %i comes "%s"', (name, at, typed, expected) => {
  const field = document.createElement('input');
  const { text, limit } = effectScope().run(() => profileNameEdit(ref(1), ref(field)))!;
  field.addEventListener('input', limit);
  field.value = name.slice(0, at) + typed + name.slice(at);
  field.setSelectionRange(at + typed.length, at + typed.length);
  field.dispatchEvent(new Event('input'));
  expect([field.value, text.value]).toEqual([expected, expected]);
  expect(field.selectionEnd).toBe(at + expected.length - name.length);
});
