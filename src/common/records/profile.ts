import type { Hsv } from '../colours.ts';
import type { ControllerLights, SlotLights } from './lights.ts';

/** A slot with a profile. `'Shift'` is the layer that is used while the player holds a key. */
export type ProfileSlot = 1 | 2 | 3 | 4 | 'Shift';
/** Any slot. Some models have the slot `'Light'`, which stores the lights of all profiles together. */
export type Slot = ProfileSlot | 'Light';

export type Side = 'Left' | 'Right';

/** `'Self'` presses only the key itself, `'Mapped'` another key of the controller, and `'More'` several keys. */
type KeyType = 'Self' | 'Mapped' | 'Keyboard' | 'More' | 'Macro';

export interface KeyMapping {
  /** How often the key is pressed automatically, in presses per second. 0 turns this off. */
  turbo: number;
  /** The keys that this key presses. If it isn't mapped, the list is empty or contains only the key itself. */
  mapKeys: string[];
  /** True if a press keeps the key active until the next press. */
  toggleOnPress: boolean;
  keyType: KeyType;
  /** The single key in `mapKeys`, or the key type for `'More'` and `'Macro'`. Empty for `'Self'`. */
  keyName: string;
}

// All times of macros are in milliseconds.

export interface MacroStep {
  key: string;
  hold: number;
  /** The pause after this step. With the native library, the time from this step's start to that of the next step. */
  delay: number;
}

export interface Macro {
  /** True if a long press of the key starts the macro, and false if a single press does. */
  isPressToTrigger: boolean;
  cycle: boolean;
  /** The pause between two repetitions of the macro. */
  cycleTime: number;
  steps: MacroStep[];
}

/**
 * While a stick or trigger moves from `beginDeadzone` to `endDeadzone`, its output grows from `beginAntiDeadzone` to
 * `endAntiDeadzone`. The unit is in the model's `ResponseScale`.
 */
export interface Deadzone {
  beginDeadzone: number;
  endDeadzone: number;
  beginAntiDeadzone: number;
  endAntiDeadzone: number;
}

export interface CurvePoint {
  x: number;
  y: number;
}

export interface Curve {
  /** The shape of the curve. With 3, the player sets the points. With other values, the points are calculated. */
  type: number;
  curvature: number;
  points: CurvePoint[];
}

/** Makes a trigger react early: either to short movements, or at fixed positions between its ends. */
export interface HairTrigger {
  enabled: boolean;
  mode: number;
  beginRange: number;
  endRange: number;
}

export interface KeyProfile {
  key: KeyMapping;
  macro?: Macro;
  deadzone?: Deadzone;
  hairTrigger?: HairTrigger;
  curve?: Curve;
  /** How easily a touch-sensitive key reacts, in per cent. */
  sensitivity?: number;
  /** How often a touch-sensitive key must be tapped to count as pressed: 0 for once, 1 for twice. */
  triggerMode?: number;
}

export interface WheelMapping {
  /** The key that the outer ring presses, whatever the direction. */
  outline: string;
  up: string;
  under: string;
  left: string;
  right: string;
}

export interface AdvanceMap {
  /** What a stick or gyro controls: 1 is the left stick, 2 the right stick, 3 a wheel of four keys, 4 the mouse. */
  outputType: number;
  reverseHorizontal: boolean;
  reverseVertical: boolean;
  /** How far neighbouring directions of a wheel overlap, from 0 to 100. Where they do, both keys are pressed. */
  cross: number;
  /** The balance of the two axes: 0 outputs only the horizontal axis, 50 both alike, and 100 only the vertical one. */
  axisRatio: number;
  mouseDpi: number;
  wheelMapping: WheelMapping;
  /** This setting and the next two exist only for the gyro of some models. */
  reverseHorizontal_Yaw?: boolean;
  stickSensitivity?: number;
  stickSensitivityX?: number;
  /** The strength of a filter against jitter, from -10 to 10. Only the sticks of some models have it. */
  antiJitter?: number;
}

export interface StickProfile {
  rawEnabled: boolean;
  deadzone: Deadzone;
  curve: Curve;
  advanceMap: AdvanceMap;
}

/** The settings of the gyro. */
export interface MotionProfile {
  /** When the gyro is active: 0 for never, 3 for always. What 1 and 2 stand for depends on the model. */
  activateBehavior: number;
  /** Which rotation of the controller moves the output sideways: 0 for yaw, 1 for roll, 2 for both. */
  orientation: number;
  /** The key with which the player activates the gyro. Some models have a list of up to three keys instead. */
  triggerKey: string | string[];
  activeAxis: number;
  deadzone: Deadzone;
  curve: Curve;
  advanceMap: AdvanceMap;
}

export interface BasicInfo {
  /** The strength of each vibration motor, from 0 to 4. */
  motor: { leftMotor: number; rightMotor: number; ltMotor: number; rtMotor: number };
  audio?: Record<string, unknown>;
  extend?: {
    shiftEnable?: boolean;
    shiftValue?: number;
    dpadDiagonalLockEnable?: boolean;
    xinputAbxyChange?: boolean;
    switchAbxyChange?: boolean;
    reportRate?: number;
    motionControlPrecision?: number;
    stickResolution?: number;
  };
}

export interface GamepadInfo {
  /** After how many unused minutes the controller falls asleep. 0 means never. */
  sleepTime: number;
  smartStartStop: boolean;
}

/**
 * All settings in a slot, by section. This isn't an interface, as TypeScript doesn't accept an interface where a
 * `PlainObject` is expected.
 */
export type Profile = {
  ProfileName: string;
  KeyProfiles: Record<string, KeyProfile>;
  Sticks: { Left: StickProfile; Right: StickProfile };
  Motion: MotionProfile | { Aim: MotionProfile; Tilt: MotionProfile };
  BasicInfo: BasicInfo;
  DPad?: { dpadDiagonalLockEnable: boolean; swapDPad2LS: boolean };
  Light?: SlotLights;
  GamepadInfo?: GamepadInfo;
  /** `reportRate` is the controller's polling rate, in hertz. */
  GlobalSetting?: { reportRate: number };
  Screen?: {
    themeColor: Hsv;
    brightness: number;
    sleepTime: number;
    language: number;
    languageDefault: number;
  };
};

/** What the player can reset on its own: a section, or a part of a section. */
export type ResetName = keyof Profile | 'Mapping' | 'Triggers' | 'Motors';

export interface LightProfile {
  Light: ControllerLights;
}
