import { deepAssign } from '#common/plain-data.ts';
import type { CurvePoint, Profile } from '#common/records/profile.ts';
import type { ImageResolver } from './image-codec.ts';
import type { Protocol } from '../protocol/protocol.ts';
import type { ImageResets } from './resets.ts';

/** Where the defaults differ from what a reset sets. */
const settings = {
  BasicInfo: { extend: { reportRate: 2 } },
  Motion: { Aim: { advanceMap: { outputType: 1 } } },
};

/** The H5ProCE and the W4_8K start with sticks that react a little softer at both ends. */
export const softPoints = (): CurvePoint[] => [
  { x: 12, y: 7 },
  { x: 30, y: 26 },
  { x: 53, y: 50 },
  { x: 75, y: 74 },
  { x: 93, y: 93 },
];

/**
 * An empty image with every section reset. Name and jitter filter are left out, because a pasted profile
 * doesn't bring its own.
 */
export function defaultProfile(
  { EveryPacketLength }: Protocol,
  profiles: ImageResolver<Profile>,
  resets: ImageResets,
  stickPoints?: () => CurvePoint[],
): Profile {
  const profile = profiles.fromBytes(Array(EveryPacketLength).fill(0)) as Profile;
  for (const reset of Object.values(resets)) deepAssign(profile, reset(profile));
  deepAssign(profile, settings);
  for (const { curve, advanceMap } of Object.values(profile.Sticks)) {
    if (stickPoints) curve.points = stickPoints();
    const { antiJitter } = advanceMap;
    delete advanceMap.antiJitter;
    // No image of a stick holds these, but a copied profile can.
    advanceMap.reverseHorizontal_Yaw = false;
    if (antiJitter === undefined) advanceMap.stickSensitivity = 50;
  }
  delete (profile as Partial<Profile>).ProfileName;
  return profile;
}
