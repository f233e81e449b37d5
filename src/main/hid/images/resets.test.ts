import { expect, it } from 'vitest';
import { deepAssign } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import { getDefaultProfileZ9CE, resetsZ9CE } from '../families/z9ce.ts';
import { getDefaultProfileH5ProCE, resetsH5ProCE } from '../families/h5-pro-ce.ts';
import { getDefaultProfileW4_8K, resetsW4_8K } from '../families/w4-8k.ts';
import type { ImageResets } from './resets.ts';

const edits = {
  BasicInfo: { extend: { shiftEnable: true, shiftValue: 1, stickResolution: 1 } },
  KeyProfiles: {
    CRO: { key: { turbo: 5, mapKeys: ['L1'], keyType: 'Mapped', keyName: 'L1' } },
    FR1: { macro: { cycle: true, steps: [{ key: 'L1', hold: 1, delay: 1 }] } },
    L2: { hairTrigger: { enabled: true }, deadzone: { beginDeadzone: 300 } },
  },
  Sticks: { Left: { rawEnabled: true, advanceMap: { outputType: 4, wheelMapping: { up: 'L1' } } } },
  Motion: { Tilt: { triggerKey: ['L1'], advanceMap: { reverseHorizontal_Yaw: true } } },
};
const resetAll = (profile: Profile, resets: ImageResets): Profile => {
  for (const reset of Object.values(resets)) deepAssign(profile, reset(profile));
  return profile;
};

it.each<[string, () => Profile, ImageResets, gyroOutputs: number[], stickBegin: number]>([
  ['Z9CE', getDefaultProfileZ9CE, resetsZ9CE, [2, 2], 5],
  ['H5ProCE', getDefaultProfileH5ProCE, resetsH5ProCE, [2, 2], 12],
  ['W4_8K', getDefaultProfileW4_8K, resetsW4_8K, [1, 2], 12],
])('resets every section of a %s', (name, defaults, resets, [aim, tilt], stickBegin) => {
  const reset = resetAll(deepAssign(defaults(), edits) as Profile, resets);
  expect(reset).toEqual(resetAll(defaults(), resets));
  expect(reset.Motion).toMatchObject({
    Aim: { advanceMap: { outputType: aim } },
    Tilt: { advanceMap: { outputType: tilt } },
  });

  expect(defaults()).toMatchObject({
    Motion: { Aim: { advanceMap: { outputType: 1 } }, Tilt: { advanceMap: { outputType: 2 } } },
    Sticks: { Left: { curve: { points: [{ x: stickBegin }, {}, { x: 53, y: 50 }, {}, {}] } } },
  });
  expect(defaults()).not.toHaveProperty('ProfileName');
  expect(defaults().Sticks.Right.advanceMap).toEqual({
    outputType: 2,
    reverseHorizontal: false,
    reverseVertical: false,
    reverseHorizontal_Yaw: false,
    cross: 0,
    axisRatio: 50,
    mouseDpi: 50,
    wheelMapping: { outline: '', up: '', under: '', left: '', right: '' },
    ...(name === 'Z9CE' && { stickSensitivity: 50 }),
  });
});
