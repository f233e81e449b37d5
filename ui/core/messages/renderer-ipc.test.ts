// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { saveLater } from './delayed-save.ts';
import { rendererIpc } from './renderer-ipc.ts';

const { bridge } = vi.hoisted(() => ({
  bridge: { send: vi.fn(), ask: vi.fn() },
}));
vi.mock('../platform.ts', () => ({ bridge }));

let left: unknown[];
const save = (...target: unknown[]): void => saveLater(target, () => left.push(...target));

beforeEach(() => {
  vi.useFakeTimers();
  left = [];
  for (const send of [bridge.send, bridge.ask])
    send.mockReset().mockImplementation((name, payload) => left.push(payload?.profileIndex ?? name));
});
afterEach(() => vi.runAllTimers());

it('sends the last of a burst, and what waits for another target before it', () => {
  for (const target of ['A', 'A', 'B', 'B']) {
    save(target);
    vi.advanceTimersByTime(299);
  }
  expect(left).toEqual(['A']);
  vi.advanceTimersByTime(1);
  expect(left).toEqual(['A', 'B']);
});

it('lets the waiting save leave before what acts on the saved profile', () => {
  const afterwards: (() => void)[] = [
    () => rendererIpc.send('ProfileSlotRequest', { deviceId: 'A', profileIndex: 2 }),
    () => rendererIpc.sendCommonReq('reqBackToLastProfile', 'A'),
    () => rendererIpc.sendCommonReq('reqExportProfileClipboard', 'A', {}),
    () => rendererIpc.sendCommonReq('reqImportProfileClipboard', 'A', {}),
    () => rendererIpc.resetProfile({ deviceId: 'A', slot: 1 }, ['Sticks']),
  ];
  for (const act of afterwards) {
    left = [];
    save('edit');
    act();
    expect(left).toEqual(['edit', expect.anything()]);
  }
});
