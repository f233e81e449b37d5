import type { Hsv } from '#common/colours.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { LightProfile, Profile } from '#common/records/profile.ts';
import { ANIMATIONS, effectSettings } from './light-image.ts';

/** A record with a copy of the value under each name: `sameFor(['a', 'b'], 1)` is { a: 1, b: 1 }. */
const sameFor = (names: readonly string[], value: unknown): PlainRecord =>
  Object.fromEntries(names.map((name) => [name, structuredClone(value)]));

const white: Hsv = { h: 0, s: 0, v: 100 };
const stripZones = ['lowerLeft', 'upperLeft', 'upperRight', 'lowerRight'];
const deviceSettings = {
  RaiseWakeUp: true,
  StandbyTime: 10,
  DockLedMode: 0,
  DockLedBrightness: 100,
  ReportRate: 2,
};

/**
 * The default lights, which are the same in all slots. `settings` are added to each animation. `otherZones` are the
 * parts with a light besides the strip and the home button.
 */
export function defaultLights(
  stripColour: Hsv = { h: 60, s: 0, v: 100 },
  settings: PlainRecord = {},
  ...otherZones: string[]
): LightProfile {
  const animation = {
    light: { mode: 1, ...settings, ...sameFor([...effectSettings, 'phantomHue', 'rainbowHue'], 100) },
    color: { ...sameFor(stripZones, stripColour), ...sameFor(['home', ...otherZones], white) },
  };
  return { Light: { ...sameFor(ANIMATIONS, animation), ...deviceSettings } };
}

/** Creates the default profile of a slot, or the default lights. Each call returns a new copy. */
interface DefaultProfiles {
  (isLight?: false): Profile;
  (isLight: true): LightProfile;
}

export const defaultProfiles = (
  createProfile: () => Profile,
  createLights: () => LightProfile,
): DefaultProfiles => ((isLight = false) => (isLight ? createLights() : createProfile())) as DefaultProfiles;
