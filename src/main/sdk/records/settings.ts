import { byte, converted, each, paddedTo, record } from '../../drivers/encoding/fields.ts';
import { motorLevel } from '../../drivers/encoding/motor-level.ts';
import { flag, littleEndianWord, writeOnlyIfChanged } from './fields.ts';

const MOTOR_BYTES = [
  'leftMotor',
  'rightMotor',
  'leftMode',
  'rightMode',
  'leftTrigger',
  'rightTrigger',
] as const;
/** The strengths of the motors. Those in the triggers can't be set. */
export const basicInfo = converted(record(each(MOTOR_BYTES, writeOnlyIfChanged(motorLevel))), {
  toValue: ({ leftMotor, rightMotor }) => ({ motor: { leftMotor, rightMotor, ltMotor: 0, rtMotor: 0 } }),
  toStored: ({ motor: { leftMotor, rightMotor } }) => ({ leftMotor, rightMotor }),
});

/** The sleep time is in minutes. */
export const gamepadInfo = record({ sleepTime: littleEndianWord, smartStartStop: flag });

/** The report rate is in hertz. */
export const globalSetting = record({ reportRate: littleEndianWord });

/** 1 is true, and any other byte false. */
const isOne = writeOnlyIfChanged(
  converted<number, boolean>(byte, { toValue: (stored) => stored === 1, toStored: (value) => Number(value) }),
);
/** The other bytes of this record belong to the section `Light`. */
export const dPad = paddedTo(4, record(each(['dpadDiagonalLockEnable', 'swapDPad2LS'], isOne)));
