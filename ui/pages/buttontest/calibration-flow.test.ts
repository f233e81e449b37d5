import { beforeEach, expect, it, vi } from 'vitest';
import { calibrationFlow } from './calibration-flow.ts';

let sent: string[];
const create = (reportsMotionEnd = false) =>
  calibrationFlow((type, part) => sent.push([type, part].join(' ').trim()), reportsMotionEnd);
const idleReport = { isCalMode: false, LS: false, RS: false, LT: false, RT: false, Sensor: false };
const activeReport = { ...idleReport, isCalMode: true };

beforeEach(() => {
  sent = [];
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

it('ends once the controller has reported every stick and trigger', () => {
  const flow = create();
  flow.choose('sticks');
  flow.calibrate();
  vi.advanceTimersByTime(2900);
  expect(sent).toEqual([]);
  vi.advanceTimersByTime(200);
  expect([sent, flow.state.step]).toEqual([['0 sticks'], 'move']);
  flow.handleReport({ ...activeReport, LS: true, LT: true });
  flow.handleReport({ ...idleReport, LS: true, RS: true });
  vi.advanceTimersByTime(60_000);
  expect([flow.state.step, flow.state.doneControls]).toEqual(['move', ['LS']]);
  flow.handleReport({ ...activeReport, LS: true, RS: true });
  vi.advanceTimersByTime(510);
  expect([flow.state.step, sent]).toEqual(['success', ['0 sticks', '1']]);
  flow.stop();
  expect(sent).toHaveLength(2);
});

it('cancels a calibration that has started on the controller, and sends nothing otherwise', () => {
  const flow = create();
  flow.choose('triggers');
  flow.calibrate();
  flow.stop();
  vi.advanceTimersByTime(60_000);
  expect(sent).toEqual([]);

  flow.choose('triggers');
  flow.calibrate();
  vi.advanceTimersByTime(3000);
  flow.handleReport({ ...activeReport, LT: true, RT: true });
  flow.back();
  vi.advanceTimersByTime(60_000);
  expect([flow.state.step, sent]).toEqual(['confirm', ['0 triggers', '2']]);

  flow.choose('motion');
  flow.calibrate();
  vi.advanceTimersByTime(2000);
  flow.stop();
  expect(sent.slice(2)).toEqual(['0 motion', '2']);
});

it('returns to the confirmation when the window loses the focus, and fails if the controller does not start', () => {
  const flow = create();
  flow.choose('sticks');
  flow.calibrate();
  vi.advanceTimersByTime(2000);
  flow.interrupt();
  vi.advanceTimersByTime(60_000);
  expect([flow.state.step, sent]).toEqual(['confirm', []]);

  flow.calibrate();
  vi.advanceTimersByTime(3000);
  flow.handleReport(idleReport);
  expect(flow.state.step).toBe('move');
  vi.advanceTimersByTime(3000);
  expect([flow.state.step, sent]).toEqual(['failure', ['0 sticks', '2']]);
});

it.each([
  ['only needs its time', false, [activeReport], 4250, 'success', '1'],
  [
    'was measured by the controller',
    true,
    [idleReport, activeReport, { ...idleReport, Sensor: true }],
    0,
    'success',
    undefined,
  ],
  ['failed on the controller', true, [activeReport, idleReport], 0, 'failure', undefined],
  ['was never begun to be measured', false, [idleReport], 4250, 'failure', '2'],
  ['was never measured', true, [idleReport], 10_000, 'failure', '2'],
])('ends with a motion sensor that %s', (_, reportsEnd, reports, remainingTime, finalStep, endRequest) => {
  const flow = create(reportsEnd);
  flow.choose('motion');
  flow.calibrate();
  if (!reportsEnd) vi.advanceTimersByTime(1900);
  reports.forEach(flow.handleReport);
  expect(flow.state.step).toBe(remainingTime ? 'wait' : finalStep);
  vi.advanceTimersByTime(remainingTime);
  expect([flow.state.step, ...sent]).toEqual([finalStep, '0 motion', ...(endRequest ? [endRequest] : [])]);
});
