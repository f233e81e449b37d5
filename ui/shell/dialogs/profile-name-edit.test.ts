// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { effectScope, nextTick, ref } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { defaultState } from '#common/store/state.ts';
import { sendWaitingSave } from '#ui/core/messages/delayed-save.ts';
import { connectStore } from '#ui/core/store/store.ts';
import type { NumberedSlot } from '#ui/core/store/slot-names.ts';
import { profileNameEdit } from './profile-name-edit.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

it('keeps the name that was being typed for a slot when the controller goes to another', async () => {
  const device = { deviceId: 'A', profile1: { ProfileName: '' }, profile2: { ProfileName: 'Two' } };
  const { AppModel } = defaultState();
  const Devices = [device as unknown as DeviceRecord];
  bridge.ask.mockResolvedValue({ AppModel: { ...AppModel, Devices, CurrentDeviceId: 'A' } });
  await connectStore();
  const slot = ref<NumberedSlot>(1);
  const { isEditing, text, name, start } = effectScope().run(() => profileNameEdit(slot, ref(null)))!;
  await start();
  text.value = 'Racing';
  slot.value = 2;
  await nextTick();
  sendWaitingSave();
  expect([isEditing.value, name.value]).toEqual([false, 'Two']);
  const sent = bridge.send.mock.calls.filter(([request]) => request === 'ProfileSectionRequest');
  expect(sent).toEqual([
    ['ProfileSectionRequest', { deviceId: 'A', profileIndex: 1, properties: { ProfileName: 'Racing' } }],
  ]);
});
