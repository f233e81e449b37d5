import { describe, expect, it, vi } from 'vitest';
import { deepAssign, type PlainObject } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import { log } from '../../support/log.ts';
import { writtenImage } from '../images/written-image.fixture.ts';
import { lightProfileResolverV6 as light, profileResolverV6 as resolver } from './v6.ts';

const KB_A = 92;
let seed = 1;
/** A random number that is the same in every run. */
const random = (below: number): number => (seed = (seed * 16_807) % 2_147_483_647) % below;
const randomImage = (length: number): number[] => Array.from({ length }, () => random(256));

const decode = (image: number[]): Profile => resolver.fromBytes(image) as Profile;
const written = writtenImage(resolver, 680);

const differences = (a: number[], b: number[]): number[] => [...a.keys()].filter((at) => a[at] !== b[at]);

/** The bytes that an edit changes, by their offsets. */
function changes(edit: PlainObject): Record<number, number> {
  const profile = decode(written);
  deepAssign(profile, edit);
  const image = resolver.fromModel(profile, written);
  return Object.fromEntries(differences(image, written).map((offset) => [offset, image[offset]!]));
}

function decodeWith(bytes: Record<number, number>): Profile {
  return decode(Object.assign(Array(680).fill(0), bytes));
}

describe('profile image', () => {
  it('keeps all bytes if no value has changed, everything is on and the gyro has an axis', () => {
    const error = vi.spyOn(log, 'error').mockImplementation(() => {});
    for (let round = 0; round < 1000; round++) {
      const used = randomImage(680).map((byte) => byte || 1);
      const image = Object.assign(used, { 616: 1, 649: 2 });
      expect(resolver.fromModel(decode(image), image)).toEqual(image);
    }
    error.mockRestore();
  });

  it('converts only images of the right length', () => {
    expect(resolver.fromBytes(Array(679).fill(0))).toEqual({});
    expect(resolver.fromBytes(Array(681).fill(0))).toEqual({});
    expect(() => resolver.fromModel(decode(written), [])).toThrow();
  });

  it.each<[string, PlainObject, Record<number, number>]>([
    ['motor level', { BasicInfo: { motor: { rightMotor: 3 } } }, { 33: 75 }],
    ['turbo', { KeyProfiles: { Up: { key: { turbo: 20 } } } }, { 64: 1, 65: 20 }],
    [
      'dead zone and the curve in it',
      {
        KeyProfiles: {
          L2: {
            deadzone: { endDeadzone: 95 },
            curve: { points: [25, 50, 75].map((at) => ({ x: at, y: at })) },
          },
        },
      },
      { 498: 95, 514: 57, 516: 128, 518: 198 },
    ],
    [
      'dead zone that leaves no travel to the curve',
      { Sticks: { Left: { deadzone: { beginDeadzone: 100 } } } },
      { 553: 100, 562: 0, 564: 0, 566: 0 },
    ],
    [
      'hair trigger',
      { KeyProfiles: { R2: { hairTrigger: { enabled: true, mode: 2, beginRange: 20 } } } },
      { 534: 130, 535: 20, 536: 90 },
    ],
    ['orientation', { Motion: { Aim: { orientation: 2, triggerKey: 'NC' } } }, { 615: 255, 616: 3 }],
    [
      'values beyond a byte',
      { Sticks: { Right: { advanceMap: { mouseDpi: 300, cross: -1 } } } },
      { 606: 255 },
    ],
  ])('writes a %s', (_, edit, bytes) => {
    const expected = Object.entries(bytes).filter(([offset, byte]) => byte !== written[Number(offset)]);
    expect(changes(edit)).toEqual(Object.fromEntries(expected));
  });

  it.each([
    ['a'.repeat(31), 31],
    ['a'.repeat(32), 32],
    ['a'.repeat(40), 31],
    ['é'.repeat(16), 16],
    ['手柄'.repeat(8), 10],
    ['  two words ', 9, 'two words'],
  ])('stores the name %s', (name, length, shown = name.slice(0, length)) => {
    const image = resolver.fromModel({ ProfileName: name }, written);
    expect(image.slice(32)).toEqual(written.slice(32));
    expect(decode(image).ProfileName).toBe(shown);
  });

  it('stores at most thirty steps of a macro', () => {
    const steps = Array.from({ length: 40 }, (_, index) => ({
      key: 'KB_A',
      hold: 258,
      delay: 70_000 + index,
    }));
    const profile = decode(written);
    profile.KeyProfiles.FL1!.macro = { isPressToTrigger: true, cycle: false, cycleTime: 500, steps };
    const image = resolver.fromModel(profile, written);
    expect(image.slice(183, 192)).toEqual([3, 1, 244, 30, KB_A, 1, 2, 255, 255]);
    expect(image.slice(335)).toEqual(written.slice(335));

    const { key, macro } = decode(image).KeyProfiles.FL1!;
    expect(key).toMatchObject({ keyType: 'Macro', keyName: 'Macro', mapKeys: [] });
    expect(macro!.steps).toHaveLength(30);
    expect(macro!.steps.slice(28)).toEqual([
      { key: 'KB_A', hold: 258, delay: 65_535 },
      { key: 'KB_A', hold: 258, delay: 0 },
    ]);
  });

  it('reads at most thirty steps of a macro', () => {
    const error = vi.spyOn(log, 'error').mockImplementation(() => {});
    expect(decodeWith({ 183: 1, 186: 35 }).KeyProfiles.FL1!.macro!.steps).toHaveLength(30);
    expect(error).toHaveBeenCalledWith('step_num > 30: ', 35);
    error.mockRestore();
  });

  it.each([
    [
      { 122: 1, 123: KB_A },
      { mapKeys: ['KB_A'], keyType: 'Keyboard', keyName: 'KB_A' },
    ],
    [
      { 122: 1, 124: 5 },
      { mapKeys: ['L1'], keyType: 'Mapped', keyName: 'L1' },
    ],
    [
      { 122: 1, 123: 5, 125: 6 },
      { mapKeys: ['L1', 'R1'], keyType: 'More', keyName: 'More' },
    ],
    [
      { 122: 0, 123: 5, 121: 9 },
      { mapKeys: [], keyType: 'Self', keyName: '', turbo: 0 },
    ],
  ])('reads the mapping %o', (bytes, key) => {
    expect(decodeWith(bytes).KeyProfiles.CRO!.key).toMatchObject(key);
  });

  it('shows sections that are off with their defaults', () => {
    const { KeyProfiles, Sticks, Motion, BasicInfo } = decodeWith({ 32: 60 });
    const deadzone = { beginDeadzone: 5, endDeadzone: 100, beginAntiDeadzone: 0, endAntiDeadzone: 100 };
    const points = [25, 50, 75].map((at) => ({ x: at, y: at }));
    expect(BasicInfo.motor.leftMotor).toBe(2);
    expect(KeyProfiles.L2).toMatchObject({
      deadzone,
      hairTrigger: { enabled: false, mode: 1, beginRange: 10, endRange: 90 },
      curve: { type: 0, curvature: 100, points },
    });
    expect(Sticks.Right).toMatchObject({ rawEnabled: true, deadzone, advanceMap: { outputType: 2 } });
    expect(Motion).toMatchObject({ Aim: { orientation: 0, advanceMap: { outputType: 1 } } });
  });
});

