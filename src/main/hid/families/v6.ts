import { byte, converted, each, list, record, type Field } from '../../drivers/encoding/fields.ts';
import type { InputModel } from '../../drivers/input/input-model.ts';
import { backKeys, inputParser, usualKeys } from '../../drivers/input/input-report.ts';
import type { RawHidFamily } from './family.ts';
import { colour, flag, writeWhole } from '../images/fields.ts';
import { imageResolver } from '../images/image-codec.ts';
import { profileImages } from '../images/profile-image.ts';
import { coarseRules } from '../images/profile-rules.ts';
import { fullMotors, profileResets } from '../images/resets.ts';
import { protocols } from '../protocol/protocol.ts';

export const profileResolverV6 = profileImages(protocols.V6, {
  ...coarseRules,
  functionKeys: ['FL1', 'FR1'],
});

const numbered = (name: string, count: number): string[] =>
  Array.from({ length: count }, (_, index) => name + index);

/** A byte that reads as `otherwise` if it is higher than allowed. */
const atMost = (highest: number, otherwise = highest) =>
  converted<number, number>(byte, {
    toValue: (stored) => (stored > highest ? otherwise : stored),
    toStored: (value) => value,
  });

/** Stored as the pause between two frames: the higher the speed, the shorter the pause. */
const speed = converted<number, number>(byte, {
  toValue: (pause) => Math.max(20 - pause, 0),
  toStored: (value) => 20 - Math.max(value, 0),
});

/**
 * The number of the animation that plays. The fifth one (4) can't be chosen on a page, so it reads as the first. Any
 * change to the lights then stores the first one, or the player would not see the effect.
 */
const activeAnimation: Field<number> = { ...atMost(3, 0), acceptsPartialChanges: true };

const frame = record(each(numbered('RGB', 5), colour));
const animation = record({
  KeyFrameCount: byte,
  EffectCount: byte,
  Speed: speed,
  Brightness: atMost(100),
  ...each(numbered('Frame', 8), frame),
});

export const lightProfileResolverV6 = imageResolver(
  protocols.V6.LightProfilePacketLength,
  record({
    Light: writeWhole(
      record({
        ConfigIndex: activeAnimation,
        ...each(numbered('Animation', 5), animation),
        AudioReactiveMode: flag,
        UserEffectIndex: byte,
        ProfileLed: colour,
        RaiseWakeUp: flag,
        StandbyTime: byte,
        ReservedData: list(byte, 7),
      }),
    ),
  }),
);

const usual = usualKeys(5);

/** The key whose macro is being recorded. */
function recordKeyV6(bits: number): string {
  if (bits & 16) return 'FL1';
  return bits & 32 ? 'FR1' : '';
}

export const inputV6: InputModel = {
  controls: inputParser({
    length: 63,
    ...usual,
    axes: [[1], [2], [3], [4]],
    triggers: [8, 9],
    buttons: { ...usual.buttons, ...backKeys },
  }),
  status: {
    watchedBits: [
      [35, 255],
      [36, 255],
      [53, 0x33],
    ],
    liveState: (report) => ({
      chargeState: report[35]!,
      batteryLevel: report[36]!,
      macroRecordState: (report[53]! & 3) !== 0,
      recordKey: recordKeyV6(report[53]!),
    }),
  },
  colours: {
    configIndexAt: 37,
    at: 38,
    zones: ['rgbHome', 'rgbLowerLeft', 'rgbLowerRight', 'rgbUpperLeft', 'rgbUpperRight'],
  },
};

export const resetsV6 = profileResets(coarseRules, {
  beginDeadzone: { stick: 10, Aim: 10, Tilt: 10 },
  gyroOutput: { Aim: 1, Tilt: 2 },
  further: { Motors: fullMotors },
});

export const familyV6: RawHidFamily = {
  name: 'proxyV6',
  protocol: protocols.V6,
  profiles: profileResolverV6,
  lights: lightProfileResolverV6,
  input: inputV6,
  resets: resetsV6,
};
