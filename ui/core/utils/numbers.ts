import { clamp } from '#common/numbers.ts';

export { clamp };

/** The nearest multiple of the step. */
export function getAlignedValue(value: number, step: number, max: number, min = 0): number {
  return clamp(Math.round(Math.trunc(value) / step) * step, min, max);
}

/** Japanese and Chinese input methods can write wide ones. */
export const plainDigits = (text: string): string => text.normalize('NFKC').trim();
