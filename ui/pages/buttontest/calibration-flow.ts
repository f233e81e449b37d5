import { reactive, readonly } from 'vue';
import type { CalibrateRequest, CalibrationPart, CalibrationProgress } from '#common/messages.ts';

export type MovedControl = 'LT' | 'LS' | 'RS' | 'RT';
type Step = 'menu' | 'confirm' | 'wait' | 'move' | 'success' | 'failure';

/** What the player has to move, in the order in which it lies on the controller. */
export const movedControls: Readonly<Record<CalibrationPart, readonly MovedControl[]>> = {
  triggers: ['LT', 'RT'],
  sticks: ['LS', 'RS'],
  triggers_sticks: ['LT', 'LS', 'RS', 'RT'],
  motion: [],
};

const [START, FINISH, LEAVE] = [0, 1, 2] as const;
/** In milliseconds. Untouched, the sticks and triggers come to rest. */
const CENTRING = 3000;
/** A controller that has just been put down still moves. */
const SETTLING = 1860;
const MEASURING = 4200;
const LONGEST_MEASURING = 10_000;
/** By then, a controller says that it calibrates. */
const LONGEST_START = 3000;
/** The last tick is to be seen. */
const ALL_DONE = 510;
const TICK = 50;

/** Leads through a calibration. Whatever ends it, the controller is told, unless that has ended it itself. */
export function calibrationFlow(
  send: (calType: CalibrateRequest['calType'], calPart?: CalibrationPart) => void,
  /** The controller tells when its motion sensor is measured. Others only need the time for it. */
  endsMotionItself = false,
) {
  const state = reactive({
    step: 'menu' as Step,
    part: 'sticks' as CalibrationPart,
    /** In per cent. Undefined while nobody knows how long it takes. */
    progress: undefined as number | undefined,
    done: [] as MovedControl[],
  });
  let isRunning = false;
  let wasActive = false;
  let timers: ReturnType<typeof setTimeout>[] = [];

  const after = (delay: number, run: () => void): void => void timers.push(setTimeout(run, delay));

  function countDown(duration: number): void {
    const begin = performance.now();
    const tick = (): void => {
      state.progress = Math.min(100, (100 * (performance.now() - begin)) / duration);
      if (state.progress < 100) after(TICK, tick);
    };
    tick();
  }

  function go(step: Step): void {
    timers.forEach(clearTimeout);
    timers = [];
    if (isRunning) send(step === 'success' ? FINISH : LEAVE);
    isRunning = wasActive = false;
    Object.assign(state, { step, progress: undefined, done: [] });
  }

  function start(): void {
    isRunning = true;
    send(START, state.part);
  }

  const failUnlessActive = (): void => void (wasActive || go('failure'));

  function next(): void {
    go('wait');
    if (state.part !== 'motion') {
      countDown(CENTRING);
      after(CENTRING, () => {
        go('move');
        start();
        after(LONGEST_START, failUnlessActive);
      });
    } else if (endsMotionItself) {
      start();
      after(LONGEST_MEASURING, () => go('failure'));
    } else {
      countDown(SETTLING + MEASURING);
      after(SETTLING, start);
      after(SETTLING + MEASURING, () => go(wasActive ? 'success' : 'failure'));
    }
  }

  function hearMotion({ isCalMode, Sensor }: CalibrationProgress): void {
    if (!endsMotionItself || !wasActive || isCalMode) return;
    isRunning = false;
    go(Sensor ? 'success' : 'failure');
  }

  function hear(report: CalibrationProgress): void {
    if (!isRunning) return;
    wasActive ||= report.isCalMode;
    if (state.part === 'motion') return hearMotion(report);
    if (!report.isCalMode) return;
    const controls = movedControls[state.part];
    const wasDone = state.done.length === controls.length;
    state.done = controls.filter((control) => report[control]);
    if (!wasDone && state.done.length === controls.length) after(ALL_DONE, () => go('success'));
  }

  return {
    state: readonly(state),
    hear,
    next,
    choose(part: CalibrationPart): void {
      go('confirm');
      state.part = part;
    },
    /** False when there is no step before this one. */
    back(): boolean {
      if (state.step === 'menu' || state.step === 'wait') return false;
      go(state.step === 'move' ? 'confirm' : 'menu');
      return true;
    },
    retry: () => go('confirm'),
    /** The player has turned to something else, and plays there perhaps. */
    interrupt(): void {
      if (state.step === 'wait' || state.step === 'move') go('confirm');
    },
    stop: () => go('menu'),
  };
}
