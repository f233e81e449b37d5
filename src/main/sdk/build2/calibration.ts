import type { CalibrateRequest } from '#common/messages.ts';
import { noteEnd } from '../../drivers/begun.ts';
import { calibrationParts, calibrationProgress } from '../../drivers/input/input-model.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { SUCCESS } from '../library/status.ts';
import type { Ability, Served } from '../native-model.ts';
import type { Library } from './places.ts';

const [START, FINISH, LEAVE] = [0, 1, 2];
const ACTIVE = 1;
/** In milliseconds. */
const PACE = 200;
const LEAST_TIME = 1500;
const AFTER_END = 120;
const IDLE_ANSWERS = 2;
const ALL_PARTS = calibrationParts.triggers_sticks | calibrationParts.motion;

/** Calibrates a controller, and tells the page how far it is: the library has to be asked for that. */
export function calibration({ deviceId, device, commands }: Served<Library>): Ability {
  const { library, handle } = device;
  /** One that was pulled out can still calibrate any of them. */
  let parts = ALL_PARTS;
  let told = '';
  let latest: CalibrateRequest | undefined;
  let timer: NodeJS.Timeout | undefined;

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
    const begin = performance.now();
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
        : idleAnswers >= IDLE_ANSWERS && performance.now() - begin > LEAST_TIME;
      if (!isOver) return;
      clearInterval(polling);
      if (hasBegun) noteEnd(deviceId, 'reqToCalibrate');
    };
    const polling = (timer = setInterval(() => void poll(), PACE));
    void poll();
  }

  function tell(calType: CalibrateRequest['calType']): Promise<boolean> {
    const told = parts;
    return commands.tell('calibration', async ({ tries }) => {
      // Only the answer can have got lost, and what is over can't be kept again.
      if (tries > 1 && calType !== START && (await ask()) === false) return true;
      return (await library.SetCustomCalibration(handle, calType, told)) >= SUCCESS;
    });
  }

  async function calibrate(request: CalibrateRequest): Promise<boolean> {
    const { calType, calPart = 'sticks', calPartBits } = request;
    if (![START, FINISH, LEAVE].includes(calType)) {
      log.warn('reqToCalibrate invalid calType', calType);
      return false;
    }
    latest = request;
    clearInterval(timer);
    if (calType === START) parts = calPartBits ?? calibrationParts[calPart];
    if (!(await tell(calType))) return false;
    if (latest !== request) return true;
    if (calType === START) follow(calPart === 'motion');
    else timer = setTimeout(() => void ask(), AFTER_END);
    return true;
  }

  return { requests: { reqToCalibrate: calibrate }, end: () => clearInterval(timer) };
}
