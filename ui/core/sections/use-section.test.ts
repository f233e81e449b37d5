import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { effectScope } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { defaultState } from '#common/store/state.ts';
import { Bus } from '../messages/buses.ts';
import { sendWaitingSave } from '../messages/delayed-save.ts';
import { connectStore } from '../store/store.ts';
import { useSection } from './use-section.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('../platform.ts', () => ({ bridge }));

/** The profile in the open slot of the only controller has this strength. */
async function hold(left?: number, currentProfileIndex = 1): Promise<void> {
  const profile = { BasicInfo: { motor: { left } } };
  const device = { deviceId: 'A', currentProfileIndex, [`profile${currentProfileIndex}`]: profile };
  const present = { Devices: [device as unknown as DeviceRecord], CurrentDeviceId: 'A' };
  bridge.ask.mockResolvedValueOnce({ AppModel: { ...defaultState().AppModel, ...(left && present) } });
  await connectStore();
}

function openPage() {
  const scope = effectScope();
  onTestFinished(() => scope.stop());
  const read = ({ BasicInfo }: { BasicInfo: object }) => ({ BasicInfo });
  const defaults = { BasicInfo: { motor: { left: 0, right: 9 } } };
  return scope.run(() => useSection({ defaults, read, resetType: 'Motors', onChanged: () => {} }))!;
}

/** What has been sent: the slot, and the strengths on both sides. */
const sent = () =>
  bridge.send.mock.calls.map(([, { profileIndex, properties }]) => [
    profileIndex,
    ...Object.values(properties.BasicInfo.motor),
  ]);

beforeEach(() => {
  vi.useFakeTimers();
  bridge.send.mockClear();
});

it('answers several changes from elsewhere with one save, which keeps them', async () => {
  await hold(1);
  openPage();
  for (const strength of [2, 3]) {
    // As the frame does before pages read again.
    sendWaitingSave();
    await hold(strength);
    Bus.emit('RequireSync');
    vi.advanceTimersByTime(299);
  }
  expect(sent()).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(sent()).toEqual([[1, 3, 9]]);
});

it('saves an edit where it was made, though the page has not heard of the new slot', async () => {
  await hold(1);
  const { sections, save } = openPage();
  await hold(5, 2);
  sections.BasicInfo.motor.left = 4;
  save();
  vi.runAllTimers();
  expect(sent()).toEqual([[1, 4, 9]]);
});

it('stays quiet without a controller', async () => {
  await hold();
  const { sections, save } = openPage();
  Bus.emit('RequireSync');
  expect(Bus.emit('ResetPageSetting', {})).toBe(false);
  save();
  vi.runAllTimers();
  expect(sections.BasicInfo.motor).toEqual({ left: 0, right: 9 });
  expect(bridge.send).not.toHaveBeenCalled();
});
