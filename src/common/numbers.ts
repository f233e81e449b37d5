/** Limits a value to the range between two bounds, which may be in either order. */
export const clamp = (value: number, min: number, max: number): number =>
  Math.min(Math.max(value, Math.min(min, max)), Math.max(min, max));
