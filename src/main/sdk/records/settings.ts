import { byte, converted, paddedTo, sameFieldFor, struct } from '../../drivers/encoding/fields.ts';
import { motorLevel } from '../../drivers/encoding/motor-level.ts';
import { flag, littleEndianWord, writeOnlyIfChanged } from './fields.ts';

/** The strengths of the motors in the grips, and 4 bytes that the program doesn't use. */
const motors = paddedTo(6, struct(sameFieldFor(['leftMotor', 'rightMotor'], writeOnlyIfChanged(motorLevel))));
/** The strengths of all motors. Those in the triggers can't be set, and always read as 0. */
export const basicInfo = converted(motors, {
  toValue: ({ leftMotor, rightMotor }) => ({ motor: { leftMotor, rightMotor, ltMotor: 0, rtMotor: 0 } }),
  toStored: ({ motor: { leftMotor, rightMotor } }) => ({ leftMotor, rightMotor }),
});

/** `sleepTime` is in minutes. `smartStartStop` means that the stand turns the controller on and off. */
export const gamepadInfo = struct({ sleepTime: littleEndianWord, smartStartStop: flag });

/** `reportRate` is the number of input reports per second. */
export const globalSetting = struct({ reportRate: littleEndianWord });

/** 1 is true. Any other byte is false, and stays as it is until true is written. */
const isOne = writeOnlyIfChanged(
  converted<number, boolean>(byte, { toValue: (stored) => stored === 1, toStored: (value) => Number(value) }),
);
/** The section `DPad`: the first two bytes of the D-pad's record. The other two belong to the section `Light`. */
export const dPad = paddedTo(4, struct(sameFieldFor(['dpadDiagonalLockEnable', 'swapDPad2LS'], isOne)));
