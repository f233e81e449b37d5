import type { CalibrateRequest } from '#common/messages.ts';
import { noteActivityEnd } from '../../drivers/activities.ts';
import { calibrationParts, calibrationProgress } from '../../drivers/input/input-model.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { SUCCESS } from '../library/status.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import type { Library } from './stored-records.ts';

/** The commands: start, save the result, and cancel. */
const [START, FINISH, LEAVE] = [0, 1, 2];
/** The controller's status during a calibration. */
const ACTIVE = 1;
// In milliseconds:
const POLL_INTERVAL = 200;
const SHORTEST_CALIBRATION = 1500;
/** After a calibration was ended, its state is read once more, so much later. */
const END_DELAY = 120;
/** After so many idle answers in a row, a calibration is over. */
const IDLE_ANSWERS = 2;
const ALL_PARTS = calibrationParts.triggers_sticks | calibrationParts.motion;

/** Calibrates a controller, and reports the progress to the page. The library has to be polled for that. */
export function calibration({ deviceId, device, commands }: AbilityContext<Library>): Ability {
  const { library, handle } = device;
  /** At first all parts: the controller can still calibrate any of them since before it was disconnected. */
  let parts = ALL_PARTS;
  let lastReported = '';
  let latestRequest: CalibrateRequest | undefined;
  let timer: NodeJS.Timeout | undefined;

  /** Reports news to the page. Resolves to undefined if the controller doesn't answer. */
  async function readIsActive(): Promise<boolean | undefined> {
    const answer = await library.GetCustomCalibration(handle);
    if (!answer) return undefined;
    const isActive = answer.status === ACTIVE;
    const toReport = JSON.stringify(answer);
    if (toReport !== lastReported)
      deviceEventEmitter.emit('deviceEventForward', {
        deviceId,
        eventName: 'CalibrationStateChanged',
        payload: calibrationProgress(isActive, answer.passedBits),
      });
    lastReported = toReport;
    return isActive;
  }

  /**
   * Polls the controller until its calibration is over. The motion sensor starts late, so idle answers only count
   * after an active one. All other parts start at once, so they are over as soon as the controller stays idle.
   */
  function pollUntilOver(isMotion: boolean): void {
    const begin = performance.now();
    let idleAnswers = 0;
    let hasBegun = false;
    let isWaiting = false;
    const poll = async (): Promise<void> => {
      // Further calls to a silent controller would block the library for all others.
      if (isWaiting) return;
      isWaiting = true;
      const isActive = await readIsActive();
      isWaiting = false;
      if (isActive === undefined) return;
      hasBegun ||= isActive;
      idleAnswers = isActive ? 0 : idleAnswers + 1;
      const isOver = isMotion
        ? hasBegun && !isActive
        : idleAnswers >= IDLE_ANSWERS && performance.now() - begin > SHORTEST_CALIBRATION;
      if (!isOver) return;
      clearInterval(polling);
      if (hasBegun) noteActivityEnd(deviceId, 'reqToCalibrate');
    };
    const polling = (timer = setInterval(() => void poll(), POLL_INTERVAL));
    void poll();
  }

  function sendCommand(calType: CalibrateRequest['calType']): Promise<boolean> {
    const commandParts = parts;
    return commands.send('calibration', async ({ tries }) => {
      // If the controller is idle, an earlier attempt has worked, and only its answer got lost. A result can't be
      // saved twice.
      if (tries > 1 && calType !== START && (await readIsActive()) === false) return true;
      return (await library.SetCustomCalibration(handle, calType, commandParts)) >= SUCCESS;
    });
  }

  async function calibrate(request: CalibrateRequest): Promise<boolean> {
    const { calType, calPart = 'sticks', calPartBits } = request;
    if (![START, FINISH, LEAVE].includes(calType)) {
      log.warn('reqToCalibrate invalid calType', calType);
      return false;
    }
    latestRequest = request;
    clearInterval(timer);
    if (calType === START) parts = calPartBits ?? calibrationParts[calPart];
    if (!(await sendCommand(calType))) return false;
    if (latestRequest !== request) return true;
    if (calType === START) pollUntilOver(calPart === 'motion');
    else timer = setTimeout(() => void readIsActive(), END_DELAY);
    return true;
  }

  return { requests: { reqToCalibrate: calibrate }, end: () => clearInterval(timer) };
}
