import { hsvToRgb, rgbToHsv } from '#common/colours.ts';
import { byte, converted, each, record } from '../../drivers/encoding/fields.ts';
import { part } from '../build2/sections.ts';
import { convertedPart, together } from '../places.ts';
import { colour, kept, lowWord, remembered } from '../records/fields.ts';
import * as places from './places.ts';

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

const light = converted(
  record({ mode: byte, color: shade, brightness: quarters, speed: quarters }),
  ({ color, ...light }) => ({ light, color }),
  ({ light, color }) => ({ ...light, color }),
);
export const standLight = part(light, places.standLight);

const untold = { themeColor: null, brightness: null, sleepTime: null };

const milliseconds = converted(
  record({ low: lowWord, high: lowWord }),
  ({ low, high }) => low + 0x10000 * high,
  (value) => ({ low: value & 0xffff, high: value >>> 16 }),
);

/** The library asks for each of them, and a controller can lack some. The language can't be set. */
export const screen = convertedPart(
  together({
    themeColor: part(colour, places.screen.themeColor),
    brightness: part(byte, places.screen.brightness),
    sleepTime: part(milliseconds, places.screen.sleepTime),
  }),
  (stored) => ({ ...untold, ...stored, language: 1, languageDefault: 1 }),
  (settings) => settings,
);
