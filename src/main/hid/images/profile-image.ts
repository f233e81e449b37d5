import type { Profile } from '#common/records/profile.ts';
import { byte, converted, each, record, text, within, type Field } from '../../drivers/encoding/fields.ts';
import { motorLevel } from '../../drivers/encoding/motor-level.ts';
import { flag } from './fields.ts';
import { imageResolver } from './image-codec.ts';
import { keyPackets, type KeyRules, type TouchRange } from './key-packets.ts';
import type { Protocol } from '../protocol/protocol.ts';
import { motionPacket, stickPacket, type StickRules } from './stick-packets.ts';

/** What a family's profile image has of its own. */
export interface ProfileRules extends KeyRules, StickRules {
  /** The keys that can play macros, in the image's order. */
  functionKeys: readonly string[];
  /** The keys that feel a touch. The image has them last. */
  touchKeys?: Readonly<Record<string, TouchRange>>;
  /** General settings after those that every family has. */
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
  const { mapping, functionKey, trigger, touchKey } = keyPackets(key, rules);
  const touch = Object.entries(rules.touchKeys ?? {}).map(
    ([name, range]) => [name, touchKey(range)] as const,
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
      Sticks: record({ Left: stickPacket(key, rules, 'Left'), Right: stickPacket(key, rules, 'Right') }),
      Motion: record(each(['Aim', 'Tilt'], motionPacket(key, rules))),
      touchKeys: record(Object.fromEntries(touch)),
    }),
    ({ touchKeys, ...stored }) => ({ ...stored, KeyProfiles: { ...stored.KeyProfiles, ...touchKeys } }),
    (profile) => ({ ...profile, touchKeys: profile.KeyProfiles }),
  );
}

/** Turns a family's profile images into profiles and back. */
export const profileImages = (protocol: Protocol, rules: ProfileRules) =>
  imageResolver(protocol.EveryPacketLength, profileLayout(protocol, rules));
