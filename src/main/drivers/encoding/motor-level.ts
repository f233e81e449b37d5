import { byte, converted } from './fields.ts';

/** Stored in per cent, shown in quarters. */
export const motorLevel = converted<number, number>(
  byte,
  (percent) => Math.min(Math.trunc(percent / 25), 4),
  (level) => Math.min(Math.trunc(level), 4) * 25,
);
