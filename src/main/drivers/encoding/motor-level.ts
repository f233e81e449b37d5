import { byte, converted } from './fields.ts';

/** A motor's strength is stored in per cent, and shown as a level from 0 to 4: 50 % is level 2. */
export const motorLevel = converted<number, number>(byte, {
  toValue: (percent) => Math.min(Math.trunc(percent / 25), 4),
  toStored: (level) => Math.min(Math.trunc(level), 4) * 25,
});
