import { hsvToRgb, rgbToHsv } from '#common/colours.ts';
import { byte, converted, each, list, record } from '../../drivers/encoding/fields.ts';
import { motorLevel } from '../../drivers/encoding/motor-level.ts';
import { colour, isOn, kept, lowWord, remembered } from './fields.ts';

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

/** Stored in five steps, shown in per cent. */
const quarters = kept(
  converted<number, number>(
    byte,
    (level) => Math.min(level, 4) * 25,
    (percent) => Math.round(Math.min(percent, 100) / 25),
  ),
);
const shade = remembered(
  kept(
    converted(
      record(each(['R', 'G', 'B'], byte)),
      (stored) => {
        const { h, s, v } = rgbToHsv(stored);
        return { h: Math.round(h), s: Math.round(s), b: Math.round(v) };
      },
      ({ h, s, b }) => hsvToRgb({ h, s, v: b }),
    ),
  ),
);

export const standLight = converted(
  record({ mode: byte, color: shade, brightness: quarters, speed: quarters }),
  ({ color, ...light }) => ({ light, color }),
  ({ light, color }) => ({ ...light, color }),
);

const milliseconds = converted(
  record({ low: lowWord, high: lowWord }),
  ({ low, high }) => low + 0x10000 * high,
  (value) => ({ low: value & 0xffff, high: value >>> 16 }),
);

/** The library asks for each of them. The language can't be set. */
export const screen = converted(
  record({ themeColor: colour, brightness: byte, sleepTime: milliseconds }),
  (stored) => ({ ...stored, language: 1, languageDefault: 1 }),
  (settings) => settings,
);
