import { clamp } from '#common/numbers.ts';
import { byte, converted, list, sameFieldFor, struct, type Field } from '../../drivers/encoding/fields.ts';
import { type InputModel, batteryStatus } from '../../drivers/input/input-model.ts';
import { backKeys, inputParser, usualKeys } from '../../drivers/input/input-report.ts';
import type { RawHidFamily } from './family.ts';
import { alwaysWritten, colour, flag, storedAsShown } from '../images/fields.ts';
import { createImageResolver } from '../images/image-codec.ts';
import { createProfileResolver } from '../images/profile-image.ts';
import { rulesV6 } from '../images/profile-rules.ts';
import { allMotorsStrong, createResets } from '../images/resets.ts';
import { protocols } from '../protocol/protocol.ts';

export const profileResolverV6 = createProfileResolver(protocols.V6, {
  ...rulesV6,
  functionKeys: ['FL1', 'FR1'],
});

/** `numbered('RGB', 2)` is ['RGB0', 'RGB1']. */
const numbered = (name: string, count: number): string[] =>
  Array.from({ length: count }, (_, index) => name + index);

/** A byte that reads as `substitute` if it's above `highest`. Any number can be written. */
const byteReadUpTo = (highest: number, substitute = highest): Field<number> => ({
  ...byte,
  read(bytes, offset) {
    const stored = byte.read(bytes, offset);
    return stored > highest ? substitute : stored;
  },
});

const MAX_SPEED = 20;
/** The speed of an animation. It's stored as the pause between two frames, which is 0 at the highest speed. */
const speed = converted<number, number>(byte, {
  toValue: (pause) => Math.max(MAX_SPEED - pause, 0),
  toStored: (value) => MAX_SPEED - clamp(value, 0, MAX_SPEED),
});

/**
 * The number of the animation that plays. The fifth one (4) can't be chosen on a page, so it reads as 0. Any change to
 * the lights also stores that 0, so that the controller plays the animation that the pages show.
 */
const activeAnimation = alwaysWritten(byteReadUpTo(3, 0));

const frame = struct(sameFieldFor(numbered('RGB', 5), colour));
const animation = struct({
  KeyFrameCount: byte,
  EffectCount: byte,
  Speed: speed,
  Brightness: byteReadUpTo(100),
  ...sameFieldFor(numbered('Frame', 8), frame),
});

const lights = struct({
  ConfigIndex: activeAnimation,
  ...sameFieldFor(numbered('Animation', 5), animation),
  AudioReactiveMode: flag,
  UserEffectIndex: byte,
  ProfileLed: colour,
  RaiseWakeUp: flag,
  StandbyTime: byte,
  ReservedData: list(byte, 7),
});

const lightImage = struct({ Light: storedAsShown(lights) });

export const lightProfileResolverV6 = createImageResolver(protocols.V6.LightProfilePacketLength, lightImage);

const mainKeys = usualKeys(5);
const battery = batteryStatus(35, 36);

/** The position of the byte in an input report that tells whether a macro is being recorded, and for which key. */
const RECORDING_AT = 53;
/**
 * The bits of the byte at `RECORDING_AT`. During a recording, at least one of the two bits in `IS_RECORDING` is set.
 */
const IS_RECORDING = 3;
const RECORDS_FL1 = 16;
const RECORDS_FR1 = 32;

function recordKeyIn(recordingBits: number): string {
  if (recordingBits & RECORDS_FL1) return 'FL1';
  return recordingBits & RECORDS_FR1 ? 'FR1' : '';
}

export const inputV6: InputModel = {
  controls: inputParser({
    length: 63,
    ...mainKeys,
    axes: [[1], [2], [3], [4]],
    triggers: [8, 9],
    buttons: { ...mainKeys.buttons, ...backKeys },
  }),
  status: {
    watchedBits: [...battery.watchedBits, [RECORDING_AT, IS_RECORDING | RECORDS_FL1 | RECORDS_FR1]],
    liveState: (report) => ({
      ...battery.liveState(report),
      macroRecordState: (report[RECORDING_AT]! & IS_RECORDING) !== 0,
      recordKey: recordKeyIn(report[RECORDING_AT]!),
    }),
  },
  colours: {
    configIndexAt: 37,
    at: 38,
    zones: ['rgbHome', 'rgbLowerLeft', 'rgbLowerRight', 'rgbUpperLeft', 'rgbUpperRight'],
  },
};

export const resetsV6 = createResets(rulesV6, {
  beginDeadzone: { stick: 10, Aim: 10, Tilt: 10 },
  gyroOutput: { Aim: 1, Tilt: 2 },
  furtherChanges: { Motors: allMotorsStrong },
});

export const familyV6: RawHidFamily = {
  name: 'proxyV6',
  protocol: protocols.V6,
  profiles: profileResolverV6,
  lights: lightProfileResolverV6,
  input: inputV6,
  resets: resetsV6,
};
