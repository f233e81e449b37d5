import type { LightProfile } from '#common/records/profile.ts';
import { byte, converted, each, record, word, type Field } from '../../drivers/encoding/fields.ts';
import { flag, single } from './fields.ts';
import { imageResolver, type ImageResolver } from './image-codec.ts';
import type { Protocol } from '../protocol/protocol.ts';

/** Settings of an animation that every family has. */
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

/** What a family's light image has of its own, in the image's order. */
interface LightRules {
  settings: readonly string[];
  zones: readonly string[];
  /** Settings of the device, after those that every family has. */
  device?: Record<string, Field<unknown>>;
}

const hue = converted<number, number>(
  word,
  (stored) => stored,
  (value) => parseInt(String(value), 10),
);
const colour = single(record({ h: hue, s: byte, v: byte }));

/** One for each slot. */
export const ANIMATIONS = [1, 2, 3, 4, 5].map((number) => `Animation${number}`);

/** Animations, and what else the light pages set. */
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