describe('light image', () => {
  it('reads and writes any valid image without a change', () => {
    for (let round = 0; round < 300; round++) {
      const image = randomImage(635);
      image[0] = random(4);
      for (let animation = 1; animation < 621; animation += 124) {
        image[animation + 2] = random(21);
        image[animation + 3] = random(101);
      }
      image[621] = random(2);
      image[626] = random(2);
      expect(light.fromModel(light.fromBytes(image), Array(635).fill(0))).toEqual(image);
    }
    expect(light.fromBytes(Array(634).fill(0))).toEqual({});
  });

  it('limits values to their ranges', () => {
    const image = Array(635).fill(0);
    Object.assign(image, { 0: 4, 3: 25, 4: 150, 5: 255, 7: 16 });
    const profile = light.fromBytes(image) as { Light: PlainObject };
    expect(profile.Light).toMatchObject({
      ConfigIndex: 0,
      Animation0: { Speed: 0, Brightness: 100, Frame0: { RGB0: '#ff0010' } },
      Animation1: { Speed: 20 },
    });
    deepAssign(profile.Light, {
      Animation0: { Speed: 25 },
      Animation1: { Speed: -1 },
      ProfileLed: '#abc',
      RaiseWakeUp: true,
      StandbyTime: 7,
    });
    const bytes = light.fromModel(profile as never, image);
    expect([bytes[3], bytes[127], ...bytes.slice(623, 628)]).toEqual([0, 20, 170, 187, 204, 1, 7]);
  });

  it('stores the active animation that is shown for an invalid one, with any other change', () => {
    const image = Array(635).fill(0).with(0, 4);
    const edit = { Light: { Animation0: { Frame0: { RGB0: '#000010' } } } };
    expect(light.fromModel(edit, image)).toEqual(Object.assign([...image], { 0: 0, 7: 16 }));
  });
});
