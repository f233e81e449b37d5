/** The bounds may come in either order. */
export function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, Math.min(min, max)), Math.max(min, max));
}

/** The nearest multiple of the step. */
export function getAlignedValue(value: number, step: number, max: number, min = 0): number {
  return clamp(Math.round(Math.trunc(value) / step) * step, min, max);
}
