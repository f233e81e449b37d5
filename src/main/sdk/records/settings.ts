import { byte, converted, each, list, record } from '../../drivers/encoding/fields.ts';
import { motorLevel } from '../../drivers/encoding/motor-level.ts';
import { isOn, kept, lowWord } from './fields.ts';

/** The triggers' motors can't be set. */
export const basicInfo = converted(
  record(
    each(
      ['leftMotor', 'rightMotor', 'leftMode', 'rightMode', 'leftTrigger', 'rightTrigger'],
      kept(motorLevel),
    ),
  ),
  ({ leftMotor, rightMotor }) => ({ motor: { leftMotor, rightMotor, ltMotor: 0, rtMotor: 0 } }),
  ({ motor: { leftMotor, rightMotor } }) => ({ leftMotor, rightMotor }),
);

/** In minutes. */
export const gamepadInfo = record({ sleepTime: lowWord, smartStartStop: isOn });

/** In Hz. */
export const globalSetting = record({ reportRate: lowWord });

/** The controller wants the rest of the record empty. */
export const dPad = kept(
  converted<number[], { dpadDiagonalLockEnable: boolean; swapDPad2LS: boolean }>(
    list(byte, 4),
    ([type, mode]) => ({ dpadDiagonalLockEnable: type === 1, swapDPad2LS: mode === 1 }),
    ({ dpadDiagonalLockEnable, swapDPad2LS }) => [Number(dpadDiagonalLockEnable), Number(swapDPad2LS), 0, 0],
  ),
);
