import type { LightProfile } from '#common/records/profile.ts';
import {
  bigEndianWord,
  byte,
  converted,
  sameFieldFor,
  struct,
  type Field,
} from '../../drivers/encoding/fields.ts';
import { flag, sentWhole } from './fields.ts';
import { createImageResolver, type ImageResolver } from './image-codec.ts';
import { imageLength, type Protocol } from '../protocol/protocol.ts';

/** The settings of the light effects. Every animation has all of them. */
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

/** How the light images of a family differ from others. All names are in the order in which they are stored. */
interface LightRules {
  /** The settings of an animation, apart from its colours. */
  animationSettings: readonly string[];
  /** The light zones. Each has a colour in every animation. */
  zones: readonly string[];
  /** Settings of the whole controller that not all families have. */
  controllerSettings?: Record<string, Field<unknown>>;
}

/** The hue of a colour, in whole degrees. Fractions are cut off. */
const hue = converted<number, number>(bigEndianWord, {
  toValue: (stored) => stored,
  toStored: (value) => parseInt(String(value), 10),
});
const colour = sentWhole(struct({ h: hue, s: byte, v: byte }));

/**
 * The names of the animations in a light image. Slots 1 to 4 use the one with their number, and the Shift layer the
 * fifth.
 */
export const animationNames = [1, 2, 3, 4, 5].map((number) => `Animation${number}`);

/** Creates the resolver for light images, which hold an animation for each slot and some general settings. */
export function createLightResolver(
  protocol: Protocol,
  { animationSettings, zones, controllerSettings }: LightRules,
): ImageResolver<LightProfile> {
  // The fields of each struct are in the order in which they are stored.
  const animation = struct({
    light: struct(sameFieldFor(animationSettings, byte)),
    color: struct(sameFieldFor(zones, colour)),
  });
  const lights = struct({
    ...sameFieldFor(animationNames, animation),
    RaiseWakeUp: flag,
    StandbyTime: byte,
    ...controllerSettings,
  });
  return createImageResolver(imageLength(protocol, 'Light'), struct({ Light: lights }));
}
