import { reactive, readonly } from 'vue';
import type { CalibrateRequest, CalibrationPart, CalibrationProgress } from '#common/messages.ts';

export type MovedControl = 'LT' | 'LS' | 'RS' | 'RT';
type Step = 'menu' | 'confirm' | 'wait' | 'move' | 'success' | 'failure';

/** The sticks and triggers that the player has to move for each part, from left to right on the controller. */
export const movedControls: Readonly<Record<CalibrationPart, readonly MovedControl[]>> = {
  triggers: ['LT', 'RT'],
  sticks: ['LS', 'RS'],
  triggers_sticks: ['LT', 'LS', 'RS', 'RT'],
  motion: [],
};

/** What a request tells the controller to do with its calibration (`calType`). */
const [START, FINISH, CANCEL] = [0, 1, 2] as const;

// All times are in ms.
/** The sticks and triggers must be left untouched for so long, to come to rest. */
const CENTRING_TIME = 3000;
/** A controller that has just been put down still moves. Its motion sensor is measured after this time. */
const SETTLING_TIME = 1860;
/** How long it takes to measure the motion sensor of a controller that doesn't report the end. */
const MEASURING_TIME = 4200;
const MEASURING_TIMEOUT = 10_000;
/** A controller that reports no calibration within this time has not started one. */
const START_TIMEOUT = 3000;
/** How long the last tick stays visible before the next step. */
const LAST_TICK_TIME = 510;
const PROGRESS_INTERVAL = 50;

/**
 * The steps that lead a player through a calibration. However it ends, the controller is told so, unless it has ended
 * the calibration itself.
 */
export function calibrationFlow(
  send: (calType: CalibrateRequest['calType'], calPart?: CalibrationPart) => void,
  /** The controller reports when its motion sensor has been measured. Others only need a fixed time. */
  endsMotionItself = false,
) {
  const state = reactive({
    step: 'menu' as Step,
    part: 'sticks' as CalibrationPart,
    /** In per cent; undefined if the duration is unknown. */
    progress: undefined as number | undefined,
    /** The sticks and triggers that have been moved far enough. */
    doneControls: [] as MovedControl[],
  });
  /** The controller has been told to calibrate, and not to stop yet. */
  let isRunning = false;
  /** The controller has reported that it is calibrating. */
  let hasStarted = false;
  /** The timers of the current step. */
  let timers: ReturnType<typeof setTimeout>[] = [];

  const after = (delay: number, run: () => void): void => void timers.push(setTimeout(run, delay));

  function showProgress(duration: number): void {
    const startTime = performance.now();
    const update = (): void => {
      state.progress = Math.min(100, (100 * (performance.now() - startTime)) / duration);
      if (state.progress < 100) after(PROGRESS_INTERVAL, update);
    };
    update();
  }

  function goTo(step: Step): void {
    timers.forEach(clearTimeout);
    timers = [];
    if (isRunning) send(step === 'success' ? FINISH : CANCEL);
    isRunning = hasStarted = false;
    Object.assign(state, { step, progress: undefined, doneControls: [] });
  }

  function start(): void {
    isRunning = true;
    send(START, state.part);
  }

  const failUnlessStarted = (): void => void (hasStarted || goTo('failure'));

  function next(): void {
    goTo('wait');
    if (state.part !== 'motion') {
      showProgress(CENTRING_TIME);
      after(CENTRING_TIME, () => {
        goTo('move');
        start();
        after(START_TIMEOUT, failUnlessStarted);
      });
    } else if (endsMotionItself) {
      start();
      after(MEASURING_TIMEOUT, () => goTo('failure'));
    } else {
      showProgress(SETTLING_TIME + MEASURING_TIME);
      after(SETTLING_TIME, start);
      after(SETTLING_TIME + MEASURING_TIME, () => goTo(hasStarted ? 'success' : 'failure'));
    }
  }

  function handleMotionReport({ isCalMode, Sensor }: CalibrationProgress): void {
    if (!endsMotionItself || !hasStarted || isCalMode) return;
    isRunning = false;
    goTo(Sensor ? 'success' : 'failure');
  }

  function handleReport(report: CalibrationProgress): void {
    if (!isRunning) return;
    hasStarted ||= report.isCalMode;
    if (state.part === 'motion') return handleMotionReport(report);
    if (!report.isCalMode) return;
    const controls = movedControls[state.part];
    const wasDone = state.doneControls.length === controls.length;
    state.doneControls = controls.filter((control) => report[control]);
    const isDone = state.doneControls.length === controls.length;
    if (isDone && !wasDone) after(LAST_TICK_TIME, () => goTo('success'));
  }

  return {
    state: readonly(state),
    handleReport,
    next,
    choose(part: CalibrationPart): void {
      goTo('confirm');
      state.part = part;
    },
    /** Returns false if there is no previous step to go back to. */
    back(): boolean {
      if (state.step === 'menu' || state.step === 'wait') return false;
      goTo(state.step === 'move' ? 'confirm' : 'menu');
      return true;
    },
    retry: () => goTo('confirm'),
    /** Call when the window loses the focus: the player may now use the controller for a game. */
    interrupt(): void {
      if (state.step === 'wait' || state.step === 'move') goTo('confirm');
    },
    stop: () => goTo('menu'),
  };
}
