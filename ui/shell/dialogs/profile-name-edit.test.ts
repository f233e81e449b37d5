// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { effectScope, ref } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { defaultState } from '#common/store/state.ts';
import { sendPendingSave } from '#ui/core/messages/delayed-save.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { useProfileNameEdit } from './profile-name-edit.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

it('saves the complete name for the edited slot, and nothing if the player has not changed it', async () => {
  // Some controllers come with the default names stored as custom ones.
  const device = { deviceId: 'A', currentProfileIndex: 1, profile2: { ProfileName: 'Profile 2' } };
  const { AppModel } = defaultState();
  const Devices = [device as unknown as DeviceRecord];
  bridge.ask.mockResolvedValue({ AppModel: { ...AppModel, Devices, CurrentDeviceId: 'A' } });
  await connectStore();
  const field = document.createElement('input');
  const { text, startEditing, saveName } = effectScope().run(() => useProfileNameEdit(ref(2), ref(field)))!;
  const saveRequestFor = async (name?: string) => {
    await startEditing();
    field.value = name ?? text.value;
    saveName();
    sendPendingSave();
    return bridge.send.mock.calls.filter(([request]) => request === 'ProfileSectionRequest').at(-1)?.[1];
  };
  expect(await saveRequestFor()).toBeUndefined();
  // The last syllable is only in the field, as the input method has not finished it.
  expect(await saveRequestFor('한글')).toEqual({
    deviceId: 'A',
    profileIndex: 2,
    properties: { ProfileName: '한글' },
  });
});

it.each([
  ['ä'.repeat(16), 0, 'x', 'ä'.repeat(16)],
  ['ä'.repeat(15), 3, 'xyz', `äääxy${'ä'.repeat(12)}`],
  ['', 0, '\u4e2d'.repeat(11), '\u4e2d'.repeat(10)],
  // A character of several code points is removed as a whole.
  ['a'.repeat(29), 1, '👍🏽', 'a'.repeat(29)],
])('limits names to 32 bytes: into "%s" at %i, the player types "%s"', (name, at, typed, expected) => {
  const field = document.createElement('input');
  const { text, limitLength } = effectScope().run(() => useProfileNameEdit(ref(1), ref(field)))!;
  field.addEventListener('input', limitLength);
  field.value = name.slice(0, at) + typed + name.slice(at);
  field.setSelectionRange(at + typed.length, at + typed.length);
  field.dispatchEvent(new Event('input'));
  expect([field.value, text.value]).toEqual([expected, expected]);
  expect(field.selectionEnd).toBe(at + expected.length - name.length);
});
