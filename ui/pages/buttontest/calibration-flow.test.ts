import { beforeEach, expect, it, vi } from 'vitest';
import { calibrationFlow } from './calibration-flow.ts';

let sent: string[];
const create = (endsMotionItself = false) =>
  calibrationFlow((type, part) => sent.push([type, part].join(' ').trim()), endsMotionItself);
const idle = { isCalMode: false, LS: false, RS: false, LT: false, RT: false, Sensor: false };
const active = { ...idle, isCalMode: true };

beforeEach(() => {
  sent = [];
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

it('ends once the controller has reported every stick and trigger', () => {
  const flow = create();
  flow.choose('sticks');
  flow.next();
  vi.advanceTimersByTime(2900);
  expect(sent).toEqual([]);
  vi.advanceTimersByTime(200);
  expect([sent, flow.state.step]).toEqual([['0 sticks'], 'move']);
  flow.hear({ ...active, LS: true, LT: true });
  flow.hear({ ...idle, LS: true, RS: true });
  vi.advanceTimersByTime(60_000);
  expect([flow.state.step, flow.state.done]).toEqual(['move', ['LS']]);
  flow.hear({ ...active, LS: true, RS: true });
  vi.advanceTimersByTime(510);
  expect([flow.state.step, sent]).toEqual(['success', ['0 sticks', '1']]);
  flow.stop();
  expect(sent).toHaveLength(2);
});

it('takes back whatever it has begun, and nothing else', () => {
  const flow = create();
  flow.choose('triggers');
  flow.next();
  flow.stop();
  vi.advanceTimersByTime(60_000);
  expect(sent).toEqual([]);

  flow.choose('triggers');
  flow.next();
  vi.advanceTimersByTime(3000);
  flow.hear({ ...active, LT: true, RT: true });
  flow.back();
  vi.advanceTimersByTime(60_000);
  expect([flow.state.step, sent]).toEqual(['confirm', ['0 triggers', '2']]);

  flow.choose('motion');
  flow.next();
  vi.advanceTimersByTime(2000);
  flow.stop();
  expect(sent.slice(2)).toEqual(['0 motion', '2']);
});

it('asks anew when the player turns to something else, and when the controller does not begin', () => {
  const flow = create();
  flow.choose('sticks');
  flow.next();
  vi.advanceTimersByTime(2000);
  flow.interrupt();
  vi.advanceTimersByTime(60_000);
  expect([flow.state.step, sent]).toEqual(['confirm', []]);

  flow.next();
  vi.advanceTimersByTime(3000);
  flow.hear(idle);
  expect(flow.state.step).toBe('move');
  vi.advanceTimersByTime(3000);
  expect([flow.state.step, sent]).toEqual(['failure', ['0 sticks', '2']]);
});

it.each([
  ['only needs its time', false, [active], 4250, 'success', '1'],
  [
    'was measured by the controller',
    true,
    [idle, active, { ...idle, Sensor: true }],
    0,
    'success',
    undefined,
  ],
  ['failed on the controller', true, [active, idle], 0, 'failure', undefined],
  ['was never begun to be measured', false, [idle], 4250, 'failure', '2'],
  ['was never measured', true, [idle], 10_000, 'failure', '2'],
])('ends with a motion sensor that %s', (_, endsItself, reports, rest, step, end) => {
  const flow = create(endsItself);
  flow.choose('motion');
  flow.next();
  if (!endsItself) vi.advanceTimersByTime(1900);
  reports.forEach(flow.hear);
  expect(flow.state.step).toBe(rest ? 'wait' : step);
  vi.advanceTimersByTime(rest);
  expect([flow.state.step, ...sent]).toEqual([step, '0 motion', ...(end ? [end] : [])]);
});
