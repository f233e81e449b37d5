import { byte, converted, each, record, within } from '../../drivers/encoding/fields.ts';
import { motorLevel } from '../../drivers/encoding/motor-level.ts';
import { flag, littleEndianWord, lossy } from './fields.ts';

/** The strengths of the motors. Those in the triggers can't be set. */
export const basicInfo = converted(
  record(
    each(
      ['leftMotor', 'rightMotor', 'leftMode', 'rightMode', 'leftTrigger', 'rightTrigger'],
      lossy(motorLevel),
    ),
  ),
  ({ leftMotor, rightMotor }) => ({ motor: { leftMotor, rightMotor, ltMotor: 0, rtMotor: 0 } }),
  ({ motor: { leftMotor, rightMotor } }) => ({ leftMotor, rightMotor }),
);

/** The sleep time is in minutes. */
export const gamepadInfo = record({ sleepTime: littleEndianWord, smartStartStop: flag });

/** The report rate is in hertz. */
export const globalSetting = record({ reportRate: littleEndianWord });

/** 1 is true, and any other byte false. */
const isOne = lossy(
  converted<number, boolean>(
    byte,
    (stored) => stored === 1,
    (value) => Number(value),
  ),
);
/** The other bytes of this record belong to the section `Light`. */
export const dPad = within(4, record(each(['dpadDiagonalLockEnable', 'swapDPad2LS'], isOne)));
