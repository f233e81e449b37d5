import { deepAssign } from '#common/plain-data.ts';
import type { CurvePoint, Profile } from '#common/records/profile.ts';
import type { ImageResolver } from './image-codec.ts';
import type { Protocol } from '../protocol/protocol.ts';
import type { ImageResets } from './resets.ts';

/** The defaults that differ from what a reset sets. */
const ownDefaults = {
  BasicInfo: { extend: { reportRate: 2 } },
  Motion: { Aim: { advanceMap: { outputType: 1 } } },
};

/** The default stick curve of the H5ProCE and the W4_8K, which is a little softer at both ends. */
export const softPoints = (): CurvePoint[] => [
  { x: 12, y: 7 },
  { x: 30, y: 26 },
  { x: 53, y: 50 },
  { x: 75, y: 74 },
  { x: 93, y: 93 },
];

/**
 * Creates the default profile of a family: that of an empty image after a reset of all sections. It has no name and no
 * jitter filter, as these are not copied with a profile. `stickPoints` replaces the straight curve of the sticks.
 */
export function defaultProfile(
  { EveryPacketLength }: Protocol,
  profiles: ImageResolver<Profile>,
  resets: ImageResets,
  stickPoints?: () => CurvePoint[],
): Profile {
  const emptyImage: number[] = Array(EveryPacketLength).fill(0);
  const profile = profiles.fromBytes(emptyImage) as Profile;
  for (const reset of Object.values(resets)) deepAssign(profile, reset(profile));
  deepAssign(profile, ownDefaults);
  for (const { curve, advanceMap } of Object.values(profile.Sticks)) {
    if (stickPoints) curve.points = stickPoints();
    const hasJitterFilter = advanceMap.antiJitter !== undefined;
    delete advanceMap.antiJitter;
    // Copied profiles have these members, although no image stores them for a stick.
    advanceMap.reverseHorizontal_Yaw = false;
    if (!hasJitterFilter) advanceMap.stickSensitivity = 50;
  }
  delete (profile as Partial<Profile>).ProfileName;
  return profile;
}
