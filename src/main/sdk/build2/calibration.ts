import type { CalibrateRequest } from '#common/messages.ts';
import { calibrationParts, calibrationProgress } from '../../drivers/input/input-model.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import type { Ability, Served } from '../native-model.ts';
import type { Library } from './places.ts';

const [START, FINISH, LEAVE] = [0, 1, 2];
const ACTIVE = 1;
/** In milliseconds. */
const PACE = 200;
const LEAST_TIME = 1500;
const AFTER_END = 120;
const IDLE_ANSWERS = 2;

/** Calibrates a controller, and tells the page how far it is: the library has to be asked for that. */
export function calibration({ deviceId, device: { library, handle } }: Served<Library>): Ability {
  let parts = 0;
  let told = '';
  let timer: NodeJS.Timeout | undefined;
  let isRunning = false;

  /** Undefined when the controller doesn't say. */
  async function ask(): Promise<boolean | undefined> {
    const answer = await library.GetCustomCalibration(handle);
    if (!answer) return undefined;
    const isActive = answer.status === ACTIVE;
    const news = JSON.stringify(answer);
    if (news !== told)
      deviceEventEmitter.emit('deviceEventForward', {
        deviceId,
        eventName: 'CalibrationStateChanged',
        payload: calibrationProgress(isActive, answer.passedBits),
      });
    told = news;
    return isActive;
  }

  /** The motion sensor takes its time to begin; for all else, a calibration that is not going on is over. */
  function follow(isMotion: boolean): void {
    const begin = Date.now();
    let idleAnswers = 0;
    let hasBegun = false;
    let isAsked = false;
    const poll = async (): Promise<void> => {
      // Questions to a silent controller would keep the library from everything else.
      if (isAsked) return;
      isAsked = true;
      const isActive = await ask();
      isAsked = false;
      if (isActive === undefined) return;
      hasBegun ||= isActive;
      idleAnswers = isActive ? 0 : idleAnswers + 1;
      const isOver = isMotion
        ? hasBegun && !isActive
        : idleAnswers >= IDLE_ANSWERS && Date.now() - begin > LEAST_TIME;
      if (!isOver) return;
      clearInterval(polling);
      if (timer === polling) isRunning = false;
    };
    const polling = (timer = setInterval(() => void poll(), PACE));
    void poll();
  }

  async function calibrate({ calType, calPart = 'sticks', calPartBits }: CalibrateRequest): Promise<void> {
    if (![START, FINISH, LEAVE].includes(calType)) return log.warn('reqToCalibrate invalid calType', calType);
    clearInterval(timer);
    isRunning = calType === START;
    if (isRunning) parts = calPartBits ?? calibrationParts[calPart];
    await library.SetCustomCalibration(handle, calType, parts);
    if (calType === START) follow(calPart === 'motion');
    else timer = setTimeout(() => void ask(), AFTER_END);
  }

  /** Nobody could end it any more. */
  function end(): void {
    clearInterval(timer);
    if (isRunning) void library.SetCustomCalibration(handle, LEAVE, parts);
  }

  return { requests: { reqToCalibrate: calibrate }, end };
}
