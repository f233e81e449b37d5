import type { Profile } from '#common/records/profile.ts';
import { byte, converted, each, record, text, within, type Field } from '../../drivers/encoding/fields.ts';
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

function profileLayout({ keys }: Protocol, rules: ProfileRules): Field<Profile> {
  const key = converted<number, string>(byte, keys.getButtonKey, keys.getKeyMapValue);
  const { mapping, functionKey, trigger, touchKey } = keyFields(key, rules);
  const touchKeys = Object.fromEntries(
    Object.entries(rules.touchKeys ?? {}).map(([name, range]) => [name, touchKey(range)] as const),
  );
  return converted(
    record({
      ProfileName: text(32),
      BasicInfo: within(32, basicInfo(rules.extend)),
      KeyProfiles: record({
        ...each(PLAIN_KEYS, mapping),
        ...each(rules.functionKeys, functionKey),
        ...each(['L2', 'R2'], trigger),
      }),
      Sticks: record({ Left: stickField(key, rules, 'Left'), Right: stickField(key, rules, 'Right') }),
      Motion: record(each(['Aim', 'Tilt'], motionField(key, rules))),
      touchKeys: record(touchKeys),
    }),
    // A profile has the touch keys among all others.
    ({ touchKeys, ...stored }) => ({ ...stored, KeyProfiles: { ...stored.KeyProfiles, ...touchKeys } }),
    (profile) => ({ ...profile, touchKeys: profile.KeyProfiles }),
  );
}

/** Converts the profile images of a family. */
export const profileImages = (protocol: Protocol, rules: ProfileRules) =>
  imageResolver(protocol.EveryPacketLength, profileLayout(protocol, rules));
