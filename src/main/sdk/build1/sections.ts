import type { Side } from '#common/records/profile.ts';
import { keyProfiles } from '../key-profiles.ts';
import { place, sharedPlaces, together } from '../places.ts';
import { keyCodes } from '../records/key-codes.ts';
import { gradedTurbo, keyMapping, type KeyRules } from '../records/keys.ts';
import { manyLights } from '../records/lights.ts';
import { singleMotion } from '../records/motion.ts';
import { basicInfo } from '../records/settings.ts';
import { mappedStick } from '../records/sticks.ts';
import { wheelKeys, type WheelKeys } from '../records/wheel.ts';
import { dPad } from './d-pad.ts';
import type { Library } from './functions.ts';

const codes = keyCodes.build1;
const sticks = { Left: 0, Right: 1 };
/** The lights of the ABXY keys in both layouts, of the home button and of the panel. */
const LIGHTS = [5, 6, 0, 4];

const wheelPlaces = (wheel: WheelKeys) =>
  Object.values(wheel)
    .flat()
    .map((name: string) => sharedPlaces.key(codes.code(name)!));

const stickMapping = (value: number) =>
  place<Library>(
    12,
    (library, handle) => library.GetStickMapping(handle, value),
    (library, handle, bytes) => library.SetStickMapping(handle, bytes),
    { at: 0, value },
  );
const motionCurve = place<Library>(
  20,
  (library, handle) => library.GetMotionSenseCurveHSV(handle, 0),
  (library, handle, bytes) => library.SetMotionSenseCurveHSV(handle, bytes),
);
const motionMapping = place<Library>(
  11,
  (library, handle) => library.GetMotionSenseMapping(handle),
  (library, handle, bytes) => library.SetMotionSenseMapping(handle, bytes),
);

/** A macro's times are counted in so many milliseconds. */
export const keyRulesV1 = (unit: number): KeyRules => ({
  mapping: keyMapping(codes, gradedTurbo),
  macro: { codes, unit, cycleUnit: unit, clearsWithTrigger: false },
  mappingHidesMacro: true,
});

export function sectionsV1({ macroSteps, unit }: { macroSteps: number; unit: number }) {
  const rules = keyRulesV1(unit);
  const stick = (side: Side) => ({
    field: mappedStick(side, rules),
    places: [
      stickMapping(sticks[side]),
      sharedPlaces.stickCurve(sticks[side]),
      ...wheelPlaces(wheelKeys[side]),
    ],
  });
  return {
    KeyProfiles: keyProfiles({
      ...rules,
      keys: 'CIR CRO TRI SQU L1 L2 L3 R1 R2 R3 Sel Sta Left Right Up Under FL1 FR1 T1 T3 T2 C1 C2 C3 C4 Camera',
      macroKeys: 'FL1 FR1 T1 T3 T2 C1 C2 C3 C4',
      macroSteps,
      place: sharedPlaces.key,
    }),
    Sticks: together({ Left: stick('Left'), Right: stick('Right') }),
    BasicInfo: { field: basicInfo, places: [sharedPlaces.vibration] },
    Light: {
      field: manyLights,
      places: [sharedPlaces.light, dPad, ...LIGHTS.map(sharedPlaces.colour)],
    },
    Motion: {
      field: singleMotion(rules),
      places: [motionCurve, motionMapping, ...wheelPlaces(wheelKeys.gyro)],
    },
  };
}
