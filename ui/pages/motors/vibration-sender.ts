/** How strongly each motor vibrates, from 0 to 255. */
export interface Strengths {
  left: number;
  right: number;
}

export const NO_VIBRATION: Strengths = { left: 0, right: 0 };

/**
 * Returns a function that sets the strengths. Motors soon stop by themselves, so `send` is called again after every
 * `interval` (in ms). A vibration starts and stops at once, and other changes wait for the next interval.
 */
export function vibrationSender(interval: number, send: (strengths: Strengths) => void) {
  let currentStrengths = NO_VIBRATION;
  /** Undefined while the motors are still. */
  let resendTimer: ReturnType<typeof setTimeout> | undefined;
  const areMotorsOn = (): boolean => currentStrengths.left > 0 || currentStrengths.right > 0;

  function sendRepeatedly(): void {
    clearTimeout(resendTimer);
    resendTimer = areMotorsOn() ? setTimeout(sendRepeatedly, interval) : undefined;
    send(currentStrengths);
  }

  return (strengths: Strengths): void => {
    const wereMotorsOn = resendTimer !== undefined;
    currentStrengths = strengths;
    const startsOrStops = areMotorsOn() !== wereMotorsOn;
    if (startsOrStops) sendRepeatedly();
  };
}
