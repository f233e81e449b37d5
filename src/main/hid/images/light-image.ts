import type { LightProfile } from '#common/records/profile.ts';
import { bigEndianWord, byte, converted, each, record, type Field } from '../../drivers/encoding/fields.ts';
import { flag, sentWhole } from './fields.ts';
import { imageResolver, type ImageResolver } from './image-codec.ts';
import type { Protocol } from '../protocol/protocol.ts';

/** The settings of an animation that all families have. */
export const effectSettings = [
  'singleColorBrightness',
  'breathingBrightness',
  'phantomBrightness',
  'rainbowBrightness',
  'radarBrightness',
  'breathingSpeed',
  'phantomSpeed',
  'rainbowSpeed',
  'radarSpeed',
];

/** How the light images of a family differ from those of others. The names are in the order of the image. */
interface LightRules {
  /** The settings of an animation. */
  settings: readonly string[];
  /** The parts of the controller that have a colour of their own. */
  zones: readonly string[];
  /** Settings of the device, besides those that all families have. */
  device?: Record<string, Field<unknown>>;
}

/** In whole degrees. Fractions are cut off. */
const hue = converted<number, number>(bigEndianWord, {
  toValue: (stored) => stored,
  toStored: (value) => parseInt(String(value), 10),
});
const colour = sentWhole(record({ h: hue, s: byte, v: byte }));

/** Each slot has its own animation. */
export const ANIMATIONS = [1, 2, 3, 4, 5].map((number) => `Animation${number}`);

/**
 * Creates the converter between the light images of a family and the settings of the light pages: the animations, and
 * what applies to all of them.
 */
export const lightImages = (
  protocol: Protocol,
  { settings, zones, device }: LightRules,
): ImageResolver<LightProfile> => {
  const animation = record({ light: record(each(settings, byte)), color: record(each(zones, colour)) });
  return imageResolver(
    protocol.LightProfilePacketLength,
    record({
      Light: record({
        ...each(ANIMATIONS, animation),
        RaiseWakeUp: flag,
        StandbyTime: byte,
        ...device,
      }),
    }),
  );
};
