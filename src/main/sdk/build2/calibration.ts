import type { CalibrateRequest } from '#common/messages.ts';
import { noteActivityEnd } from '../../drivers/activities.ts';
import { calibrationParts, calibrationProgress } from '../../drivers/input/input-model.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { SUCCESS } from '../library/status.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import type { Library } from './stored-records.ts';

// The commands of a calibration, which are also the values of `calType` in a request:
const START = 0;
const FINISH = 1;
const CANCEL = 2;
/** The controller's status while a calibration is running. */
const ACTIVE = 1;
// These times are in milliseconds.
const POLL_INTERVAL = 200;
/** For this time, a calibration of sticks or triggers counts as running even if the controller seems idle. */
const SHORTEST_CALIBRATION = 1500;
/** How long after the end of a calibration the controller's state is read for the page. */
const END_DELAY = 120;
/** A calibration of sticks or triggers is over after so many answers in a row that the controller is idle. */
const IDLE_ANSWERS_AT_END = 2;
const ALL_PARTS = calibrationParts.triggers_sticks | calibrationParts.motion;

/** Calibrates sticks, triggers or the motion sensor, and reports the progress to the page. */
export function calibration({ deviceId, device, commands }: AbilityContext<Library>): Ability {
  const { library, handle } = device;
  /**
   * The parts that are being calibrated, as bits. At first all of them, as the controller may still run a calibration
   * from before it was disconnected.
   */
  let calibratedParts = ALL_PARTS;
  let lastReportedAnswer = '';
  let latestRequest: CalibrateRequest | undefined;
  /** An interval or a timeout of the latest request: `clearInterval` ends both. */
  let timer: NodeJS.Timeout | undefined;

  /**
   * Sends the progress to the page. Resolves to whether a calibration is running, or to undefined if the controller
   * doesn't answer.
   */
  async function reportProgress(): Promise<boolean | undefined> {
    const answer = await library.GetCustomCalibration(handle);
    if (!answer) return undefined;
    const isActive = answer.status === ACTIVE;
    const answerText = JSON.stringify(answer);
    if (answerText !== lastReportedAnswer) {
      lastReportedAnswer = answerText;
      const payload = calibrationProgress(isActive, answer.passedBits);
      const eventName = 'CalibrationStateChanged';
      deviceEventEmitter.emit('deviceEventForward', { deviceId, eventName, payload });
    }
    return isActive;
  }

  /** Shows the page the progress until the calibration is over. */
  function pollUntilOver({ isMotion }: { isMotion: boolean }): void {
    const begin = performance.now();
    let wasActive = false;
    let idleAnswersInARow = 0;
    let isAwaitingAnswer = false;

    const isOver = (): boolean => {
      // The motion sensor can be idle before its calibration, but not during it.
      if (isMotion) return wasActive && idleAnswersInARow > 0;
      // Sticks and triggers can also seem idle during their calibration.
      const isLongEnough = performance.now() - begin > SHORTEST_CALIBRATION;
      return isLongEnough && idleAnswersInARow >= IDLE_ANSWERS_AT_END;
    };
    const poll = async (): Promise<void> => {
      // Further calls to a silent controller would block the library for all other controllers.
      if (isAwaitingAnswer) return;
      isAwaitingAnswer = true;
      const isActive = await reportProgress();
      isAwaitingAnswer = false;
      if (isActive === undefined) return;
      wasActive ||= isActive;
      idleAnswersInARow = isActive ? 0 : idleAnswersInARow + 1;
      if (!isOver()) return;
      clearInterval(ownTimer);
      if (wasActive) noteActivityEnd(deviceId, 'reqToCalibrate');
    };
    // A newer request replaces `timer`, so `poll` needs a variable of its own.
    const ownTimer = setInterval(() => void poll(), POLL_INTERVAL);
    timer = ownTimer;
    void poll();
  }

  /** Sends a command. Resolves to true once the controller has accepted it, or to false if a newer one replaces it. */
  function sendCommand(calType: CalibrateRequest['calType'], parts: number): Promise<boolean> {
    const endsCalibration = calType !== START;
    return commands.send('calibration', async ({ tries }) => {
      if (endsCalibration && tries > 1) {
        // If the controller is idle, an earlier try has succeeded, and only the answer got lost.
        const isActive = await reportProgress();
        if (isActive === false) return true;
      }
      const status = await library.SetCustomCalibration(handle, calType, parts);
      return status >= SUCCESS;
    });
  }

  /** Starts or ends a calibration. Resolves to false if the request is invalid, or if a newer one replaces it. */
  async function calibrate(request: CalibrateRequest): Promise<boolean> {
    const { calType, calPart = 'sticks', calPartBits } = request;
    if (![START, FINISH, CANCEL].includes(calType)) {
      log.warn('reqToCalibrate invalid calType', calType);
      return false;
    }
    const isStart = calType === START;
    latestRequest = request;
    clearInterval(timer);
    // The requests that end a calibration don't name its parts, so those of the start are kept.
    if (isStart) calibratedParts = calPartBits ?? calibrationParts[calPart];
    const isAccepted = await sendCommand(calType, calibratedParts);
    // If the page has sent a newer request meanwhile, only that one reports the progress.
    const isLatest = latestRequest === request;
    if (!isAccepted || !isLatest) return isAccepted;

    if (isStart) pollUntilOver({ isMotion: calPart === 'motion' });
    // The controller takes a moment to end a calibration.
    else timer = setTimeout(() => void reportProgress(), END_DELAY);
    return true;
  }

  return { requests: { reqToCalibrate: calibrate }, end: () => clearInterval(timer) };
}
