// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { scheduleSave } from './delayed-save.ts';
import { rendererIpc } from './renderer-ipc.ts';

const { bridge } = vi.hoisted(() => ({
  bridge: { send: vi.fn(), ask: vi.fn() },
}));
vi.mock('../platform.ts', () => ({ bridge }));

/** The targets of saves, and the slots or names of requests, in the order in which they were sent. */
let sent: unknown[];
const save = (...target: unknown[]): void => scheduleSave(target, () => sent.push(...target));

beforeEach(() => {
  vi.useFakeTimers();
  sent = [];
  for (const send of [bridge.send, bridge.ask])
    send.mockReset().mockImplementation((name, payload) => sent.push(payload?.profileIndex ?? name));
});
afterEach(() => vi.runAllTimers());

it('sends only the last of several quick saves, and first a pending one with another target', () => {
  for (const target of ['A', 'A', 'B', 'B']) {
    save(target);
    vi.advanceTimersByTime(299);
  }
  expect(sent).toEqual(['A']);
  vi.advanceTimersByTime(1);
  expect(sent).toEqual(['A', 'B']);
});

it('sends the pending save before requests that act on the saved profile', () => {
  const requests: (() => void)[] = [
    () => rendererIpc.send('ProfileSlotRequest', { deviceId: 'A', profileIndex: 2 }),
    () => rendererIpc.sendCommonReq('reqBackToLastProfile', 'A'),
    () => rendererIpc.sendCommonReq('reqExportProfileClipboard', 'A', {}),
    () => rendererIpc.sendCommonReq('reqImportProfileClipboard', 'A', {}),
    () => rendererIpc.resetProfile({ deviceId: 'A', slot: 1 }, ['Sticks']),
  ];
  for (const sendRequest of requests) {
    sent = [];
    save('edit');
    sendRequest();
    expect(sent).toEqual(['edit', expect.anything()]);
  }
});
