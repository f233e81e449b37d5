import { byte, converted, each, record, within } from '../../drivers/encoding/fields.ts';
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

const isOne = kept(
  converted<number, boolean>(
    byte,
    (stored) => stored === 1,
    (value) => Number(value),
  ),
);
/** The rest of the record belongs to the lights. */
export const dPad = within(4, record(each(['dpadDiagonalLockEnable', 'swapDPad2LS'], isOne)));
