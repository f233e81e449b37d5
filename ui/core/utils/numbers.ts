import { clamp } from '#common/numbers.ts';

export { clamp };

export function getAlignedValue(value: number, step: number, max: number, min = 0): number {
  return clamp(Math.round(Math.trunc(value) / step) * step, min, max);
}

/** Replaces full-width digits, which Japanese and Chinese input methods can write, by plain ones. */
export const plainDigits = (text: string): string => text.normalize('NFKC').trim();
