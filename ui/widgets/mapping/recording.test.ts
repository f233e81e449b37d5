// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp } from 'vue';
import { defaultState } from '#common/store/state.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { useRecording } from './recording.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

it('ends a recording when its view closes, even before the controller has confirmed the start', async () => {
  const state = defaultState();
  const device = { deviceId: 'A', currentProfileIndex: 1, state: {} };
  Object.assign(state.AppModel, { Devices: [device], CurrentDeviceId: 'A' });
  bridge.ask.mockResolvedValue(state);
  await connectStore();
  const openAndClose = (use: (recording: ReturnType<typeof useRecording>) => void) => {
    const app = createApp({
      setup: () => use(useRecording('FL1', { start: 1, stop: 2, cancel: 0 })),
      render: () => undefined,
    });
    app.mount(document.createElement('div'));
    app.unmount();
  };
  openAndClose(() => undefined);
  openAndClose(({ toggleRecording }) =>
    toggleRecording({ isPressToTrigger: false, cycle: false, cycleTime: 0, steps: [] }),
  );
  const sentStates = bridge.send.mock.calls.flatMap(([, request]) => request.payload?.recordState ?? []);
  expect(sentStates).toEqual([1, 0]);
});
