import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Wish } from '../../drivers/commands.ts';
import { log } from '../../support/log.ts';
import type { Report } from './commands.ts';
import { ReportLine } from './report-line.ts';

const [WRITE, READ] = [3, 16];
const write = (byte: number): Report => [15, WRITE, 1, 0, 0, 1, byte];
const read = (offset: number, length = 1): Report => [15, READ, 1, 0, offset, length, 0, 0];
const taken = Uint8Array.of(16, 6, 0);
const part = (offset: number, length = 1): Uint8Array => Uint8Array.of(16, 17, 1, 0, offset, length);

let line: ReportLine;
let sent: Report[];
const ask = (report: Report, isUrgent?: boolean) => line.turn(() => line.ask(report), isUrgent);
const after = (time: number): Promise<unknown> => vi.advanceTimersByTimeAsync(time);

beforeEach(() => {
  log.transports.console.level = false;
  vi.useFakeTimers();
  sent = [];
  line = new ReportLine(async (report) => void sent.push(report));
});

it('sends at once, then one report after the other’s answer, and what is urgent first', async () => {
  const first = ask(write(1));
  await after(0);
  expect(sent).toEqual([write(1)]);
  void ask(write(2));
  await after(100);
  // Colours come unasked, too.
  line.receive(Uint8Array.of(16, 14));
  line.receive(taken);
  // Twice is not for the next one.
  line.receive(taken);
  void ask(read(0), true);
  await after(10);
  expect(await first).toBe(taken);
  expect(sent).toEqual([write(1), read(0)]);
  line.receive(taken);
  line.receive(part(1));
  await after(10);
  expect(sent).toHaveLength(2);
  line.receive(part(0));
  await after(10);
  expect(sent).toEqual([write(1), read(0), write(2)]);
});

it('knows which answers may still come, and how long a slow controller takes', async () => {
  const lost = ask(write(1));
  await after(300);
  expect(await lost).toBeUndefined();
  expect([write(2), read(0)].map((report) => line.isClear(report))).toEqual([false, true]);
  line.receive(taken);

  const slow = ask(read(0));
  await after(500);
  line.receive(part(0));
  await after(10);
  expect(await slow).toEqual(part(0));
  await after(3000);
  expect(line.isClear(write(2))).toBe(true);
});

it('says once that a controller is silent, until it has answered again', async () => {
  const warn = vi.spyOn(log, 'warn').mockReturnValue();
  void line.turn(() => line.askOften(write(1)));
  await after(5000);
  expect(warn).toHaveBeenCalledOnce();
  void ask(read(0));
  await after(0);
  line.receive(part(0));
  void ask(write(2));
  await after(1000);
  expect(warn).toHaveBeenCalledTimes(2);
});

describe('a command', () => {
  const motors: Report = [15, 32, 102, 85, 1, 1];
  const tell = (wish = new Wish(), isShown = (): boolean | undefined => undefined) =>
    line.tell(motors, wish, isShown);
  const busy = Uint8Array.of(16, 6, 1);

  it('leaves the line to an edit, which then can’t trust its answer', async () => {
    const told = tell();
    await after(0);
    expect(line.isClear(write(1))).toBe(false);
    void ask(write(1));
    await after(1);
    expect(sent).toEqual([motors, write(1)]);
    for (const reply of [taken, taken]) line.receive(reply);
    await after(1000);
    expect([await told, line.isClear(write(1))]).toEqual([undefined, false]);
  });

  it.each([
    ['taken by its answer', true, (): void => line.receive(taken)],
    ['refused', false, (): void => line.receive(busy)],
    ['left open', undefined, (): void => undefined],
  ])('is %s', async (_, isTaken, reply) => {
    const told = tell();
    await after(1);
    reply();
    await after(1000);
    expect([await told, line.isClear(write(1))]).toEqual([isTaken, isTaken !== undefined]);
  });

  it('has the line until it is decided, if only its own refusal may let it go again', async () => {
    const record: Report = [15, 22, 1, 1];
    const vibration = tell();
    await after(1);
    const recording = line.tell(record, new Wish(), () => undefined, true);
    void ask(write(1));
    await after(100);
    line.receive(busy);
    await after(50);
    expect([await vibration, sent]).toEqual([false, [motors, record]]);
    line.receive(taken);
    await after(30);
    expect([await recording, sent]).toEqual([true, [motors, record, write(1)]]);
  });

  it('is taken when the controller shows it, and not waited for when a newer one comes', async () => {
    let isOn = false;
    const shown = tell(new Wish(), () => isOn);
    await after(50);
    isOn = true;
    await after(20);
    expect(await shown).toBe(true);
    const wish = new Wish();
    const replaced = tell(wish);
    await after(1);
    wish.replace();
    expect(await replaced).toBe(false);
  });
});

it('sends nothing more once it is closed', async () => {
  const [first, second] = [ask(write(1)), ask(write(2))];
  await after(0);
  line.close();
  await after(1000);
  expect([await first, await second]).toEqual([undefined, undefined]);
  expect(sent).toEqual([write(1)]);
});
