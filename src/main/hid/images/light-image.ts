import type { LightProfile } from '#common/records/profile.ts';
import { byte, converted, each, record, word, type Field } from '../../drivers/encoding/fields.ts';
import { flag, single } from './fields.ts';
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

const hue = converted<number, number>(
  word,
  (stored) => stored,
  (value) => parseInt(String(value), 10),
);
const colour = single(record({ h: hue, s: byte, v: byte }));

/** Each slot has its own animation. */
export const ANIMATIONS = [1, 2, 3, 4, 5].map((number) => `Animation${number}`);

/** Converts the light images of a family: the animations, and the other settings of the light pages. */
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
