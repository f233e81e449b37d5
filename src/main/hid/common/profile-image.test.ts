import { expect, it } from 'vitest';
import type { MotionProfile, Profile } from '#common/records/profile.ts';
import { profileImages, type ProfileRules } from './profile-image.ts';
import { protocols } from './protocol.ts';

const rules: ProfileRules = {
  functionKeys: ['FL1', 'FR1', 'FL2', 'FR2'],
  deadzoneSteps: 10,
  macroSteps: 32,
  curvePoints: 5,
  triggerKeys: 3,
  gyroYaw: true,
};
const images = profileImages(protocols.H5ProCE, rules);
const read = (bytes: Record<number, number>): Profile =>
  images.fromBytes(Object.assign(Array(1070).fill(0), bytes)) as Profile;

it('notices a table that does not fill the image', () => {
  expect(() => profileImages(protocols.W4_8K, rules)).toThrow('1070 bytes for an image of 1408');
  profileImages(protocols.W4_8K, { ...rules, functionKeys: [...rules.functionKeys, 'FL3', 'FR3'] });
});

it('keeps dead zones in per mille and curves of five points', () => {
  const profile = read({});
  expect(profile.Sticks.Left).toMatchObject({
    deadzone: { beginDeadzone: 50, endDeadzone: 1000 },
    curve: { points: [5, 29, 53, 76, 100].map((x, index) => ({ x, y: index * 25 })) },
  });

  profile.Sticks.Left.deadzone.endDeadzone = 950;
  Object.assign(profile.Sticks.Left.curve.points, { 2: { x: 50, y: 50 }, 4: { x: 95, y: 100 } });
  const image = images.fromModel(profile, Array(1070).fill(0));
  expect(image.slice(918, 927)).toEqual([1, 0, 50, 3, 182, 0, 0, 3, 232]);
  expect(image.slice(934, 936)).toEqual([128, 128]);
  expect((images.fromBytes(image) as Profile).Sticks).toEqual(profile.Sticks);

  profile.Sticks.Left.deadzone.endDeadzone = 70_000;
  expect(() => images.fromModel(profile, Array(1070).fill(0))).toThrow('between 0 and 65535');
});

it('fills up the keys that switch the gyro on', () => {
  const profile = read({ 989: 5, 990: 255 });
  const { Aim } = profile.Motion as { Aim: MotionProfile };
  expect(Aim.triggerKey).toEqual(['L1']);
  Aim.triggerKey = 'R1';
  expect(images.fromModel(profile, Array(1070).fill(0)).slice(989, 992)).toEqual([6, 255, 255]);
});
