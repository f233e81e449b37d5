import { reactive, readonly } from 'vue';
import type { CalibrateRequest, CalibrationPart, CalibrationProgress } from '#common/messages.ts';

/** LS is the left stick, and LT the left trigger. */
export type MovedControl = 'LT' | 'LS' | 'RS' | 'RT';

type Step = 'menu' | 'confirm' | 'wait' | 'move' | 'success' | 'failure';

/** What the player has to move to calibrate each part. */
export const movedControls: Readonly<Record<CalibrationPart, readonly MovedControl[]>> = {
  triggers: ['LT', 'RT'],
  sticks: ['LS', 'RS'],
  triggers_sticks: ['LT', 'LS', 'RS', 'RT'],
  motion: [],
};

/** What a request tells the controller to do: the values of `calType`. */
const START = 0;
const FINISH = 1;
const CANCEL = 2;

// All times are in ms.
/** How long the sticks and triggers need to come to rest before they are calibrated. */
const CENTRING_TIME = 3000;
/** How long a controller may still move after it was put down. */
const SETTLING_TIME = 1860;
/** How long the motion sensor is measured, for controllers that don't report the end. */
const MEASURING_TIME = 4200;
/** How long a controller may take to report that its motion sensor is measured, before the calibration fails. */
const MAX_MEASURING_TIME = 10_000;
/** How long a controller may take to confirm that it is calibrating, before the calibration fails. */
const START_TIMEOUT = 3000;
/** How long the last check mark is visible before the dialog shows the result. */
const LAST_CHECK_MARK_TIME = 510;
const PROGRESS_INTERVAL = 50;

/** The steps that lead a player through a calibration. `send` sends a request to the controller. */
export function calibrationFlow(
  send: (calType: CalibrateRequest['calType'], calPart?: CalibrationPart) => void,
  /** The controller reports when its motion sensor has been measured. For others, the flow waits a fixed time. */
  reportsMotionEnd = false,
) {
  const state = reactive({
    step: 'menu' as Step,
    part: 'sticks' as CalibrationPart,
    /** The progress of the current step, in per cent. Undefined if its duration is unknown. */
    progress: undefined as number | undefined,
    doneControls: [] as MovedControl[],
  });
  /** The controller was told to calibrate, and must be told to finish or cancel before the next step. */
  let isCalibrating = false;
  /** The controller has reported that it is calibrating. */
  let hasControllerConfirmed = false;
  let timers: ReturnType<typeof setTimeout>[] = [];

  /** Runs an action after a delay, unless the flow has gone to another step by then. */
  function runAfter(delay: number, action: () => void): void {
    timers.push(setTimeout(action, delay));
  }

  function showProgress(duration: number): void {
    const startTime = performance.now();
    const update = (): void => {
      const elapsedTime = performance.now() - startTime;
      state.progress = Math.min(100, (100 * elapsedTime) / duration);
      if (state.progress < 100) runAfter(PROGRESS_INTERVAL, update);
    };
    update();
  }

  /** Shows a step. Also ends a running calibration, and all timers of the previous step. */
  function goTo(step: Step): void {
    timers.forEach(clearTimeout);
    timers = [];
    if (isCalibrating) send(step === 'success' ? FINISH : CANCEL);
    isCalibrating = false;
    hasControllerConfirmed = false;
    Object.assign(state, { step, progress: undefined, doneControls: [] });
  }

  function startOnController(): void {
    isCalibrating = true;
    send(START, state.part);
  }

  /** Calibrates sticks or triggers. The player lets go of them, and then moves them while the controller measures. */
  function calibrateControls(): void {
    showProgress(CENTRING_TIME);
    runAfter(CENTRING_TIME, () => {
      goTo('move');
      startOnController();
      runAfter(START_TIMEOUT, () => {
        if (!hasControllerConfirmed) goTo('failure');
      });
    });
  }

  function calibrateMotionSensor(): void {
    if (reportsMotionEnd) {
      // `handleMotionReport` ends this step. Until then, there is no progress to show, as the duration is unknown.
      startOnController();
      runAfter(MAX_MEASURING_TIME, () => goTo('failure'));
      return;
    }
    // Other controllers don't report the end, so they are measured for a fixed time.
    const duration = SETTLING_TIME + MEASURING_TIME;
    showProgress(duration);
    runAfter(SETTLING_TIME, startOnController);
    runAfter(duration, () => goTo(hasControllerConfirmed ? 'success' : 'failure'));
  }

  function handleMotionReport({ isCalMode, Sensor: isSensorDone }: CalibrationProgress): void {
    const hasEnded = reportsMotionEnd && hasControllerConfirmed && !isCalMode;
    if (!hasEnded) return;
    // The controller has ended the calibration itself, so `goTo` must not send anything.
    isCalibrating = false;
    goTo(isSensorDone ? 'success' : 'failure');
  }

  /** Gives each calibrated control its check mark. After the last one, the calibration ends. */
  function updateCheckMarks(report: CalibrationProgress): void {
    const controls = movedControls[state.part];
    const wereAllDone = state.doneControls.length === controls.length;
    state.doneControls = controls.filter((control) => report[control]);
    const areAllDone = state.doneControls.length === controls.length;
    if (areAllDone && !wereAllDone) runAfter(LAST_CHECK_MARK_TIME, () => goTo('success'));
  }

  function handleReport(report: CalibrationProgress): void {
    if (!isCalibrating) return;
    hasControllerConfirmed ||= report.isCalMode;
    if (state.part === 'motion') handleMotionReport(report);
    else if (report.isCalMode) updateCheckMarks(report);
  }

  return {
    state: readonly(state),
    handleReport,
    /** Call when the player has confirmed that the controller is ready. */
    calibrate(): void {
      goTo('wait');
      if (state.part === 'motion') calibrateMotionSensor();
      else calibrateControls();
    },
    choose(part: CalibrationPart): void {
      goTo('confirm');
      state.part = part;
    },
    /** Returns false if the player can't go back from the current step. */
    back(): boolean {
      if (state.step === 'menu' || state.step === 'wait') return false;
      goTo(state.step === 'move' ? 'confirm' : 'menu');
      return true;
    },
    retry: () => goTo('confirm'),
    /** Call when the window loses the focus, as the player may use the controller for a game now. */
    interrupt(): void {
      if (state.step === 'wait' || state.step === 'move') goTo('confirm');
    },
    stop: () => goTo('menu'),
  };
}
