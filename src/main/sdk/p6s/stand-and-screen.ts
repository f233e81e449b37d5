import { hsvToRgb, rgbToHsv } from '#common/colours.ts';
import { byte, converted, each, record } from '../../drivers/encoding/fields.ts';
import { part } from '../build2/sections.ts';
import { colour, littleEndianWord, remembered, writeOnlyIfChanged } from '../records/fields.ts';
import { combinedPart, convertedPart } from '../stored-records.ts';
import * as records from './stored-records.ts';

/** A percentage that is stored as a level from 0 to 4. */
const percentLevel = writeOnlyIfChanged(
  converted<number, number>(byte, {
    toValue: (level) => Math.min(level, 4) * 25,
    toStored: (percent) => Math.round(Math.min(percent, 100) / 25),
  }),
);
/** Stored as RGB, shown with hue, saturation and brightness. */
const rgbColour = remembered(
  writeOnlyIfChanged(
    converted(record(each(['R', 'G', 'B'], byte)), {
      toValue: (stored) => {
        const { h, s, v } = rgbToHsv(stored);
        return { h: Math.round(h), s: Math.round(s), b: Math.round(v) };
      },
      toStored: ({ h, s, b }) => hsvToRgb({ h, s, v: b }),
    }),
  ),
);

const light = converted(
  record({ mode: byte, color: rgbColour, brightness: percentLevel, speed: percentLevel }),
  {
    toValue: ({ color, ...light }) => ({ light, color }),
    toStored: ({ light, color }) => ({ ...light, color }),
  },
);
export const standLight = part(light, records.standLight);

/** For settings whose record the controller didn't return. */
const unknown = { themeColor: null, brightness: null, sleepTime: null };

const milliseconds = converted(record({ low: littleEndianWord, high: littleEndianWord }), {
  toValue: ({ low, high }) => low + 0x10000 * high,
  toStored: (value) => ({ low: value & 0xffff, high: value >>> 16 }),
});

/** A controller can lack some of these settings. The language can't be set, so it always reads as 1. */
export const screen = convertedPart(
  combinedPart({
    themeColor: part(colour, records.screen.themeColor),
    brightness: part(byte, records.screen.brightness),
    sleepTime: part(milliseconds, records.screen.sleepTime),
  }),
  (stored) => ({ ...unknown, ...stored, language: 1, languageDefault: 1 }),
  (settings) => settings,
);
