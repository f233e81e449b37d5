import type { Profile } from '#common/records/profile.ts';
import { byte, converted, each, paddedTo, record, text, type Field } from '../../drivers/encoding/fields.ts';
import { motorLevel } from '../../drivers/encoding/motor-level.ts';
import { flag } from './fields.ts';
import { imageResolver } from './image-codec.ts';
import { keyFields, type KeyRules, type TouchRange } from './key-fields.ts';
import type { Protocol } from '../protocol/protocol.ts';
import { motionField, stickField, type StickRules } from './stick-fields.ts';

/** How the profile images of a family differ from those of others. */
export interface ProfileRules extends KeyRules, StickRules {
  /** The keys that can play macros, in the order of the image. */
  functionKeys: readonly string[];
  /** The keys that feel how firmly they are touched. They come last in the image. */
  touchKeys?: Readonly<Record<string, TouchRange>>;
  /** General settings, besides those that all families have. */
  extend?: Record<string, Field<unknown>>;
}

const PLAIN_KEYS = 'Up Under Left Right L1 R1 L3 R3 CRO CIR SQU TRI PS Sel Sta Camera'.split(' ');

/** The general settings. `extend` are those that only this family has. */
const basicInfo = (extend: ProfileRules['extend']) =>
  record({
    motor: record(each(['leftMotor', 'rightMotor', 'ltMotor', 'rtMotor'], motorLevel)),
    audio: record({
      audioEnable: flag,
      ...each(['audioVolume', 'audioMixer', 'micMute', 'micSensitivity'], byte),
    }),
    extend: record({
      shiftEnable: flag,
      shiftValue: byte,
      ...each(['dpadDiagonalLockEnable', 'xinputAbxyChange', 'switchAbxyChange'], flag),
      reportRate: byte,
      ...extend,
    }),
  });

/** The field for a whole image, with all settings in the order in which they are stored. */
function profileLayout({ keys }: Protocol, rules: ProfileRules): Field<Profile> {
  const keyName = converted<number, string>(byte, {
    toValue: keys.getButtonKey,
    toStored: keys.getKeyMapValue,
  });
  const { plainKey, functionKey, trigger, touchKey } = keyFields(keyName, rules);
  const touchKeys: Record<string, ReturnType<typeof touchKey>> = {};
  for (const [name, range] of Object.entries(rules.touchKeys ?? {})) touchKeys[name] = touchKey(range);
  const image = record({
    ProfileName: text(32),
    BasicInfo: paddedTo(32, basicInfo(rules.extend)),
    KeyProfiles: record({
      ...each(PLAIN_KEYS, plainKey),
      ...each(rules.functionKeys, functionKey),
      ...each(['L2', 'R2'], trigger),
    }),
    Sticks: record({
      Left: stickField(keyName, rules, 'Left'),
      Right: stickField(keyName, rules, 'Right'),
    }),
    Motion: record(each(['Aim', 'Tilt'], motionField(keyName, rules))),
    touchKeys: record(touchKeys),
  });
  // The image stores the touch keys last. In a profile, they are among all other keys.
  return converted(image, {
    toValue: ({ touchKeys, ...stored }) => ({
      ...stored,
      KeyProfiles: { ...stored.KeyProfiles, ...touchKeys },
    }),
    toStored: (profile) => ({ ...profile, touchKeys: profile.KeyProfiles }),
  });
}

/** Creates the converter between the profile images of a family and profiles. */
export const profileImages = (protocol: Protocol, rules: ProfileRules) =>
  imageResolver(protocol.EveryPacketLength, profileLayout(protocol, rules));
