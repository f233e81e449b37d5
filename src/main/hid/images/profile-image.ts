import type { Profile } from '#common/records/profile.ts';
import {
  byte,
  converted,
  paddedTo,
  sameFieldFor,
  struct,
  text,
  type Field,
} from '../../drivers/encoding/fields.ts';
import { motorLevel } from '../../drivers/encoding/motor-level.ts';
import { flag } from './fields.ts';
import { createImageResolver } from './image-codec.ts';
import { keyFields, type KeyRules, type TouchRange } from './key-fields.ts';
import { imageLength, type Protocol } from '../protocol/protocol.ts';
import { gyroField, stickField, type StickRules } from './stick-fields.ts';

/** How the profile images of a family differ from those of others. */
export interface ProfileRules extends KeyRules, StickRules {
  /** The keys that can play macros, in the order in which they are stored. */
  functionKeys: readonly string[];
  /** The keys that feel how firmly they are touched, in the order in which they are stored. */
  touchKeys?: Readonly<Record<string, TouchRange>>;
  /** General settings that only this family has. */
  extend?: Record<string, Field<unknown>>;
}

/** The keys that can only be mapped to other keys, in the order in which they are stored. */
const PLAIN_KEYS = 'Up Under Left Right L1 R1 L3 R3 CRO CIR SQU TRI PS Sel Sta Camera'.split(' ');

/** The offset of the polling rate, `extend.reportRate`, in the profile images of all families. */
export const POLLING_RATE_OFFSET = 46;

/** The field for the general settings of a profile, including those that only this family has. */
function basicInfoField(familySettings: ProfileRules['extend']) {
  // The fields are in the order in which they are stored.
  return struct({
    motor: struct(sameFieldFor(['leftMotor', 'rightMotor', 'ltMotor', 'rtMotor'], motorLevel)),
    audio: struct({
      audioEnable: flag,
      ...sameFieldFor(['audioVolume', 'audioMixer', 'micMute', 'micSensitivity'], byte),
    }),
    extend: struct({
      shiftEnable: flag,
      shiftValue: byte,
      ...sameFieldFor(['dpadDiagonalLockEnable', 'xinputAbxyChange', 'switchAbxyChange'], flag),
      reportRate: byte,
      ...familySettings,
    }),
  });
}

/** The field that reads and writes a whole profile image. */
function profileLayout({ keys }: Protocol, rules: ProfileRules): Field<Profile> {
  const keyNameField = converted<number, string>(byte, {
    toValue: keys.getButtonKey,
    toStored: keys.getKeyMapValue,
  });
  const { plainKey, functionKey, trigger, touchKey } = keyFields(keyNameField, rules);
  const touchKeys: Record<string, ReturnType<typeof touchKey>> = {};
  for (const [name, range] of Object.entries(rules.touchKeys ?? {})) touchKeys[name] = touchKey(range);
  // The fields are in the order in which they are stored.
  const image = struct({
    ProfileName: text(32),
    BasicInfo: paddedTo(32, basicInfoField(rules.extend)),
    KeyProfiles: struct({
      ...sameFieldFor(PLAIN_KEYS, plainKey),
      ...sameFieldFor(rules.functionKeys, functionKey),
      ...sameFieldFor(['L2', 'R2'], trigger),
    }),
    Sticks: struct({
      Left: stickField(keyNameField, rules, 'Left'),
      Right: stickField(keyNameField, rules, 'Right'),
    }),
    Motion: struct(sameFieldFor(['Aim', 'Tilt'], gyroField(keyNameField, rules))),
    touchKeys: struct(touchKeys),
  });
  // In an image, the touch keys come last. In a profile, they are among the other keys, in `KeyProfiles`.
  return converted(image, {
    toValue: ({ touchKeys, ...stored }) => ({
      ...stored,
      KeyProfiles: { ...stored.KeyProfiles, ...touchKeys },
    }),
    toStored: (profile) => ({ ...profile, touchKeys: profile.KeyProfiles }),
  });
}

export const createProfileResolver = (protocol: Protocol, rules: ProfileRules) =>
  createImageResolver(imageLength(protocol, 1), profileLayout(protocol, rules));
