import { deepAssign } from '#common/plain-data.ts';
import type { AdvanceMap, CurvePoint, Profile } from '#common/records/profile.ts';
import type { ImageResolver } from './image-codec.ts';
import { imageLength, type Protocol } from '../protocol/protocol.ts';
import type { ImageResets } from './resets.ts';

/** Where the default profile differs from a profile after a reset. Output type 1 is the left stick. */
const defaultsUnlikeResets = {
  BasicInfo: { extend: { reportRate: 2 } },
  Motion: { Aim: { advanceMap: { outputType: 1 } } },
};

/** The default stick curve of some families, in per cent of the travel. */
export const almostStraightPoints = (): CurvePoint[] => [
  { x: 12, y: 7 },
  { x: 30, y: 26 },
  { x: 53, y: 50 },
  { x: 75, y: 74 },
  { x: 93, y: 93 },
];

/**
 * Converts a stick's output settings into those that copied profiles hold. They include settings that images only store
 * for the gyro.
 */
function toCopiedOutput({ antiJitter, ...output }: AdvanceMap): AdvanceMap {
  const hasJitterFilter = antiJitter !== undefined;
  // If a model has a jitter filter, copied profiles hold neither the filter's strength nor a sensitivity. Pasting then
  // keeps the strength that the slot has.
  return { ...output, reverseHorizontal_Yaw: false, ...(!hasJitterFilter && { stickSensitivity: 50 }) };
}

/**
 * Returns the profile with which copied ones are compared: a copied text only holds the settings that differ from it.
 * Most values are those after a reset. `createStickPoints` is for families whose stick curves are an exception.
 */
export function createDefaultProfile(
  protocol: Protocol,
  resolver: ImageResolver<Profile>,
  resets: ImageResets,
  createStickPoints?: () => CurvePoint[],
): Profile {
  const emptyImage: number[] = Array(imageLength(protocol, 1)).fill(0);
  const profile = resolver.fromBytes(emptyImage) as Profile;
  for (const reset of Object.values(resets)) deepAssign(profile, reset(profile));
  deepAssign(profile, defaultsUnlikeResets);
  for (const stick of Object.values(profile.Sticks)) {
    if (createStickPoints) stick.curve.points = createStickPoints();
    stick.advanceMap = toCopiedOutput(stick.advanceMap);
  }
  // Settings that this profile lacks are never copied.
  delete (profile as Partial<Profile>).ProfileName;
  return profile;
}
