import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { focusHeartbeat } from '../../devices/focus-heartbeat.ts';
import { openHid, type HidDevice } from '../../devices/hid-port.ts';
import { hidTransport } from './hid-transport.ts';

vi.mock('../../devices/hid-port.ts', () => ({ openHid: vi.fn() }));

const device = { path: 'pad' } as HidDevice;
let written: (readonly number[])[] = [];
const write = vi.fn(async (bytes: readonly number[]) => void written.push(bytes));
const close = vi.fn();

/** Whole ticks of the send queue. */
const ticks = (count: number): Promise<unknown> => vi.advanceTimersByTimeAsync(20 * count);

beforeAll(() => {
  log.transports.console.level = false;
  vi.useFakeTimers();
  focusHeartbeat.start();
  hidTransport.start();
  focusHeartbeat.setFocusStatus(false);
});
beforeEach(async () => {
  vi.mocked(openHid).mockResolvedValue({ write, close });
  await hidTransport.addDevice(device);
  written = [];
});
afterEach(() => {
  hidTransport.close('pad');
  vi.clearAllMocks();
});

it('sends one report at a time and the next after the answer', async () => {
  const settled = vi.fn();
  hidTransport.writeWithAck('pad', [1], settled);
  hidTransport.writeWithAck('pad', [2]);
  hidTransport.receive('pad', 'Ack');
  await ticks(3);
  expect(written).toEqual([[1]]);
  hidTransport.receive('pad', 'Unknow');
  await ticks(1);
  expect(written).toEqual([[1]]);
  hidTransport.receive('pad', 'Ack');
  expect(settled).toHaveBeenCalledWith(true);
  await ticks(1);
  expect(written).toEqual([[1], [2]]);
});

it('gives up after eleven sends, tells the sender, and goes on', async () => {
  const settled = vi.fn();
  hidTransport.writeWithAck('pad', [1], settled);
  hidTransport.write('pad', [2]);
  await ticks(10);
  expect(written).toHaveLength(1);
  await ticks(2);
  expect(written).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(3000);
  expect(written.filter(([first]) => first === 1)).toHaveLength(11);
  expect(settled.mock.calls).toEqual([[false]]);
  expect(written.at(-1)).toEqual([2]);
});

it('ends a load after two failures in a row, but not after a failure, an answer and a failure', async () => {
  const failed = vi.fn();
  deviceEventEmitter.onDevice('loadProfileFailed', 'pad', failed);
  hidTransport.setLoadProfileStatus('pad', true);
  for (const report of [1, 2, 3, 4, 5]) hidTransport.writeWithAck('pad', [report]);
  await vi.advanceTimersByTimeAsync(2600);
  expect(written.at(-1)).toEqual([2]);
  hidTransport.receive('pad', 'Ack');
  await vi.advanceTimersByTimeAsync(2600);
  expect(failed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(5000);
  expect(failed).toHaveBeenCalledOnce();
  expect(written.some(([report]) => report === 5)).toBe(false);
});

it('sends nothing more to a closed device', async () => {
  hidTransport.write('pad', [1]);
  hidTransport.close('pad');
  await ticks(3);
  expect(written).toEqual([]);
  expect(close).toHaveBeenCalledOnce();
});

it('opens a lost controller again with the next heartbeat', async () => {
  focusHeartbeat.setFocusStatus(true);
  expect(written).toEqual([[15, 242, 0]]);
  write.mockRejectedValueOnce(new Error('gone'));
  await vi.advanceTimersByTimeAsync(1000);
  expect(close).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(1000);
  hidTransport.write('pad', [1]);
  await ticks(1);
  expect(written.at(-1)).toEqual([1]);
  focusHeartbeat.setFocusStatus(false);
});
