import { expect, it, vi } from 'vitest';
import type { GamepadState } from '#common/records/gamepad.ts';
import { windowManager } from '../window/window-manager.ts';
import { forgetInput, noticeInput } from './input-notices.ts';

vi.mock('../window/window-manager.ts', () => ({ windowManager: { sendMessage: vi.fn() } }));

const state = (x: number, CRO = false): GamepadState => ({
  ls: { x, y: 0 },
  rs: { x: 0, y: 0 },
  LeftTrigger: 0,
  RightTrigger: 0,
  CRO,
});

it('tells keys at once and travel now and then, with no gap between the states', () => {
  vi.useFakeTimers({ now: 1000 });
  const steps = [state(0), state(0.1), state(0.2), state(0.3), state(0.3, true), state(0.4, true)];
  for (const [index, next] of steps.entries()) if (index) noticeInput('A', steps[index - 1]!, next);
  const sent = (): unknown[] =>
    vi.mocked(windowManager.sendMessage).mock.calls.map(([, payload]) => {
      const { oldState, newState } = payload as { oldState: GamepadState; newState: GamepadState };
      return [steps.indexOf(oldState), steps.indexOf(newState)];
    });
  const early = [
    [0, 1],
    [1, 4],
  ];
  expect(sent()).toEqual(early);
  vi.advanceTimersByTime(4);
  expect(sent()).toEqual([...early, [4, 5]]);

  noticeInput('A', steps[5]!, steps[0]!);
  noticeInput('A', steps[0]!, steps[1]!);
  forgetInput('A');
  vi.advanceTimersByTime(10);
  expect(sent()).toHaveLength(4);
});
