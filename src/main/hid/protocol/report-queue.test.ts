import { beforeEach, describe, expect, it, vi } from 'vitest';
import { PendingCommand } from '../../drivers/commands.ts';
import { log } from '../../support/log.ts';
import type { Report } from './commands.ts';
import { ReportQueue } from './report-queue.ts';

const [WRITE, READ] = [3, 16];
const write = (byte: number): Report => [15, WRITE, 1, 0, 0, 1, byte];
const read = (offset: number, length = 1): Report => [15, READ, 1, 0, offset, length, 0, 0];
/** The reply to writes and most commands. */
const acknowledged = Uint8Array.of(16, 6, 0);
const readReply = (offset: number, length = 1): Uint8Array => Uint8Array.of(16, 17, 1, 0, offset, length);

let queue: ReportQueue;
let sent: Report[];
const sendForReply = (report: Report, isUrgent = false) =>
  queue.enqueue(() => queue.sendForReply(report), { isUrgent });
const wait = (time: number): Promise<unknown> => vi.advanceTimersByTimeAsync(time);

beforeEach(() => {
  log.transports.console.level = false;
  vi.useFakeTimers();
  sent = [];
  queue = new ReportQueue(async (report) => void sent.push(report));
});

it('sends a report after the reply to the one before, and urgent ones first', async () => {
  const first = sendForReply(write(1));
  await wait(0);
  expect(sent).toEqual([write(1)]);
  void sendForReply(write(2));
  await wait(100);
  // A controller also reports the colours of its lights unasked.
  queue.receive(Uint8Array.of(16, 14));
  queue.receive(acknowledged);
  // The same reply again doesn't belong to the next report.
  queue.receive(acknowledged);
  void sendForReply(read(0), true);
  await wait(10);
  expect(await first).toBe(acknowledged);
  expect(sent).toEqual([write(1), read(0)]);
  queue.receive(acknowledged);
  queue.receive(readReply(1));
  await wait(10);
  expect(sent).toHaveLength(2);
  queue.receive(readReply(0));
  await wait(10);
  expect(sent).toEqual([write(1), read(0), write(2)]);
});

it('knows which late replies may still come, and waits longer for a slow controller', async () => {
  const unanswered = sendForReply(write(1));
  await wait(300);
  expect(await unanswered).toBeUndefined();
  expect([write(2), read(0)].map((report) => queue.canIdentifyReply(report))).toEqual([false, true]);
  queue.receive(acknowledged);

  const slow = sendForReply(read(0));
  await wait(500);
  queue.receive(readReply(0));
  await wait(10);
  expect(await slow).toEqual(readReply(0));
  await wait(3000);
  expect(queue.canIdentifyReply(write(2))).toBe(true);
});

it('logs only once that a controller is silent, until it replies again', async () => {
  const warn = vi.spyOn(log, 'warn').mockReturnValue();
  void queue.enqueue(() => queue.sendForReplyWithRetries(write(1)));
  await wait(5000);
  expect(warn).toHaveBeenCalledOnce();
  void sendForReply(read(0));
  await wait(0);
  queue.receive(readReply(0));
  void sendForReply(write(2));
  await wait(1000);
  expect(warn).toHaveBeenCalledTimes(2);
});

describe('a command', () => {
  const vibrate: Report = [15, 32, 102, 85, 1, 1];
  const busy = Uint8Array.of(16, 6, 1);
  const sendVibration = (pending = new PendingCommand(), isInEffect = (): boolean | undefined => undefined) =>
    queue.sendCommand(vibrate, pending, { isInEffect });

  it('doesn’t block the queue, so that its reply and that of an edit can’t be told apart', async () => {
    const vibration = sendVibration();
    await wait(0);
    expect(queue.canIdentifyReply(write(1))).toBe(false);
    void sendForReply(write(1));
    await wait(1);
    expect(sent).toEqual([vibrate, write(1)]);
    for (const reply of [acknowledged, acknowledged]) queue.receive(reply);
    await wait(1000);
    expect([await vibration, queue.canIdentifyReply(write(1))]).toEqual([undefined, false]);
  });

  it.each([
    ['accepted by its reply', true, (): void => queue.receive(acknowledged)],
    ['refused by a busy controller', false, (): void => queue.receive(busy)],
    ['neither without a reply', undefined, (): void => undefined],
  ])('is %s', async (_, isAccepted, reply) => {
    const vibration = sendVibration();
    await wait(1);
    reply();
    await wait(1000);
    expect([await vibration, queue.canIdentifyReply(write(1))]).toEqual([
      isAccepted,
      isAccepted !== undefined,
    ]);
  });

  it('blocks the queue until its result is known, if it is exclusive', async () => {
    const record: Report = [15, 22, 1, 1];
    const vibration = sendVibration();
    await wait(1);
    const recording = queue.sendCommand(record, new PendingCommand(), { isExclusive: true });
    void sendForReply(write(1));
    await wait(100);
    queue.receive(busy);
    await wait(50);
    expect([await vibration, sent]).toEqual([false, [vibrate, record]]);
    queue.receive(acknowledged);
    await wait(30);
    expect([await recording, sent]).toEqual([true, [vibrate, record, write(1)]]);
  });

  it('is accepted when the input shows its effect, and given up when a newer one replaces it', async () => {
    let isOn = false;
    const vibration = sendVibration(new PendingCommand(), () => isOn);
    await wait(50);
    isOn = true;
    await wait(20);
    expect(await vibration).toBe(true);
    const pending = new PendingCommand();
    const replaced = sendVibration(pending);
    await wait(1);
    pending.cancel();
    expect(await replaced).toBe(false);
  });
});

it('sends nothing more once it is closed', async () => {
  const [first, second] = [sendForReply(write(1)), sendForReply(write(2))];
  await wait(0);
  queue.close();
  await wait(1000);
  expect([await first, await second]).toEqual([undefined, undefined]);
  expect(sent).toEqual([write(1)]);
});
