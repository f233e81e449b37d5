import { byte, colour, converted, each, flag, list, record } from '../common/fields.ts';
import { imageResolver } from '../common/image-codec.ts';
import { profileImages } from '../common/profile-image.ts';
import { coarseRules } from '../common/profile-rules.ts';
import { protocols } from '../common/protocol.ts';

export const profileResolverV6 = profileImages(protocols.V6, {
  ...coarseRules,
  functionKeys: ['FL1', 'FR1'],
});

const numbered = (name: string, count: number): string[] =>
  Array.from({ length: count }, (_, index) => name + index);

const atMost = (highest: number, otherwise = highest) =>
  converted<number, number>(
    byte,
    (stored) => (stored > highest ? otherwise : stored),
    (value) => value,
  );

/** The controller counts the pause between two frames. */
const speed = converted<number, number>(
  byte,
  (pause) => Math.max(20 - pause, 0),
  (value) => 20 - Math.max(value, 0),
);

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
    Light: record({
      ConfigIndex: atMost(3, 0),
      ...each(numbered('Animation', 5), animation),
      AudioReactiveMode: flag,
      UserEffectIndex: byte,
      ProfileLed: colour,
      RaiseWakeUp: flag,
      StandbyTime: byte,
      ReservedData: list(byte, 7),
    }),
  }),
);
