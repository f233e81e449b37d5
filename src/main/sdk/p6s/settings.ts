import type { PlainObject } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import { deadzone } from '../../drivers/plain-settings.ts';
import type { Resets } from '../../drivers/profile-storage.ts';
import { KEYS } from '../build2/sections.ts';
import { BasicInfo, defaultTrigger, fivePointLine, inactiveGyro, resetsTo } from '../default-settings.ts';
import { NO_KEY } from '../records/key-codes.ts';
import { outputTypes } from '../records/sticks.ts';

/** This curve is a little softer at both ends than a straight line. */
const softPoints = [
  { x: 17, y: 7 },
  { x: 33, y: 26 },
  { x: 55, y: 50 },
  { x: 77, y: 74 },
  { x: 93, y: 93 },
];
const noDirections = { up: NO_KEY, under: NO_KEY, left: NO_KEY, right: NO_KEY };
/** The controller stores dead zones in thousandths. */
const STEPS_PER_PERCENT = 10;

const defaultOutput = {
  reverseHorizontal: false,
  reverseVertical: false,
  cross: 50,
  axisRatio: 50,
  mouseDpi: 50,
  wheelMapping: noDirections,
};
const defaultStick = (outputType: number) => ({
  rawEnabled: false,
  deadzone: deadzone(10, 100, STEPS_PER_PERCENT),
  curve: { type: 0, curvature: 100, points: softPoints },
  advanceMap: { outputType, ...defaultOutput, wheelMapping: { outline: NO_KEY, ...noDirections } },
});
const defaultGyro = {
  ...inactiveGyro,
  triggerKey: [NO_KEY, NO_KEY, NO_KEY],
  deadzone: deadzone(0, 100, STEPS_PER_PERCENT),
  curve: { ...fivePointLine, curvature: 50 },
  advanceMap: {
    outputType: outputTypes.rightStick,
    ...defaultOutput,
    reverseHorizontal_Yaw: false,
    stickSensitivity: 50,
  },
};

/** The defaults of a slot, except for its keys and triggers. */
const defaultSettings = {
  DPad: { dpadDiagonalLockEnable: false, swapDPad2LS: false },
  Sticks: { Left: defaultStick(outputTypes.leftStick), Right: defaultStick(outputTypes.rightStick) },
  BasicInfo,
  Motion: { Aim: defaultGyro, Tilt: defaultGyro },
  GlobalSetting: { reportRate: 1000 },
};
const defaultTriggers = { L2: defaultTrigger(1, 100), R2: defaultTrigger(1, 100) };

export const resets = resetsTo({ ...defaultSettings, Triggers: defaultTriggers });

/** The reset on the screen's page sets all settings of the whole controller, also the lights and the sleep time. */
export const commonResets: Resets<Profile> = {
  Screen: () => ({
    GamepadInfo: { sleepTime: 10, smartStartStop: true },
    Light: { light: { brightness: 100, speed: 50, mode: 1 }, color: { h: 0, s: 100, b: 100 } },
    Screen: { themeColor: { h: 0, s: 100, v: 100 }, brightness: 50, sleepTime: 600_000 },
  }),
};

const emptyMacro = { isPressToTrigger: false, cycle: false, cycleTime: 0, steps: [] };
const furtherSettings: Record<string, object> = {
  ...defaultTriggers,
  FL1: { macro: emptyMacro },
  FR1: { macro: emptyMacro },
};

/** Returns the profile with which copied ones are compared. Their text contains only what differs from it. */
export function getDefaultProfile(): PlainObject {
  const keyProfiles = KEYS.split(' ').map((name) => {
    const key = { keyName: '', keyType: 'Self', turbo: 1, mapKeys: [name], toggleOnPress: false };
    return [name, { key, ...furtherSettings[name] }];
  });
  return { KeyProfiles: Object.fromEntries(keyProfiles), ...defaultSettings };
}
