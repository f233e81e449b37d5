import { hsvToRgb, rgbToHsv } from '#common/colours.ts';
import { byte, converted, sameFieldFor, struct } from '../../drivers/encoding/fields.ts';
import { part } from '../build2/sections.ts';
import { colour, littleEndianWord, remembered, writeOnlyIfChanged } from '../records/fields.ts';
import { combinedPart, convertedPart } from '../stored-records.ts';
import * as records from './stored-records.ts';

/** A percentage that is stored as a level from 0 to 4: 50 % is level 2. */
const percentLevel = writeOnlyIfChanged(
  converted<number, number>(byte, {
    toValue: (level) => Math.min(level, 4) * 25,
    toStored: (percent) => Math.round(Math.min(percent, 100) / 25),
  }),
);
/** A colour is stored as red, green and blue, but has a hue, saturation and brightness in the profile. */
const convertedColour = converted(struct(sameFieldFor(['R', 'G', 'B'], byte)), {
  toValue(stored) {
    const { h, s, v } = rgbToHsv(stored);
    return { h: Math.round(h), s: Math.round(s), b: Math.round(v) };
  },
  toStored: ({ h, s, b }) => hsvToRgb({ h, s, v: b }),
});
const rgbColour = remembered(writeOnlyIfChanged(convertedColour));

const light = converted(
  struct({ mode: byte, color: rgbColour, brightness: percentLevel, speed: percentLevel }),
  {
    toValue: ({ color, ...light }) => ({ light, color }),
    toStored: ({ light, color }) => ({ ...light, color }),
  },
);
export const standLight = part(light, records.standLight);

/** Null stands for a setting whose record the controller didn't return. */
const missingSettings = { themeColor: null, brightness: null, sleepTime: null };

/** A time is stored in four bytes, the low ones first. */
const milliseconds = converted(struct({ low: littleEndianWord, high: littleEndianWord }), {
  toValue: ({ low, high }) => low + 0x10000 * high,
  toStored: (value) => ({ low: value & 0xffff, high: value >>> 16 }),
});

/** The settings of the screen. The language can't be set, and always reads as 1. */
export const screen = convertedPart(
  combinedPart({
    themeColor: part(colour, records.screen.themeColor),
    brightness: part(byte, records.screen.brightness),
    sleepTime: part(milliseconds, records.screen.sleepTime),
  }),
  {
    toValue: (stored) => ({ ...missingSettings, ...stored, language: 1, languageDefault: 1 }),
    toStored: (settings) => settings,
  },
);
