import type { Profile } from '#common/records/profile.ts';
import { byte, converted, each, flag, record, text, within, type Field } from './fields.ts';
import { imageResolver } from './image-codec.ts';
import { keyPackets, type KeyRules } from './key-packets.ts';
import type { Protocol } from './protocol.ts';
import { motionPacket, stickPacket, type StickRules } from './stick-packets.ts';

/** What a family's profile image has of its own. */
export interface ProfileRules extends KeyRules, StickRules {
  /** The keys that can play macros, in the image's order. */
  functionKeys: readonly string[];
  /** General settings after those that every family has. */
  extend?: Record<string, Field<unknown>>;
}

const PLAIN_KEYS = 'Up Under Left Right L1 R1 L3 R3 CRO CIR SQU TRI PS Sel Sta Camera'.split(' ');

/** Stored in per cent, shown in quarters. */
const motorLevel = converted<number, number>(
  byte,
  (percent) => Math.min(Math.trunc(percent / 25), 4),
  (level) => Math.min(Math.trunc(level), 4) * 25,
);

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
  const { mapping, functionKey, trigger } = keyPackets(key, rules);
  return record({
    ProfileName: text(32),
    BasicInfo: within(32, basicInfo(rules.extend)),
    KeyProfiles: record({
      ...each(PLAIN_KEYS, mapping),
      ...each(rules.functionKeys, functionKey),
      ...each(['L2', 'R2'], trigger),
    }),
    Sticks: record({ Left: stickPacket(key, rules, 1), Right: stickPacket(key, rules, 2) }),
    Motion: record(each(['Aim', 'Tilt'], motionPacket(key, rules))),
  });
}

/** Turns a family's profile images into profiles and back. */
export const profileImages = (protocol: Protocol, rules: ProfileRules) =>
  imageResolver(protocol.EveryPacketLength, profileLayout(protocol, rules));
