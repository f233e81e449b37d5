import type { Hsv } from '#common/colours.ts';
import type { PlainObject } from '#common/plain-data.ts';
import type { LightProfile, Profile } from '#common/records/profile.ts';
import { animationNames, effectSettings } from './light-image.ts';

/** `sameValueFor(['a', 'b'], 1)` is { a: 1, b: 1 }. */
const sameValueFor = (names: readonly string[], value: unknown): PlainObject =>
  Object.fromEntries(names.map((name) => [name, structuredClone(value)]));

const white: Hsv = { h: 0, s: 0, v: 100 };
/** White, as the saturation `s` is 0. If the player raises the saturation, the colour becomes yellow. */
const whiteWithYellowHue: Hsv = { h: 60, s: 0, v: 100 };
const stripZones = ['lowerLeft', 'upperLeft', 'upperRight', 'lowerRight'];
/** Of the light effects, only `phantom` and `rainbow` have a hue. */
const hueNames = ['phantomHue', 'rainbowHue'];
/** The number of the light effect `singleColor`. */
const SINGLE_COLOUR_EFFECT = 1;
/** Settings of the whole controller, which are stored in the image of its lights. */
const controllerDefaults = {
  RaiseWakeUp: true,
  /** In minutes. */
  StandbyTime: 10,
  DockLedMode: 0,
  DockLedBrightness: 100,
  ReportRate: 2,
};

interface DefaultLightOptions {
  /** The colour of the light zones in `stripZones`. All other zones are white. */
  stripColour?: Hsv;
  /** Light settings that only this family has. */
  furtherSettings?: PlainObject;
  furtherZones?: readonly string[];
}

/** Returns the default lights of a controller. The animations of all slots are the same. */
export function createDefaultLights({
  stripColour = whiteWithYellowHue,
  furtherSettings = {},
  furtherZones = [],
}: DefaultLightOptions = {}): LightProfile {
  const light = {
    mode: SINGLE_COLOUR_EFFECT,
    ...furtherSettings,
    // The brightness, the speed and the hue of every light effect.
    ...sameValueFor([...effectSettings, ...hueNames], 100),
  };
  const color = {
    ...sameValueFor(stripZones, stripColour),
    ...sameValueFor(['home', ...furtherZones], white),
  };
  const animations = sameValueFor(animationNames, { light, color });
  return { Light: { ...animations, ...controllerDefaults } };
}

/** Returns a new copy of the default profile, or of the default lights if `isLight` is true. */
interface DefaultProfileGetter {
  (isLight?: false): Profile;
  (isLight: true): LightProfile;
}

export const defaultProfileGetter = (
  createProfile: () => Profile,
  createLights: () => LightProfile,
): DefaultProfileGetter =>
  ((isLight = false) => (isLight ? createLights() : createProfile())) as DefaultProfileGetter;
