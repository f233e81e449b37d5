import type { Hsv } from '#common/colours.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { LightProfile, Profile } from '#common/records/profile.ts';
import { ANIMATIONS, effectSettings } from './light-image.ts';

const all = (names: readonly string[], value: unknown): PlainRecord =>
  Object.fromEntries(names.map((name) => [name, structuredClone(value)]));

const white: Hsv = { h: 0, s: 0, v: 100 };
const strip = ['lowerLeft', 'upperLeft', 'upperRight', 'lowerRight'];
const device = { RaiseWakeUp: true, StandbyTime: 10, DockLedMode: 0, DockLedBrightness: 100, ReportRate: 2 };

/** All slots shine alike. A family can have further settings, and lights beside the strip and the home button. */
export const defaultLights = (
  stripColour: Hsv = { h: 60, s: 0, v: 100 },
  settings: PlainRecord = {},
  ...lights: string[]
): LightProfile => ({
  Light: {
    ...all(ANIMATIONS, {
      light: { mode: 1, ...settings, ...all([...effectSettings, 'phantomHue', 'rainbowHue'], 100) },
      color: { ...all(strip, stripColour), ...all(['home', ...lights], white) },
    }),
    ...device,
  },
});

/** Gives the settings of a slot, or else of the lights. The caller can change them. */
interface DefaultProfiles {
  (isLight?: false): Profile;
  (isLight: true): LightProfile;
}

export const defaultProfiles = (profile: () => Profile, lights: () => LightProfile): DefaultProfiles =>
  ((isLight = false) => (isLight ? lights() : profile())) as DefaultProfiles;
