/** How strongly each of the two motors vibrates, from 0 to 255. */
export interface Strengths {
  left: number;
  right: number;
}

export const NO_VIBRATION: Strengths = { left: 0, right: 0 };

/**
 * Returns a function that sets the strengths. As motors stop by themselves soon after each command, the strengths are
 * sent again at every interval until they are 0. Starting and stopping are sent at once, other changes with the next
 * interval.
 */
export function vibrationSender(interval: number, send: (strengths: Strengths) => void) {
  let currentStrengths = NO_VIBRATION;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const isVibrating = (): boolean => currentStrengths.left + currentStrengths.right > 0;

  function sendRepeatedly(): void {
    clearTimeout(timer);
    timer = isVibrating() ? setTimeout(sendRepeatedly, interval) : undefined;
    send(currentStrengths);
  }

  return (strengths: Strengths): void => {
    currentStrengths = strengths;
    const isSending = timer !== undefined;
    if (isVibrating() !== isSending) sendRepeatedly();
  };
}
