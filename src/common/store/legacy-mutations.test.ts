import { expect, it } from 'vitest';
import type { PlainObject } from '../plain-data.ts';
import { applyMutation, type MutationName } from './mutations.ts';
import { defaultState } from './state.ts';

const colour = (R: number) => ({ R, G: 0, B: 0 });
const frames = (...reds: number[]) =>
  Object.fromEntries(reds.map((red, index) => [`Frame${index}`, { RGB0: colour(red) }]));
const ownDirections = { Up: 'Up', Under: 'Under', Left: 'Left', Right: 'Right' };
const stickDirections = { Up: 'RSUp', Under: 'RSUnder', Left: 'RSLeft', Right: 'RSRight' };
const assign = (originalKey: string, targetKey: string) => ({ originalKey, targetKey });

type Case = [MutationName, payload: unknown, profileBefore: PlainObject, profileAfter: PlainObject];

it.each<Case>([
  [
    'REORDER_FRAME',
    { animationIndex: 1, oldIndex: 0, newIndex: 2 },
    { Light: { Animation1: frames(10, 11, 12, 13) } },
    { Light: { Animation1: frames(11, 12, 10, 13) } },
  ],
  [
    'SET_ANIMATION_INFO',
    { AnimationIndex: 1, Brightness: 5, KeyFrameCount: 1, Speed: 3, Frames: [{ RGB0: colour(9) }] },
    { Light: { Animation1: frames(1, 2) } },
    { Light: { Animation1: { ...frames(9, 2), EffectCount: 5, Brightness: 5, KeyFrameCount: 1, Speed: 3 } } },
  ],
  [
    'MAPPING_KEY_LIST_APPMODE',
    [assign('DPad', 'RS'), assign('LS', 'RS')],
    { KeyMappings: { ...ownDirections, FL1: 'FL1' }, LeftStick: {} },
    {
      KeyMappings: { DPad: 'RS', ...stickDirections, LS: 'RS', FL1: 'R3' },
      LeftStick: { StickReverse: true },
    },
  ],
  [
    'MAPPING_KEY_LIST_APPMODE',
    [assign('DPad', 'NC'), assign('LS', 'NC')],
    { KeyMappings: { ...stickDirections, FL1: 'R3' }, LeftStick: { StickReverse: true } },
    {
      KeyMappings: { DPad: 'NC', ...stickDirections, LS: 'NC', FL1: 'R3' },
      LeftStick: { StickReverse: true },
    },
  ],
  [
    'CLEAR_DEVICEID_PROFILE_APPMODEL',
    { deviceId: '7', profileIndex: 1, profile: { LeftStick: { Deadzone: 0 } } },
    { KeyMappings: { CRO: 'L1' }, LeftStick: { Deadzone: 9 }, Sensor: { Sensitivity: 3 } },
    { KeyMappings: { CRO: 'CRO' }, LeftStick: { Deadzone: 0 }, Sensor: { Sensitivity: null } },
  ],
  [
    'SET_EXTENDDATA',
    { StandbyTime: 0, RaiseWakeUp: null, Other: 1 },
    { StandbyTime: 5, RaiseWakeUp: true },
    { StandbyTime: 0, RaiseWakeUp: true },
  ],
  ['SET_MOTORS', { LeftVibration: 1, RightVibration: 2 }, {}, {}],
])('%s with %j changes %j to %j', (mutation, payload, profileBefore, profileAfter) => {
  const { AppModel } = defaultState();
  const commit = (mutationName: MutationName, value: unknown) =>
    applyMutation(AppModel, { mutation: mutationName, payload: value });
  commit('UPDATE_DEVICE_APPMODEL', { deviceId: '7', currentProfileIndex: 1, profile1: profileBefore });
  commit('SET_CURRENT_DEVICEID_APPMODEL', '7');
  commit(mutation, payload);
  expect(AppModel.Devices[0]!.profile1).toEqual(profileAfter);
});

it.each([
  ['1.2.0', '1.3.0', '1.3.0', true],
  ['1.3.0', '1.2.0', '1.3.0', false],
  ['1.2.0', 'newest', '1.2.0', false],
])(
  'with the local package %s and the remote %s, offers %s',
  (localVersion, remoteVersion, Version, hasUpdate) => {
    const { AppModel } = defaultState();
    const device = {
      deviceId: '7',
      model: 'V6',
      fwVersion: localVersion,
      dfuPackageInfo: { Version: localVersion, Path: 'own' },
    };
    applyMutation(AppModel, { mutation: 'UPDATE_DEVICE_APPMODEL', payload: device });
    const payload = [{ Model: 'V6', PackedFirmware: { Version: remoteVersion, Path: 'remote' } }];
    applyMutation(AppModel, { mutation: 'UPDATE_FIRMWARE_PACKAGE', payload });
    const Path = Version === remoteVersion ? 'remote' : 'own';
    expect(AppModel.Devices[0]!.dfuPackageInfo).toMatchObject({
      Version,
      Path,
      hasUpdate,
      LocalPath: 'own',
    });
  },
);
