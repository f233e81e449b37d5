/** Of the two motors, 0 to 255. */
export interface Strengths {
  left: number;
  right: number;
}

export const REST: Strengths = { left: 0, right: 0 };

/**
 * Tells the motors how strong to be. They stop by themselves, so they are told again and again until they rest. They
 * begin and stop at once; what changes in between goes with the next pulse.
 */
export function followStrengths(pace: number, tell: (strengths: Strengths) => void) {
  let wished = REST;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const isWanted = (): boolean => wished.left + wished.right > 0;

  function pulse(): void {
    clearTimeout(timer);
    timer = isWanted() ? setTimeout(pulse, pace) : undefined;
    tell(wished);
  }

  return (strengths: Strengths): void => {
    wished = strengths;
    if (isWanted() !== (timer !== undefined)) pulse();
  };
}
