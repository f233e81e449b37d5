import type { PlainRecord } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import { deadzone } from '../../drivers/plain-settings.ts';
import type { Resets } from '../../drivers/profile-storage.ts';
import { KEYS } from '../build2/sections.ts';
import { BasicInfo, fivePoints, resetsTo, trigger } from '../default-settings.ts';

/** Points of a curve that is a little softer at both ends than a straight line. */
const softPoints = [
  { x: 17, y: 7 },
  { x: 33, y: 26 },
  { x: 55, y: 50 },
  { x: 77, y: 74 },
  { x: 93, y: 93 },
];
const directions = { up: 'NC', under: 'NC', left: 'NC', right: 'NC' };
const output = {
  reverseHorizontal: false,
  reverseVertical: false,
  cross: 50,
  axisRatio: 50,
  mouseDpi: 50,
  wheelMapping: directions,
};
const stick = (outputType: number) => ({
  rawEnabled: false,
  deadzone: deadzone(10, 100, 10),
  curve: { type: 0, curvature: 100, points: softPoints },
  advanceMap: { outputType, ...output, wheelMapping: { outline: 'NC', ...directions } },
});
const gyro = {
  activateBehavior: 0,
  orientation: 0,
  triggerKey: ['NC', 'NC', 'NC'],
  deadzone: deadzone(0, 100, 10),
  curve: { ...fivePoints, curvature: 50 },
  advanceMap: { outputType: 2, ...output, reverseHorizontal_Yaw: false, stickSensitivity: 50 },
};

const settings = {
  DPad: { dpadDiagonalLockEnable: false, swapDPad2LS: false },
  Sticks: { Left: stick(1), Right: stick(2) },
  BasicInfo,
  Motion: { Aim: gyro, Tilt: gyro },
  GlobalSetting: { reportRate: 1000 },
};
const Triggers = { L2: trigger(1, 100), R2: trigger(1, 100) };

export const resets = resetsTo({ ...settings, Triggers });

/** The page of the screen resets all settings of the whole controller, also those of its lights and its sleep time. */
export const commonResets: Resets<Profile> = {
  Screen: () => ({
    GamepadInfo: { sleepTime: 10, smartStartStop: true },
    Light: { light: { brightness: 100, speed: 50, mode: 1 }, color: { h: 0, s: 100, b: 100 } },
    Screen: { themeColor: { h: 0, s: 100, v: 100 }, brightness: 50, sleepTime: 600_000 },
  }),
};

const macro = { isPressToTrigger: false, cycle: false, cycleTime: 0, steps: [] };
const macros = { FL1: { macro }, FR1: { macro } };

/** Copied profiles contain only what differs from this one. */
export const getDefaultProfile = (): PlainRecord => ({
  KeyProfiles: Object.fromEntries(
    KEYS.split(' ').map((name) => {
      const key = { keyName: '', keyType: 'Self', turbo: 1, mapKeys: [name], toggleOnPress: false };
      return [name, { key, ...{ ...Triggers, ...macros }[name] }];
    }),
  ),
  ...settings,
});
