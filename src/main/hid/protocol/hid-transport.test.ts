import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { focusHeartbeat } from '../../devices/focus-heartbeat.ts';
import { openHid, type HidDevice } from '../../devices/hid-port.ts';
import { appStore } from '../../store/app-store.ts';
import { log } from '../../support/log.ts';
import { hidTransport } from './hid-transport.ts';

vi.mock('../../devices/hid-port.ts', () => ({ openHid: vi.fn() }));

const HEARTBEAT = [15, 242, 0];
const write = vi.fn<(bytes: readonly number[]) => Promise<void>>();
const close = vi.fn();
const written = () => write.mock.calls.map(([bytes]) => bytes);

beforeAll(() => {
  log.transports.console.level = false;
  vi.useFakeTimers();
  focusHeartbeat.start();
  hidTransport.start();
});
beforeEach(async () => {
  vi.resetAllMocks();
  write.mockResolvedValue();
  vi.mocked(openHid).mockResolvedValue({ write, close });
  await hidTransport.addDevice({ path: 'pad' } as HidDevice);
});

it('sends a heartbeat when a controller is opened and, while the window has the focus, once a second', async () => {
  await vi.advanceTimersByTimeAsync(2000);
  focusHeartbeat.setFocusStatus(false);
  await vi.advanceTimersByTimeAsync(2000);
  expect(written()).toEqual([HEARTBEAT, HEARTBEAT, HEARTBEAT]);
  focusHeartbeat.setFocusStatus(true);
  hidTransport.close('pad');
});

it('ends the test mode when the test is over or the window loses the focus', () => {
  const steps: [step: () => unknown, mode: number][] = [
    [() => appStore.dispatch('setTestMode', true), 1],
    [() => focusHeartbeat.setFocusStatus(false), 0],
    [() => focusHeartbeat.setFocusStatus(true), 1],
    [() => appStore.dispatch('setTestMode', false), 0],
  ];
  for (const [step, mode] of steps) {
    step();
    expect(written().at(-1)).toEqual([15, 242, mode]);
  }
  hidTransport.close('pad');
});

it('reopens a controller after a failure, unless it was closed', async () => {
  write.mockRejectedValueOnce(new Error('gone'));
  await vi.advanceTimersByTimeAsync(1000);
  expect(close).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(1000);
  await hidTransport.writeImmediately('pad', [1]);
  expect(written().at(-1)).toEqual([1]);

  hidTransport.close('pad');
  await expect(hidTransport.writeImmediately('pad', [2])).rejects.toThrow('cannot find');
  await vi.advanceTimersByTimeAsync(2000);
  expect(written().at(-1)).toEqual([1]);
  expect(close).toHaveBeenCalledTimes(2);
});

it('keeps a controller that was reopened when an earlier attempt fails later', async () => {
  write.mockRejectedValueOnce(new Error('gone'));
  await vi.advanceTimersByTimeAsync(1000);
  let failFirstAttempt = (): void => undefined;
  const firstAttempt = new Promise<never>(
    (_, reject) => (failFirstAttempt = () => reject(new Error('slow'))),
  );
  vi.mocked(openHid).mockReturnValueOnce(firstAttempt);
  await vi.advanceTimersByTimeAsync(2000);
  failFirstAttempt();
  await vi.advanceTimersByTimeAsync(0);
  await hidTransport.writeImmediately('pad', [3]);
  expect(written().at(-1)).toEqual([3]);
  hidTransport.close('pad');
});
